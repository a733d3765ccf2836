import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx';
import type { StudentLogin } from '@/ai/student_login';
import { Cleanups } from '@/base/cleanups';
import { isStorageFull, log, reasonOf } from '@/base/log';
import type { AccountSession } from '@/core/account_session';
import { AppConfig } from '@/core/app_config';
import { endStudentsDrafts } from '@/core/drafts';
import { EventService, StudentLeftEvent } from '@/core/event_service';
import { navigator, type PageHandle } from '@/core/navigator';
import { ApiClient } from '@/core/network/api_client';
import type { ApiResponse } from '@/core/network/api_response';
import type { LoginResponseModel } from '@/core/network/login_response';
import { TokenManager } from '@/core/network/token_manager';
import { registry } from '@/core/registry';
import { UserProvider } from '@/data/user_provider';
import type { UserModel } from '@/models/user_model';
import { TokenMaintenance } from './token_maintenance';

const loginRoute = '/auth/login';
const expired = '登录已失效，请重新登录后继续';

/** Knows who is signed in, keeps the sign-in valid, and is asked before everything that needs the backend. */
export class AuthController implements AccountSession, StudentLogin {
  static readonly lives = 'always';
  currentUser: UserModel | null = null;
  /** A login, a code request or a change of the profile is running. */
  isLoading = false;
  /** Why the last of these failed. */
  error: string | null = null;
  /** The backend did not take the code of the last login. */
  isCodeRefused = false;
  private _isStarting = true;
  /** A code counts only once, so what the backend answered to it waits here until the phone could store it. */
  #accepted: { phone: string; code: string; answer: ApiResponse<LoginResponseModel> } | null = null;
  #restored: Promise<void> | null = null;
  #studentsLeft = 0;
  readonly #cleanups = new Cleanups();
  readonly #api: ApiClient;
  readonly #tokens: TokenManager;
  readonly #users: UserProvider;

  constructor(
    api = registry.find(ApiClient),
    tokens = registry.find(TokenManager),
    users = registry.find(UserProvider),
  ) {
    this.#api = api;
    this.#tokens = tokens;
    this.#users = users;
    const overrides = { currentUser: observableRef, session: false, isCodeRefused: false } as const;
    makeAutoObservable(this, overrides, { autoBind: true });
  }

  get isLoggedIn(): boolean {
    return this.currentUser !== null && this.#tokens.isLoggedIn;
  }

  get session(): number {
    return this.#tokens.session;
  }

  /** A student is signed in, but who it is is still being read. */
  get isRestoring(): boolean {
    return this._isStarting && this.currentUser === null && this.#tokens.isLoggedIn;
  }

  /** Being registered under several classes, it is started by each; only the first time counts. */
  onInit(): Promise<void> {
    this.#restored ??= this._start();
    return this.#restored;
  }

  onClose(): void {
    this.#cleanups.run();
  }

  /**
   * Whether the student may use what needs the backend. What the phone knows decides at once, while the tokens are made
   * ready for the request to come; only the backend's refusal ends a sign-in. With `redirect` the login page opens when
   * nobody is signed in, and the student who signs in there goes on with what they had begun.
   */
  async checkPermission(redirect: boolean): Promise<boolean> {
    if (!this.#tokens.isLoggedIn) {
      log('🔐 用户未登录');
      return redirect && (await this.signInFirst('登录后即可使用AI，并继续刚才的操作'));
    }
    void this._refreshInTime();
    if (!this.currentUser) void this._fetchUserInfo();
    return true;
  }

  checkPermissionSilently(): Promise<boolean> {
    return this.checkPermission(false);
  }

