import { makeObservable, observable, runInAction } from 'mobx';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { Preferences } from '@/platform/preferences';
import { SecretStorage } from '@/platform/secret_storage';
import { AppConfig } from '../app_config';
import { registry } from '../registry';
import { tokenExpiry } from './jwt';

/** Life times are in seconds. Where one is missing, the token itself says when it ends. */
export interface IssuedTokens {
  accessToken: string;
  refreshToken: string;
  expiresIn?: number | null;
  refreshExpiresIn?: number | null;
}

/** The backend's judgement of the tokens; the times left are in seconds. */
export interface TokenStatus {
  shouldRefresh: boolean;
  shouldRenew: boolean;
  accessTokenExpiresIn: number | null;
  refreshTokenExpiresIn: number | null;
}

interface StoredTokens {
  accessToken: string | null;
  refreshToken: string | null;
  /** Milliseconds since the epoch. */
  accessExpiry: number | null;
  refreshExpiry: number | null;
}

const nothing: StoredTokens = { accessToken: null, refreshToken: null, accessExpiry: null, refreshExpiry: null };

/** Keeps the two tokens of the signed-in student, also over a restart, and the signed-in flag that everyone follows. */
export class TokenManager {
  /** Asks the backend about the tokens. The backend client puts itself here. */
  askStatus: (accessToken: string | null, refreshToken: string | null) => Promise<TokenStatus | null> = async () =>
    null;
  private _isLoggedIn = false;
  private _accessToken: string | null = null;
  private _refreshToken: string | null = null;
  private _session = 0;
  private _restored: Promise<void> | null = null;
  private _lastWrite: Promise<unknown> = Promise.resolve();

  constructor(
    private readonly _preferences = registry.find(Preferences),
    private readonly _secrets = registry.find(SecretStorage),
    private readonly _config = registry.find(AppConfig),
  ) {
    makeObservable<this, '_isLoggedIn'>(this, { _isLoggedIn: observable });
  }

  /** Restores what an earlier run has stored; further calls wait for the first. */
  onInit(): Promise<void> {
    this._restored ??= this._inOrder(() => this._restore());
    return this._restored;
  }

  get isLoggedIn(): boolean {
    return this._isLoggedIn;
  }

  get accessToken(): string | null {
    return this._accessToken;
  }

  get refreshToken(): string | null {
    return this._refreshToken;
  }

  /** Changes with every sign-in and sign-out, so that a late answer can tell whether it still concerns anybody. */
  get session(): number {
    return this._session;
  }

  /** Whether requests may carry a token. The refresh token alone decides: it can always buy a new access token. */
  get isTokenValid(): boolean {
    return this._isLoggedIn && this.isRefreshTokenValid;
  }

  get isRefreshTokenValid(): boolean {
    return isAhead(tokenExpiry(this._refreshToken));
  }

  get isAccessTokenExpiringSoon(): boolean {
    const expiry = tokenExpiry(this._accessToken);
    return expiry === null || expiry < clock.now().getTime() + this._config.accessTokenExpiryMargin;
  }

  getAuthHeaders(): Record<string, string> {
    const json = { 'Content-Type': 'application/json' };
    return this._accessToken ? { ...json, Authorization: `Bearer ${this._accessToken}` } : json;
  }

  /** Signs the student in. Fails with "保存认证信息失败" and then leaves everything as it was. */
  saveTokens(tokens: IssuedTokens): Promise<void> {
    return this._inOrder(async () => {
      const kept = await this._keep(tokens);
      this._session += 1;
      this._set(kept);
    });
  }

  /** Replaces the tokens of a running session; false when that session is over. Fails like `saveTokens`. */
  renewTokens(session: number, tokens: IssuedTokens): Promise<boolean> {
    return this._inOrder(async () => {
      if (session !== this._session) return false;
      this._set(await this._keep(tokens));
      return true;
    });
  }

  /**
   * Signs the student out; given a session, only out of that one. Never fails, but answers whether the stored tokens
   * are gone as well.
   */
  clearTokens(session?: number): Promise<boolean> {
    return this._inOrder(async () => {
      if (session !== undefined && session !== this._session) return true;
      const isGone = (await this._forget()) || (await this._forget());
      this._session += 1;
      this._set(nothing);
      if (isGone) log('✅ 已清除所有token');
      return isGone;
    });
  }

  async logout(session?: number): Promise<boolean> {
    const isGone = await this.clearTokens(session);
    log('🚪 用户已登出');
    return isGone;
  }

