import { log } from '@/base/log';
import type { ApiClient } from '@/core/network/api_client';
import type { TokenManager } from '@/core/network/token_manager';

/** Renews the tokens in time while somebody is signed in, so that no tap has to wait for it. */
export class TokenMaintenance {
  private _timer: ReturnType<typeof setInterval> | null = null;

  constructor(
    private readonly _api: ApiClient,
    private readonly _tokens: TokenManager,
    private readonly _period: number,
    private readonly _logout: () => Promise<unknown>,
  ) {}

  start(): void {
    this._timer ??= setInterval(() => {
      if (this._tokens.isLoggedIn) void this.maintainTokens();
      else this.stop();
    }, this._period);
  }

  stop(): void {
    if (this._timer === null) return;
    clearInterval(this._timer);
    this._timer = null;
    log('🛑 Token自动维护已停止');
  }

  /** Without the backend's advice nothing happens until the next pass. */
  async maintainTokens(): Promise<void> {
    try {
      if (!this._tokens.isRefreshTokenValid) {
        log('🚪 刷新令牌本地检查无效，停止维护');
        await this._logout();
        return;
      }
      const status = await this._tokens.checkTokenStatus();
      if (!status) log('⚠️ 无法获取令牌状态，跳过本次维护');
      if (!status?.shouldRefresh && !status?.shouldRenew) return;
      log((await this._api.smartRefreshToken()) ? '✅ Token自动维护成功' : '❌ Token自动维护失败');
    } catch (error) {
      log('❌ Token维护失败: ', error);
    }
  }
}
