import { clock } from '@/base/clock';
import { log } from '@/base/log';
import type { ValueMap } from '@/models/map_values';
import { AppConfig } from '../app_config';
import { ApiError } from '../errors/api_error';
import { GlobalErrorHandler } from '../errors/global_error_handler';
import { HttpsClientConfig } from '../https_client_config';
import { registry } from '../registry';
import { isObject } from './api_response';
import { type HttpRequest, type HttpResponse, sendRequest, TransportError } from './http_client';
import { isObjection } from './question_failure';
import { logFailure, logRequest, logResponse } from './request_log';
import { openStream, type StreamAnswer } from './stream_request';
import { TokenManager } from './token_manager';
import { TokenRefresh } from './token_refresh';

export interface CallOptions {
  /** For work that the student did not ask for: shows no failure and opens no page. */
  isQuiet?: boolean;
}

interface Call extends CallOptions {
  method: HttpRequest['method'];
  path: string;
  body?: unknown;
}

const shownCategories = ['authentication', 'permission', 'system'];

/** Every call to the backend goes through here: it carries the tokens, refreshes them and reports what fails. */
export class BackendConnection {
  readonly #https: HttpsClientConfig;
  readonly #refresh: TokenRefresh;
  #baseUrl: string | null = null;

  constructor(
    private readonly _config = registry.find(AppConfig),
    protected readonly tokens = registry.find(TokenManager),
  ) {
    this.#https = new HttpsClientConfig(_config);
    this.#refresh = new TokenRefresh(() => this.baseUrl, tokens);
  }

  /** Takes the backend's address, which a later change of the environment does not move. Never throws. */
  onInit(): void {
    if (this.#baseUrl !== null) return;
    const { apiBaseUrl, environment } = this._config;
    try {
      if (!this.#https.isUrlSecure(apiBaseUrl)) throw new Error(`URL ${apiBaseUrl} 在当前环境 ${environment} 中不安全`);
      this.#baseUrl = apiBaseUrl;
      log(`✅ ApiClient 初始化成功 (${environment})`);
    } catch (error) {
      log('❌ ApiClient初始化失败: ', error);
    }
  }

  /** A failure reaches the caller as a `TransportError`, after the student has been told. */
  get(path: string, options?: CallOptions): Promise<HttpResponse> {
    return this.#call({ method: 'GET', path, ...options });
  }

  post(path: string, body: unknown, options?: CallOptions): Promise<HttpResponse> {
    return this.#call({ method: 'POST', path, body, ...options });
  }

  put(path: string, body: unknown, options?: CallOptions): Promise<HttpResponse> {
    return this.#call({ method: 'PUT', path, body, ...options });
  }

  /** Exchanges the refresh token for new tokens; true when they are there. Only the backend's refusal signs out. */
  smartRefreshToken(): Promise<boolean> {
    return this.#refresh.run().catch(() => false);
  }

  protected get baseUrl(): string {
    this.onInit();
    if (this.#baseUrl === null) throw new Error('ApiClient未能正确初始化');
    return this.#baseUrl;
  }

  /** Posts a question and gives the answer that is read while it arrives; until then, events of the upload. */
  protected async *openStream(
    path: string,
    body: unknown,
    signal: AbortSignal,
    isQuiet = false,
  ): AsyncGenerator<ValueMap, StreamAnswer> {
    const { session, accessToken } = this.tokens;
    const open = () => {
      const request = this.request({ method: 'POST', path, body }, 180_000);
      request.headers = { ...request.headers, Accept: 'text/event-stream', 'Cache-Control': 'no-cache' };
      return openStream(request, signal);
    };
    try {
      try {
        return yield* open();
      } catch (error) {
        await this.#answerRefusal(error, session, accessToken);
      }
      return yield* open();
    } catch (error) {
      if (signal.aborted || isObjection(error) || !(await this.#handleFailure(path, error, isQuiet))) throw error;
    }
    return yield* this.openStream(path, body, signal, isQuiet);
  }

  async #call(call: Call): Promise<HttpResponse> {
    const { session, accessToken } = this.tokens;
    try {
      const response = await this.#send(call).catch(async (error) => {
        await this.#answerRefusal(error, session, accessToken);
        return this.#send(call);
      });
      this.#checkForApiErrors(call, response);
      return response;
    } catch (error) {
      if (!(await this.#handleFailure(call.path, error, call.isQuiet))) throw error;
    }
    return this.#call(call);
  }

  async #send(call: Call): Promise<HttpResponse> {
    const request = this.request(call, 15_000);
    const isLogged = this._config.environment === 'development';
    if (isLogged) logRequest(call.method, call.path, call.body);
    const response = await sendRequest(request);
    if (isLogged) logResponse(call.path, response.status, response.data);
    return response;
  }

  /**
   * Gets new tokens after a refusal of this access token, so that the request can be repeated, once. A second refusal
   * concerns only the request: the backend has just refreshed the sign-in. Passes on all other failures, also those of
   * the refresh, which say nothing about the sign-in unless the backend has refused it.
   */
  async #answerRefusal(failure: unknown, session: number, accessToken: string | null): Promise<void> {
    if (!isRefused(failure) || session !== this.tokens.session) throw failure;
    // Requests sent together are refused together, and the first of them has perhaps refreshed the tokens already.
    if (accessToken === this.tokens.accessToken && !(await this.#refresh.run())) throw failure;
  }

  protected request({ method, path, body }: Call, timeout: number): HttpRequest {
    const headers = {
      ...this.#https.getSecurityHeaders(),
      ...this.tokens.getAuthHeaders(),
      'X-Request-ID': String(clock.now().getTime()),
    };
    return { method, url: this.baseUrl + path, headers, body, timeout };
  }

  /** An answer may report a failure of its own. The caller gets it all the same. */
  #checkForApiErrors(call: Call, { status, data }: HttpResponse): void {
    if (call.isQuiet || !isObject(data) || data.success !== false || !('code' in data)) return;
    try {
      const error = ApiError.fromApiResponse(data, status);
      if (shownCategories.includes(error.category)) void GlobalErrorHandler.handleApiError(error);
    } catch (error) {
      log('⚠️ 响应中的错误信息无法识别: ', error);
    }
  }

  /**
   * Answers whether the student wants the same request sent again. Refusals end with a repeat or a sign-out, or
   * the caller words them, as it does a rate limit; neither is shown here.
   */
  async #handleFailure(path: string, error: unknown, isQuiet = false): Promise<boolean> {
    logFailure(path, error);
    if (isQuiet || !(error instanceof TransportError) || error.status === 401 || error.status === 429) return false;
    return GlobalErrorHandler.handleApiError(describe(error));
  }
}

export const isRefused = (error: unknown) => error instanceof TransportError && error.status === 401;

function describe(failure: TransportError): ApiError {
  try {
    return ApiError.fromTransportException(failure);
  } catch {
    const details = { statusCode: failure.status };
    return new ApiError('ERROR_PROCESSING_FAILED', `处理错误信息失败: ${failure.message}`, details);
  }
}