  async checkTokenStatus(): Promise<TokenStatus | null> {
    try {
      return await this.askStatus(this._accessToken, this._refreshToken);
    } catch (error) {
      log('⚠️ 令牌状态检查失败: ', error);
      return null;
    }
  }

  /** Whether it is time for new tokens: by the backend's word, without one by the access token's own end. */
  async shouldRefreshToken(): Promise<boolean> {
    const status = await this.checkTokenStatus();
    if (!status) return this.isAccessTokenExpiringSoon;
    return status.shouldRefresh || status.shouldRenew;
  }

  async shouldRenewRefreshToken(): Promise<boolean> {
    return (await this.checkTokenStatus())?.shouldRenew ?? false;
  }

  private async _restore(): Promise<void> {
    try {
      const stored = await this._read();
      const isValid = (token: string | null, expiry: number | null) =>
        token !== null && isAhead(expiry ?? tokenExpiry(token));
      if (!isValid(stored.refreshToken, stored.refreshExpiry)) {
        await this._forget();
        return;
      }
      if (isValid(stored.accessToken, stored.accessExpiry)) {
        this._set(stored);
        return;
      }
      // The refresh token buys a new one when it is needed.
      const left = { ...stored, accessToken: null, accessExpiry: null };
      await this._write(left);
      this._set(left);
    } catch (error) {
      log('❌ 加载token失败: ', error);
      await this._forget();
    }
  }

  private async _keep(tokens: IssuedTokens): Promise<StoredTokens> {
    const expiry = (token: string, lifeTime: number | null | undefined) =>
      typeof lifeTime === 'number' ? clock.now().getTime() + lifeTime * 1000 : tokenExpiry(token);
    const next: StoredTokens = {
      accessToken: tokens.accessToken,
      refreshToken: tokens.refreshToken,
      accessExpiry: expiry(tokens.accessToken, tokens.expiresIn),
      refreshExpiry: expiry(tokens.refreshToken, tokens.refreshExpiresIn),
    };
    let previous = nothing;
    try {
      previous = await this._read();
      await this._write(next);
    } catch (error) {
      log('❌ 保存token失败: ', error);
      // Half of one student's tokens beside half of another's would be restored at the next start.
      await this._write(previous).catch((failure) => log('❌ 恢复原有token失败: ', failure));
      throw new Error('保存认证信息失败');
    }
    return next;
  }

  private _set({ accessToken, refreshToken }: StoredTokens): void {
    this._accessToken = accessToken;
    this._refreshToken = refreshToken;
    runInAction(() => {
      this._isLoggedIn = refreshToken !== null;
    });
  }

  private async _read(): Promise<StoredTokens> {
    return {
      accessToken: await this._secrets.read('access_token'),
      refreshToken: await this._secrets.read('refresh_token'),
      accessExpiry: this._preferences.getNumber('token_expiry'),
      refreshExpiry: this._preferences.getNumber('refresh_token_expiry'),
    };
  }

  private async _write(tokens: StoredTokens): Promise<void> {
    await this._writeSecret('access_token', tokens.accessToken);
    await this._writeSecret('refresh_token', tokens.refreshToken);
    this._writeNumber('token_expiry', tokens.accessExpiry);
    this._writeNumber('refresh_token_expiry', tokens.refreshExpiry);
  }

  private async _writeSecret(key: string, value: string | null): Promise<void> {
    if (value === null) await this._secrets.delete(key);
    else await this._secrets.write(key, value);
  }

  private _writeNumber(key: string, value: number | null): void {
    if (value === null) this._preferences.remove(key);
    else this._preferences.setNumber(key, value);
  }

  /** Tries every key, whatever becomes of the others. */
  private async _forget(): Promise<boolean> {
    const removals = [
      () => this._secrets.delete('refresh_token'),
      () => this._secrets.delete('access_token'),
      () => this._writeNumber('token_expiry', null),
      () => this._writeNumber('refresh_token_expiry', null),
    ];
    let isGone = true;
    for (const remove of removals) {
      try {
        await remove();
      } catch (error) {
        isGone = false;
        log('❌ 清除token失败: ', error);
      }
    }
    return isGone;
  }

  /** Writing takes several steps. A sign-out during a renewal must neither be undone by it nor leave half of it. */
  private _inOrder<T>(action: () => Promise<T>): Promise<T> {
    const result = this._lastWrite.then(action);
    this._lastWrite = result.catch(() => {});
    return result;
  }
}

const isAhead = (expiry: number | null) => expiry !== null && clock.now().getTime() < expiry;
