import { createHmac, randomBytes, randomUUID, timingSafeEqual } from 'node:crypto';
import type { FastifyRequest } from 'fastify';
import { clock } from '@/base/clock';
import { Refusal } from './replies';
import type { BackendSettings } from './settings';
import type { Session, Store, Student } from './store';

interface Claims {
  kind: 'access' | 'refresh';
  /** The token's own id. */
  jti: string;
  /** The sign-in that the token belongs to. */
  session: string;
  /** Seconds since 1970. */
  exp: number;
}

const usualBodyLimit = 1024 * 1024;
const header = encode({ alg: 'HS256', typ: 'JWT' });

/** Issues and checks the two tokens. Each sign-in is a session; signing out ends all tokens of that session. */
export class Tokens {
  readonly #secret: string;

  constructor(
    private readonly _store: Store,
    private readonly _settings: BackendSettings,
  ) {
    this.#secret = _store.secret('tokens', () => randomBytes(32).toString('base64url'));
  }

  signIn(student: Student) {
    this._store.deleteSessionsBefore(clock.now().getTime());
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

  signOut(authorization: string | undefined): void {
    const claims = this.#read(bearer(authorization), 'access');
    if (claims) this._store.deleteSession(claims.session);
  }

  /** The student who sent the request, or a refusal with status 401. */
  student(authorization: string | undefined): Student {
    const claims = this.#read(bearer(authorization), 'access');
    const session = claims && this.#session(claims);
    const student = session && this._store.student(session.student_id);
    if (!student) throw new Refusal('请先登录', 401);
    return student;
  }

  /** Route options: whoever is no student is refused before a body larger than usual is read. */
  studentsMaySend(bodyLimit: number) {
    const onRequest = async ({ headers }: FastifyRequest) => {
      const length = Number(headers['content-length'] ?? Number.POSITIVE_INFINITY);
      if (length > usualBodyLimit) this.student(headers.authorization);
    };
    return { bodyLimit, onRequest };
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
    const now = clock.now().getTime();
    const refreshId = randomUUID();
    this._store.saveSession({
      id: session,
      student_id: studentId,
      refresh_id: refreshId,
      expires_at: now + refreshTokenSeconds * 1000,
    });
    const exp = (seconds: number) => Math.floor(now / 1000) + seconds;
    return {
      accessToken: this.#sign({ kind: 'access', jti: randomUUID(), session, exp: exp(accessTokenSeconds) }),
      refreshToken: this.#sign({ kind: 'refresh', jti: refreshId, session, exp: exp(refreshTokenSeconds) }),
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
    const [first, payload, signature] = token?.split('.') ?? [];
    if (first !== header || !payload || !signature) return undefined;
    if (!this.isDigest(signature, `${header}.${payload}`)) return undefined;
    const claims: Claims = JSON.parse(Buffer.from(payload, 'base64url').toString());
    return claims.kind === kind && claims.exp * 1000 > clock.now().getTime() ? claims : undefined;
  }

  #session(claims: Claims): Session | null {
    return this._store.session(claims.session);
  }

  #secondsLeft(token: string | undefined, kind: Claims['kind']): number | undefined {
    const claims = this.#read(token, kind);
    if (!claims || !this.#session(claims)) return undefined;
    return claims.exp - Math.floor(clock.now().getTime() / 1000);
  }
}

function encode(value: object): string {
  return Buffer.from(JSON.stringify(value)).toString('base64url');
}

function bearer(authorization: string | undefined): string | undefined {
  return authorization?.match(/^Bearer (\S+)$/)?.[1];
}
