/** What the core asks of whoever keeps the student signed in. */
export abstract class AccountSession {
  /**
   * Refreshes the tokens where needed and answers whether a model request may be sent. A sign-in that has ended opens the
   * login page, unless the request is quiet. Never throws.
   */
  abstract ensureTokenValidForStream(options?: { isQuiet?: boolean }): Promise<boolean>;
  /** Changes with every sign-in and sign-out: what was refused before the last of them may be asked for again. */
  abstract readonly session: number;
  /**
   * The backend has ended the sign-in: forgets it here, opens the login page and answers, once that is left, whether the
   * same student may go on. Never throws.
   */
  abstract signInAgain(): Promise<boolean>;
}
