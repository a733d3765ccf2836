import { log } from '@/base/log';
import type { ApiClient } from '@/core/network/api_client';

/** Refreshes the tokens in time while somebody is signed in, so that no request has to wait for it. */
export class TokenMaintenance {
  #timer: ReturnType<typeof setInterval> | undefined;
  readonly #api: ApiClient;
  readonly #period: number;

  constructor(api: ApiClient, period: number) {
    this.#api = api;
    this.#period = period;
  }

  start(): void {
    this.#timer ??= setInterval(() => void this.maintainTokens(), this.#period);
  }

  readonly stop = (): void => {
    clearInterval(this.#timer);
    this.#timer = undefined;
  };

  /** Without the backend's advice nothing happens until the next pass. */
  async maintainTokens(): Promise<void> {
    const { data: status, error } = await this.#api.checkTokenStatus();
    if (!status) log(`⚠️ 无法获取令牌状态，跳过本次维护: ${error}`);
    if (!status?.shouldRefresh && !status?.shouldRenew) return;
    log((await this.#api.smartRefreshToken()) ? '✅ Token自动维护成功' : '❌ Token自动维护失败');
  }
}
