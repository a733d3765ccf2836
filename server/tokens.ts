import { createHmac, randomBytes, randomUUID, timingSafeEqual } from 'node:crypto';
import { Subject } from 'rxjs';
import { SteadyDates } from './passed_time';
import { Refusal } from './replies';
import type { BackendSettings } from './settings';
import type { Session, Store, Student } from './store';

interface Claims {
  kind: 'access' | 'refresh';
  /** The token's own id. */
  jti: string;
  /** The sign-in that the token belongs to. */
  session: string;
  /** Tokens of older versions lack it. */
  student?: string;
  /** Seconds since 1970. */
  exp: number;
}

const header = encode({ alg: 'HS256', typ: 'JWT' });

/** Issues and checks the two tokens. Each sign-in is a session; signing out ends all tokens of that session. */
export class Tokens {
  /** The ids of sign-ins that have ended: whatever is still open for them ends, too. */
  readonly signOuts = new Subject<string>();
  readonly #secret: string;
  readonly #dates = new SteadyDates();

  constructor(
    private readonly _store: Store,
    private readonly _settings: BackendSettings,
  ) {
    this.#secret = _store.secret('tokens', () => randomBytes(32).toString('base64url'));
  }

  signIn(student: Student) {
    this._store.deleteSessionsBefore(this.#dates.longAgo());
    return this.#issue(randomUUID(), student.id);
  }

  /** New tokens for a refresh token. An unusable one is refused for good: the application then signs out. */
  refresh(token: string) {
    const claims = this.#read(token, 'refresh');
    const session = claims && this.#session(claims);
    if (!session || (this._settings.refreshTokenUse === 'once' && session.refresh_id !== claims.jti)) {
      throw new Refusal('登录已过期，请重新登录', 401);
    }
    return this.#issue(session.id, session.student_id);
  }

  /** Advice for the application, which may hold one token, both or none. */
  status(accessToken?: string, refreshToken?: string) {
    const access = this.#secondsLeft(accessToken, 'access');
    const refresh = this.#secondsLeft(refreshToken, 'refresh');
    return {
      // Also with a refresh token that is no longer good: the refresh then tells the application so.
      shouldRefresh: Boolean(refreshToken) && (access ?? 0) < 300,
      shouldRenew: refresh !== undefined && refresh < 5 * 86_400,
      accessTokenExpiresIn: access,
      refreshTokenExpiresIn: refresh,
    };
  }

  /** By any token of the sign-in, also an expired one: the phone may have slept since it got it. */
  signOut(authorization: string | undefined): void {
    const claims = this.#claims(bearer(authorization));
    if (!claims) throw signInFirst();
    this._store.deleteSession(claims.session);
    this.signOuts.next(claims.session);
  }

  /** The student who sent the request, or a refusal with status 401. */
  student(authorization: string | undefined): Student {
    const student = this._store.student(this.signInOf(authorization).student_id);
    if (!student) throw signInFirst();
    return student;
  }

  /** The sign-in under which the request was sent, or a refusal with status 401. */
  signInOf(authorization: string | undefined): Session {
    const claims = this.#read(bearer(authorization), 'access');
    const session = claims && this.#session(claims);
    if (!session) throw signInFirst();
    return session;
  }

  /** Tells requests of different students apart, and doesn't ask whether their sign-ins still count. */
  senderOf(authorization: string | undefined): string | undefined {
    const claims = this.#claims(bearer(authorization));
    return claims?.student ?? claims?.session;
  }

  isSignedIn(session: string): boolean {
    return this._store.session(session) !== null;
  }

  /** Keeps short secrets such as SMS codes unreadable in the data file. */
  digest(text: string): string {
    return createHmac('sha256', this.#secret).update(text).digest('base64url');
  }

  /** Compares in a time that tells nothing. */
  isDigest(given: string, text: string): boolean {
    const expected = Buffer.from(this.digest(text));
    const bytes = Buffer.from(given);
    return bytes.length === expected.length && timingSafeEqual(bytes, expected);
  }

  #issue(session: string, studentId: string) {
    const { accessTokenSeconds, refreshTokenSeconds } = this._settings;
    const refreshId = randomUUID();
    this._store.saveSession({
      id: session,
      student_id: studentId,
      refresh_id: refreshId,
      expires_at: this.#dates.end(refreshTokenSeconds * 1000),
    });
    const sign = (kind: Claims['kind'], jti: string, seconds: number) => {
      const exp = Math.floor(this.#dates.end(seconds * 1000) / 1000);
      return this.#sign({ kind, jti, session, student: studentId, exp });
    };
    return {
      accessToken: sign('access', randomUUID(), accessTokenSeconds),
      refreshToken: sign('refresh', refreshId, refreshTokenSeconds),
      expiresIn: accessTokenSeconds,
      refreshExpiresIn: refreshTokenSeconds,
      tokenType: 'Bearer',
    };
  }

  #sign(claims: Claims): string {
    const body = `${header}.${encode(claims)}`;
    return `${body}.${this.digest(body)}`;
  }

  #read(token: string | undefined, kind: Claims['kind']): Claims | undefined {
    const claims = this.#claims(token);
    return claims?.kind === kind && this.#dates.left(claims.exp * 1000) > 0 ? claims : undefined;
  }

  /** What stands in a token of ours, whether it still counts or not. */
  #claims(token: string | undefined): Claims | undefined {
    const [first, payload, signature] = token?.split('.') ?? [];
    if (first !== header || !payload || !signature) return undefined;
    if (!this.isDigest(signature, `${header}.${payload}`)) return undefined;
    return JSON.parse(Buffer.from(payload, 'base64url').toString());
  }

  #session(claims: Claims): Session | null {
    return this._store.session(claims.session);
  }

  #secondsLeft(token: string | undefined, kind: Claims['kind']): number | undefined {
    const claims = this.#read(token, kind);
    if (!claims || !this.#session(claims)) return undefined;
    return Math.ceil(this.#dates.left(claims.exp * 1000) / 1000);
  }
}

const signInFirst = () => new Refusal('请先登录', 401);

function encode(value: object): string {
  return Buffer.from(JSON.stringify(value)).toString('base64url');
}

function bearer(authorization: string | undefined): string | undefined {
  return authorization?.match(/^Bearer (\S+)$/)?.[1];
}
