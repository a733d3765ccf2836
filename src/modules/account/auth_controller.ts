import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx';
import type { StudentLogin } from '@/ai/student_login';
import { Cleanups } from '@/base/cleanups';
import { log } from '@/base/log';
import type { AccountSession } from '@/core/account_session';
import { AppConfig } from '@/core/app_config';
import { navigator } from '@/core/navigator';
import { ApiClient } from '@/core/network/api_client';
import type { ApiResponse } from '@/core/network/api_response';
import type { LoginResponseModel } from '@/core/network/login_response';
import { TokenManager } from '@/core/network/token_manager';
import { registry } from '@/core/registry';
import { UserProvider } from '@/data/user_provider';
import type { UserModel } from '@/models/user_model';
import { TokenMaintenance } from './token_maintenance';

const loginRoute = '/auth/login';

/** Knows who is signed in, keeps the sign-in valid, and is asked before everything that needs the backend. */
export class AuthController implements AccountSession, StudentLogin {
  currentUser: UserModel | null = null;
  /** A login, a code request or a change of the profile is running. */
  isLoading = false;
  /** Why the last of these failed. */
  error: string | null = null;
  private _isStarting = true;
  private _restored: Promise<void> | null = null;
  private readonly _maintenance: TokenMaintenance;
  private readonly _cleanups = new Cleanups();

  constructor(
    private readonly _api = registry.find(ApiClient),
    private readonly _tokens = registry.find(TokenManager),
    private readonly _users = registry.find(UserProvider),
  ) {
    const { tokenMaintenancePeriod } = registry.find(AppConfig);
    this._maintenance = new TokenMaintenance(_api, _tokens, tokenMaintenancePeriod, () => this.logout());
    makeAutoObservable<this, '_api' | '_tokens' | '_users' | '_restored' | '_maintenance' | '_cleanups'>(
      this,
      {
        currentUser: observableRef,
        _api: false,
        _tokens: false,
        _users: false,
        _restored: false,
        _maintenance: false,
        _cleanups: false,
      },
      { autoBind: true },
    );
  }

  get isLoggedIn(): boolean {
    return this.currentUser !== null && this._tokens.isLoggedIn;
  }

  /** A student is signed in, but who it is is still being read. */
  get isRestoring(): boolean {
    return this._isStarting && this.currentUser === null && this._tokens.isLoggedIn;
  }

  /** Being registered under several classes, it is started by each; only the first time counts. */
  onInit(): Promise<void> {
    this._restored ??= this._start();
    return this._restored;
  }

  onClose(): void {
    this._maintenance.stop();
    this._cleanups.run();
  }

  /**
   * Whether the student may use what needs the backend. With `redirect` the login page has opened when not: on top of
   * everything for a student who is not signed in, in place of everything when the sign-in has come to its end.
   */
  async checkPermission(redirect: boolean): Promise<boolean> {
    log('🔐 开始权限检查');
    const { session } = this._tokens;
    const refuse = async () => {
      // A sign-in or sign-out meanwhile has settled the matter already.
      if (redirect && session === this._tokens.session) {
        await this.logout();
        openLogin({ replace: 'all' });
      }
      return false;
    };
    try {
      if (this._tokens.isLoggedIn && !this.currentUser) await this._fetchUserInfo();
      if (!this.isLoggedIn) {
        log('❌ 权限检查失败: 用户未登录');
        if (redirect) openLogin();
        return false;
      }
      if (!this._tokens.isRefreshTokenValid) {
        log('❌ 权限检查失败: 刷新令牌无效');
        return await refuse();
      }
      if (await this._tokens.shouldRefreshToken()) {
        log('🔄 检测到需要刷新Token，执行智能刷新');
        if (!(await this._api.smartRefreshToken())) {
          log('❌ Token智能刷新失败');
          return await refuse();
        }
        log('✅ Token智能刷新成功');
      }
      if (await this._tokens.shouldRenewRefreshToken()) {
        log('🔄 检测到刷新令牌需要续期，执行续期操作');
        if (await this._api.smartRefreshToken()) log('✅ 刷新令牌续期成功，用户登录状态已延长30天');
        else log('⚠️ 刷新令牌续期失败，但不影响当前权限检查');
      }
      log('✅ 权限检查通过');
      return true;
    } catch (error) {
      log('❌ 权限检查异常: ', error);
      if (redirect) openLogin({ replace: 'all' });
      return false;
    }
  }

  checkPermissionSilently(): Promise<boolean> {
    return this.checkPermission(false);
  }

  /** Opens no page: the request that asked reports the failure itself. */
  async ensureTokenValidForStream(): Promise<boolean> {
    try {
      if (!this._tokens.isRefreshTokenValid) {
        log('🚪 刷新令牌本地检查无效，需要重新登录');
        await this.logout();
        return false;
      }
      if (await this._tokens.shouldRefreshToken()) {
        log('🔄 检测到Token需要刷新，执行智能刷新');
        if (!(await this._api.smartRefreshToken())) {
          log('❌ 智能Token刷新失败，可能需要重新登录');
          return false;
        }
        log('✅ 智能Token刷新成功');
      }
      return this._tokens.isLoggedIn;
    } catch (error) {
      log('❌ 流式请求Token检查失败: ', error);
      return false;
    }
  }