  async ensureTokenValidForStream({ isQuiet = false } = {}): Promise<boolean> {
    await this._refreshInTime();
    if (this.#tokens.isLoggedIn) return true;
    log('🚪 登录已失效，需要重新登录');
    if (!isQuiet) openLogin(expired);
    return false;
  }

  async signInAgain(): Promise<boolean> {
    await this.#tokens.logout();
    return this.signInFirst(expired);
  }

  /** Answers whether a code may be on its way. Where that is not certain, `error` says why. */
  async sendVerificationCode(phone: string): Promise<boolean> {
    let isUnclear = false;
    const isSent = await this._attempt('发送验证码失败', async () => {
      const answer = await this.#api.sendVerificationCode(phone);
      isUnclear = answer.data === 'unclear';
      return answer;
    });
    return isSent || isUnclear;
  }

  loginWithVerificationCode(phone: string, code: string): Promise<boolean> {
    return this._attempt('登录失败', async () => {
      const accepted = this.#accepted;
      const isAccepted = accepted?.phone === phone && accepted.code === code;
      const answer = isAccepted ? accepted.answer : await this.#api.loginWithVerificationCode(phone, code);
      this.isCodeRefused = !answer.success && answer.message !== null;
      if (!answer.data) return answer;
      this.#accepted = { phone, code, answer };
      await this.#tokens.saveTokens(answer.data.tokens);
      await this._enter(answer.data);
      this.#accepted = null;
      return answer;
    });
  }

  /**
   * Signs out here whatever the backend says; answers whether the stored tokens are gone as well. These go first: an
   * application that is closed meanwhile must not find the student signed in again.
   */
  async logout(): Promise<boolean> {
    const { currentUser } = this;
    this.#studentsLeft += 1;
    const isGone = await this.#api.logout();
    this._setError(null);
    await this._forget(currentUser);
    return isGone;
  }

  /** Sends only what is given. A student whose sign-in has expired signs in first. */
  async updateProfile(changes: { nickname?: string; avatar?: string }): Promise<boolean> {
    const students = this.#studentsLeft;
    const isUpdated = this.currentUser !== null && (await this._sendChanges(this.currentUser, changes));
    if (isUpdated || this.#tokens.isLoggedIn || students !== this.#studentsLeft) return isUpdated;
    return (await this.signInFirst(expired)) && this.updateProfile(changes);
  }

  private _sendChanges(before: UserModel, changes: { nickname?: string; avatar?: string }): Promise<boolean> {
    log(`🔄 更新用户资料: ${Object.keys(changes).join(', ')}`);
    return this._attempt('更新资料失败', async () => {
      const answer = await this.#api.updateProfile(changes);
      if (answer.data) this._replaceUser(before, await this.#users.updateUser(answer.data));
      return answer;
    });
  }

  private async _start(): Promise<void> {
    const maintenance = new TokenMaintenance(this.#api, registry.find(AppConfig).tokenMaintenancePeriod);
    this.#cleanups.add(maintenance.stop);
    this.#cleanups.add(
      reaction(
        () => this.#tokens.isLoggedIn,
        (isLoggedIn) => {
          if (isLoggedIn) {
            maintenance.start();
          } else {
            maintenance.stop();
            this._setUser(null);
          }
        },
        { fireImmediately: true },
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
    if (!this.#tokens.isLoggedIn) return;
    const user = await this.#users.getCurrentUser();
    if (!user) {
      await this._fetchUserInfo();
      return;
    }
    this._setUser(user);
    void this._syncUserFromBackend(user);
  }

  /** Opens the login, which says why. Answers whether the student may go on with what they had begun. */
  async signInFirst(reason: string): Promise<boolean> {
    const students = this.#studentsLeft;
    await openLogin(reason).result;
    // What another student had begun is not theirs.
    return this.#tokens.isLoggedIn && students === this.#studentsLeft;
  }

  private async _refreshInTime(): Promise<void> {
    if (this.#tokens.isLoggedIn && this.#tokens.isAccessTokenExpiringSoon) await this.#api.smartRefreshToken();
  }

  /** For a student whose tokens are here but whose record is not. */
  private async _fetchUserInfo(): Promise<void> {
    const { session } = this.#tokens;
    try {
      const { data: user, error } = await this.#api.getCurrentUser({ isQuiet: true });
      if (!user) {
        log(`❌ 获取用户信息失败: ${error}`);
        return;
      }
      if (session !== this.#tokens.session) return;
      const stored = await this.#users.saveUser(user);
      if (session !== this.#tokens.session) return;
      this._setUser(stored);
    } catch (error) {
      log('❌ 获取用户信息失败: ', error);
    }
  }

  private async _syncUserFromBackend(before: UserModel): Promise<void> {
    const user = await this.#users.syncUserFromBackend();
    if (!user) return;
    // The application was ended while another student signed in.
    await this._makeRoom(before, user);
    this._replaceUser(before, user);
  }

  private async _enter({ user, isNewUser }: LoginResponseModel): Promise<void> {
    // A session that ran out, unlike a sign-out, leaves its student's record on the phone.
    const earlier = await this.#users.getCurrentUser();
    if (earlier) await this._makeRoom(earlier, user);
    const stored = await this.#users.saveUser(user);
    if (stored.id) await this.#users.updateLastLoginTime(stored.id);
    this._setUser(stored);
    log(isNewUser ? '✅ 新用户注册并登录成功' : '✅ 用户登录成功');
  }

  /** A backend that has lost its data, or another one, gives the same student a new id. */
  private async _makeRoom(earlier: UserModel, user: UserModel): Promise<void> {
    if (earlier.id === user.id) return;
    if (earlier.phone !== user.phone) {
      this.#studentsLeft += 1;
      await this._forget(earlier);
    } else if (earlier.id) await this.#users.deleteUser(earlier.id);
  }

  /** Removes what the next student of this phone must not see. */
  private async _forget(student: UserModel | null): Promise<void> {
    endStudentsDrafts();
    registry.findOrNull(EventService)?.emit(new StudentLeftEvent());
    if (student?.id) await this.#users.deleteUser(student.id);
  }

  /** Runs what the student is waiting for. Of the reasons for a failure they read the backend's, and a full phone. */
  private async _attempt(fallback: string, run: () => Promise<ApiResponse>): Promise<boolean> {
    this._setLoading(true);
    this._setError(null);
    try {
      const { success, error } = await run();
      if (!success) this._setError(error ?? fallback);
      return success;
    } catch (error) {
      log(`❌ ${fallback}: `, error);
      this._setError(isStorageFull(error) ? `${fallback}：${reasonOf(error)}` : fallback);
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

/** Above all other pages, which keep what was typed there. Two checks at once still open one login page. */
function openLogin(reason: string): PageHandle {
  const { topPage } = navigator;
  return topPage?.name === loginRoute ? topPage : navigator.toNamed(loginRoute, { detour: { reason } });
}
