/** What the core asks of whoever keeps the student signed in. */
export abstract class AccountSession {
  /** Renews the tokens where needed and answers whether a model request may be sent. Never throws. */
  abstract ensureTokenValidForStream(): Promise<boolean>;
  /** Never throws; answers whether the stored tokens are gone as well. */
  abstract logout(): Promise<boolean>;
}
