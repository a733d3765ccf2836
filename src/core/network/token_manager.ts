import { makeObservable, observable, runInAction } from 'mobx';
import { clock } from '@/base/clock';
import { inOrder } from '@/base/in_order';
import { describeError, log } from '@/base/log';
import { Preferences } from '@/platform/preferences';
import { SecretStorage } from '@/platform/secret_storage';
import { AppConfig } from '../app_config';
import { registry } from '../registry';
import { tokenExpiry } from './jwt';

export interface IssuedTokens {
  accessToken: string;
  refreshToken: string;
  /** The access token's life time in seconds. Where it is missing, the token itself says when it ends. */
  expiresIn?: number | null;
}

interface HeldTokens {
  accessToken: string | null;
  refreshToken: string | null;
  /** Milliseconds since the epoch. */
  accessExpiry: number | null;
}

const nothing: HeldTokens = { accessToken: null, refreshToken: null, accessExpiry: null };

/**
 * Keeps the two tokens of the signed-in student, also over a restart, and the signed-in flag that everyone follows. No
 * clock ends a sign-in, because the phone's may be wrong: only the backend knows whether a refresh token still counts.
 */
export class TokenManager {
  /** Observable. */
  isLoggedIn = false;
  #held = nothing;
  #session = 0;
  #restored: Promise<void> | null = null;
  /** Writing takes several steps. A sign-out during a refresh must neither be undone by it nor leave half of it. */
  readonly #inOrder = inOrder();
  readonly #preferences: Preferences;
  readonly #secrets: SecretStorage;
  readonly #config: AppConfig;

  constructor(
    preferences = registry.find(Preferences),
    secrets = registry.find(SecretStorage),
    config = registry.find(AppConfig),
  ) {
    this.#preferences = preferences;
    this.#secrets = secrets;
    this.#config = config;
    makeObservable(this, { isLoggedIn: observable });
  }

  /** Restores what an earlier run has stored; further calls wait for the first. */
  onInit(): Promise<void> {
    this.#restored ??= this.#inOrder(() => this.#restore());
    return this.#restored;
  }

  get accessToken(): string | null {
    return this.#held.accessToken;
  }

  get refreshToken(): string | null {
    return this.#held.refreshToken;
  }

  /** Changes with every sign-in and sign-out, so that a late answer can tell whether it still concerns anybody. */
  get session(): number {
    return this.#session;
  }

  get isAccessTokenExpiringSoon(): boolean {
    const { accessExpiry } = this.#held;
    return accessExpiry === null || accessExpiry < clock.now().getTime() + this.#config.accessTokenExpiryMargin;
  }

  /** The backend has refused this access token: the next request needs another. */
  dropAccessToken(accessToken: string | null): void {
    if (accessToken === this.accessToken) this.#held = { ...this.#held, accessToken: null, accessExpiry: null };
  }

  getAuthHeaders(): Record<string, string> {
    const json = { 'Content-Type': 'application/json' };
    return this.accessToken ? { ...json, Authorization: `Bearer ${this.accessToken}` } : json;
  }

  /** Signs the student in. Fails with "保存认证信息失败" and the reason, and then leaves everything as it was. */
  saveTokens(tokens: IssuedTokens): Promise<void> {
    return this.#inOrder(async () => {
      const next = hold(tokens);
      await this.#write(next).catch((error) => {
        throw new Error(`保存认证信息失败: ${describeError(error)}`);
      });
      this.#session += 1;
      this.#set(next);
    });
  }

  /** Replaces the tokens of a running session; false when that session is over. */
  replaceTokens(session: number, tokens: IssuedTokens): Promise<boolean> {
    return this.#inOrder(async () => {
      if (session !== this.#session) return false;
      const next = hold(tokens);
      // The earlier ones may have ended with this refresh, so these count even where they can't be stored.
      await this.#store(next);
      this.#set(next);
      return true;
    });
  }

  /**
   * Signs the student out; given a session, only out of that one. Never fails, but answers whether the stored tokens
   * are gone as well.
   */
  clearTokens(session?: number): Promise<boolean> {
    return this.#inOrder(async () => {
      if (session !== undefined && session !== this.#session) return true;
      this.#session += 1;
      this.#set(nothing);
      return this.#store(nothing);
    });
  }

  async logout(session?: number): Promise<boolean> {
    const isGone = await this.clearTokens(session);
    log('🚪 用户已登出');
    return isGone;
  }

  async #restore(): Promise<void> {
    try {
      const refreshToken = await this.#secrets.read('refresh_token');
      if (refreshToken === null) return;
      const accessToken = await this.#secrets.read('access_token');
      const accessExpiry = this.#preferences.getNumber('token_expiry') ?? tokenExpiry(accessToken);
      this.#set({ accessToken, refreshToken, accessExpiry });
    } catch (error) {
      log('❌ 加载token失败: ', error);
    }
  }

  /** Answers whether they lie on the disk. */
  async #store(tokens: HeldTokens): Promise<boolean> {
    try {
      await this.#write(tokens);
      return true;
    } catch (error) {
      log('❌ 保存token失败: ', error);
      return false;
    }
  }

  async #write({ accessToken, refreshToken, accessExpiry }: HeldTokens): Promise<void> {
    await this.#secrets.write({ access_token: accessToken, refresh_token: refreshToken });
    if (accessExpiry === null) this.#preferences.remove('token_expiry');
    else this.#preferences.setNumber('token_expiry', accessExpiry);
  }

  #set(tokens: HeldTokens): void {
    this.#held = tokens;
    runInAction(() => {
      this.isLoggedIn = tokens.refreshToken !== null;
    });
  }
}

function hold({ accessToken, refreshToken, expiresIn }: IssuedTokens): HeldTokens {
  const accessExpiry =
    typeof expiresIn === 'number' ? clock.now().getTime() + expiresIn * 1000 : tokenExpiry(accessToken);
  return { accessToken, refreshToken, accessExpiry };
}
