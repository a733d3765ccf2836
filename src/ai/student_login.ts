/** What the model features ask of the login. */
export abstract class StudentLogin {
  /** Whether the student is signed in; with `redirect` the login page opens when not, and this waits for its end. */
  abstract checkPermission(redirect: boolean): Promise<boolean>;
}