  sendVerificationCode(phone: string): Promise<boolean> {
    return this._attempt('发送验证码失败', () => this._api.sendVerificationCode(phone));
  }

  loginWithVerificationCode(phone: string, code: string): Promise<boolean> {
    return this._attempt('登录失败', async () => {
      const answer = await this._api.loginWithVerificationCode(phone, code);
      if (answer.data) await this._enter(answer.data);
      return answer;
    });
  }

  /** Signs out here whatever the backend says; answers whether the stored tokens are gone as well. */
  async logout(): Promise<boolean> {
    this._maintenance.stop();
    try {
      if (this.currentUser?.id) await this._users.deleteUser(this.currentUser.id);
      return await this._api.logout();
    } catch (error) {
      log('❌ 登出失败: ', error);
      return false;
    } finally {
      this._setUser(null);
      this._setError(null);
      log('🚪 用户已登出，Token维护已停止');
    }
  }

  /** Sends only what is given. */
  async updateProfile(changes: { nickname?: string; avatar?: string }): Promise<boolean> {
    const { currentUser: before } = this;
    if (!before) return false;
    log(`🔄 更新用户资料: ${Object.keys(changes).join(', ')}`);
    return this._attempt('更新资料失败', async () => {
      const answer = await this._api.updateProfile(changes);
      if (answer.data) this._replaceUser(before, await this._users.updateUser(answer.data));
      return answer;
    });
  }

  private async _start(): Promise<void> {
    this._cleanups.add(
      reaction(
        () => this._tokens.isLoggedIn,
        (isLoggedIn) => {
          if (isLoggedIn) return;
          log('🚪 用户登录状态已过期，清除用户信息');
          this._setUser(null);
        },
      ),
    );
    try {
      await this._checkLoginStatus();
    } catch (error) {
      log('❌ 检查登录状态失败: ', error);
    }
    runInAction(() => {
      this._isStarting = false;
    });
    log('🔐 AuthController初始化完成');
  }

  private async _checkLoginStatus(): Promise<void> {
    if (!this._tokens.isLoggedIn) return;
    const user = await this._users.getCurrentUser();
    if (!user) {
      await this._fetchUserInfo();
      return;
    }
    this._setUser(user);
    this._maintenance.start();
    void this._syncUserFromBackend(user);
  }

  /** For a student whose tokens are here but whose record is not. */
  private async _fetchUserInfo(): Promise<void> {
    const { session } = this._tokens;
    try {
      const { data: user, error } = await this._api.getCurrentUser({ isQuiet: true });
      if (!user) {
        log(`❌ 获取用户信息失败: ${error}`);
        return;
      }
      if (session !== this._tokens.session) return;
      const stored = await this._users.saveUser(user);
      if (session !== this._tokens.session) return;
      this._setUser(stored);
      this._maintenance.start();
    } catch (error) {
      log('❌ 获取用户信息失败: ', error);
    }
  }

  private async _syncUserFromBackend(before: UserModel): Promise<void> {
    const user = await this._users.syncUserFromBackend();
    if (user) this._replaceUser(before, user);
  }

  private async _enter({ user, isNewUser }: LoginResponseModel): Promise<void> {
    // A session that ran out, unlike a sign-out, leaves its student's record on the phone.
    const earlier = await this._users.getCurrentUser();
    if (earlier?.id && earlier.id !== user.id) await this._users.deleteUser(earlier.id);
    const stored = await this._users.saveUser(user);
    if (stored.id) await this._users.updateLastLoginTime(stored.id);
    this._setUser(stored);
    this._maintenance.start();
    log(isNewUser ? '✅ 新用户注册并登录成功' : '✅ 用户登录成功');
  }

  /** Runs what the student is waiting for. A reason given by the backend becomes the error text, any other never. */
  private async _attempt(fallback: string, run: () => Promise<ApiResponse>): Promise<boolean> {
    this._setLoading(true);
    this._setError(null);
    try {
      const { success, error } = await run();
      if (!success) this._setError(error ?? fallback);
      return success;
    } catch (error) {
      log(`❌ ${fallback}: `, error);
      this._setError(fallback);
      return false;
    } finally {
      this._setLoading(false);
    }
  }

  /** An answer that was asked for on behalf of this student concerns nobody else. */
  private _replaceUser(before: UserModel, user: UserModel): void {
    if (this.currentUser?.id === before.id) this._setUser(user);
  }

  private _setUser(user: UserModel | null): void {
    this.currentUser = user;
  }

  private _setLoading(isLoading: boolean): void {
    this.isLoading = isLoading;
  }

  private _setError(error: string | null): void {
    this.error = error;
  }
}

/** Two checks at once still open one login page. */
function openLogin(options?: { replace: 'all' }): void {
  if (navigator.topPage?.name !== loginRoute) navigator.toNamed(loginRoute, options);
}
