import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { optional, readInteger, readText } from '@/models/map_values';
import { isObject } from './api_response';
import { type HttpResponse, sendRequest, TransportError } from './http_client';
import type { IssuedTokens, TokenManager } from './token_manager';

/** "refused" is the backend's own word; "failed" is everything that leaves the tokens as good as they were. */
export type RefreshOutcome = 'renewed' | 'refused' | 'failed';

/** Exchanges the refresh token for new tokens, one exchange at a time: the backend may take each token only once. */
export class TokenRefresh {
  private _running: { session: number; outcome: Promise<RefreshOutcome> } | null = null;

  constructor(
    private readonly _baseUrl: () => string,
    private readonly _tokens: TokenManager,
  ) {}

  /** Calls that overlap share one exchange and its outcome. */
  run(): Promise<RefreshOutcome> {
    const session = this._tokens.session;
    if (this._running?.session === session) return this._running.outcome;
    const running = { session, outcome: this._exchange(session) };
    this._running = running;
    void running.outcome.finally(() => {
      if (this._running === running) this._running = null;
    });
    return running.outcome;
  }

  private async _exchange(session: number): Promise<RefreshOutcome> {
    const { refreshToken } = this._tokens;
    if (!refreshToken) {
      log('❌ 刷新令牌为空，无法执行智能刷新');
      return 'refused';
    }
    if (!this._tokens.isRefreshTokenValid) {
      log('❌ 刷新令牌已过期，无法执行智能刷新');
      await this._tokens.logout(session);
      return 'refused';
    }
    try {
      const response = await sendRequest({
        method: 'POST',
        url: `${this._baseUrl()}/api/auth/smart-refresh`,
        headers: { 'Content-Type': 'application/json', 'X-Request-ID': String(clock.now().getTime()) },
        body: { refreshToken },
        timeout: 8_000,
      });
      // After a sign-out meanwhile the answer concerns nobody.
      if (!(await this._tokens.renewTokens(session, readTokens(response)))) return 'failed';
      log('✅ 智能Token刷新成功');
      return 'renewed';
    } catch (error) {
      log('❌ 智能Token刷新失败: ', error);
      const status = error instanceof TransportError ? error.status : null;
      if (status !== 401 && status !== 403) return 'failed';
      await this._tokens.logout(session);
      return 'refused';
    }
  }
}

function readTokens({ status, data: body }: HttpResponse): IssuedTokens {
  if (status !== 200 || !isObject(body) || body.success !== true || !isObject(body.data)) {
    throw new Error('智能刷新响应格式错误');
  }
  return {
    accessToken: readText(body.data, 'accessToken'),
    refreshToken: readText(body.data, 'refreshToken'),
    expiresIn: optional(body.data, 'expiresIn', readInteger),
    refreshExpiresIn: optional(body.data, 'refreshExpiresIn', readInteger),
  };
}
