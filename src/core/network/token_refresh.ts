import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { optional, readInteger, readText } from '@/models/map_values';
import { isObject } from './api_response';
import { type HttpResponse, sendRequest, TransportError } from './http_client';
import type { IssuedTokens, TokenManager } from './token_manager';

/** Exchanges the refresh token for new tokens, one exchange at a time: the backend may take each token only once. */
export class TokenRefresh {
  #running: { session: number; outcome: Promise<boolean> } | null = null;
  readonly #baseUrl: () => string;
  readonly #tokens: TokenManager;

  constructor(baseUrl: () => string, tokens: TokenManager) {
    this.#baseUrl = baseUrl;
    this.#tokens = tokens;
  }

  /**
   * True when the new tokens are there, false when the sign-in has ended. Fails when the backend gave no usable answer;
   * the sign-in is then as good as it was. Calls that overlap share one exchange and its outcome.
   */
  run(): Promise<boolean> {
    const session = this.#tokens.session;
    if (this.#running?.session === session) return this.#running.outcome;
    const forget = () => {
      if (this.#running === running) this.#running = null;
    };
    const running = { session, outcome: this.#exchange(session) };
    this.#running = running;
    running.outcome.then(forget, forget);
    return running.outcome;
  }

  async #exchange(session: number): Promise<boolean> {
    const { refreshToken } = this.#tokens;
    if (!refreshToken) return false;
    try {
      const response = await sendRequest({
        method: 'POST',
        url: `${this.#baseUrl()}/api/auth/smart-refresh`,
        headers: { 'Content-Type': 'application/json', 'X-Request-ID': String(clock.now().getTime()) },
        body: { refreshToken },
        timeout: 8_000,
      });
      // After a sign-out meanwhile the answer concerns nobody.
      if (!(await this.#tokens.replaceTokens(session, readTokens(response)))) return false;
      log('✅ 智能Token刷新成功');
      return true;
    } catch (error) {
      log('❌ 智能Token刷新失败: ', error);
      if (!isRefusal(error)) throw error;
      await this.#tokens.logout(session);
      return false;
    }
  }
}

/** The backend's own word; a network that wants a sign-in of its own answers with a page. */
const isRefusal = (error: unknown) =>
  error instanceof TransportError && (error.status === 401 || error.status === 403) && isObject(error.response?.data);

function readTokens({ status, data: body }: HttpResponse): IssuedTokens {
  if (status !== 200 || !isObject(body) || body.success !== true || !isObject(body.data)) {
    throw new TransportError('format', '智能刷新响应格式错误', { status, data: null });
  }
  return {
    accessToken: readText(body.data, 'accessToken'),
    refreshToken: readText(body.data, 'refreshToken'),
    expiresIn: optional(body.data, 'expiresIn', readInteger),
  };
}
