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

/** Every call to the backend goes through here: it carries the tokens, renews them and reports what fails. */
export class BackendConnection {
  private readonly _https: HttpsClientConfig;
  private readonly _refresh: TokenRefresh;
  private _baseUrl: string | null = null;

  constructor(
    private readonly _config = registry.find(AppConfig),
    protected readonly tokens = registry.find(TokenManager),
  ) {
    this._https = new HttpsClientConfig(_config);
    this._refresh = new TokenRefresh(() => this.baseUrl, tokens);
  }

  /** Takes the backend's address, which a later change of the environment does not move. Never throws. */
  onInit(): void {
    if (this._baseUrl !== null) return;
    const { apiBaseUrl, environment } = this._config;
    try {
      if (!this._https.isUrlSecure(apiBaseUrl)) throw new Error(`URL ${apiBaseUrl} 在当前环境 ${environment} 中不安全`);
      this._baseUrl = apiBaseUrl;
      log(`✅ ApiClient 初始化成功 (${environment})`);
    } catch (error) {
      log('❌ ApiClient初始化失败: ', error);
    }
  }

  /** A failure reaches the caller as a `TransportError`, after the student has been told. */
  get(path: string, options?: CallOptions): Promise<HttpResponse> {
    return this._call({ method: 'GET', path, ...options });
  }

  post(path: string, body: unknown, options?: CallOptions): Promise<HttpResponse> {
    return this._call({ method: 'POST', path, body, ...options });
  }

  put(path: string, body: unknown, options?: CallOptions): Promise<HttpResponse> {
    return this._call({ method: 'PUT', path, body, ...options });
  }

  /** Exchanges the refresh token for new tokens; true when they are there. Only the backend's refusal signs out. */
  smartRefreshToken(): Promise<boolean> {
    return this._refresh.run().catch(() => false);
  }

  protected get baseUrl(): string {
    this.onInit();
    if (this._baseUrl === null) throw new Error('ApiClient未能正确初始化');
    return this._baseUrl;
  }

  /** Posts a question and gives the answer that is read while it arrives; until then, events of the upload. */
  protected async *openStream(
    path: string,
    body: unknown,
    signal: AbortSignal,
    isQuiet = false,
  ): AsyncGenerator<ValueMap, StreamAnswer> {
    const request = this.request({ method: 'POST', path, body }, 180_000);
    request.headers = { ...request.headers, Accept: 'text/event-stream', 'Cache-Control': 'no-cache' };
    try {
      return yield* openStream(request, signal);
    } catch (error) {
      // The caller answers a refused question itself.
      const isRefusal = error instanceof TransportError && error.status === 400;
      if (signal.aborted || isRefusal || !(await this._handleFailure(path, error, isQuiet))) throw error;
    }
    return yield* this.openStream(path, body, signal, isQuiet);
  }

  private async _call(call: Call): Promise<HttpResponse> {
    const { session, accessToken } = this.tokens;
    try {
      const response = await this._send(call).catch((error) => {
        if (!isRefused(error) || session !== this.tokens.session) throw error;
        return this._repeat(call, accessToken, error);
      });
      this._checkForApiErrors(call, response);
      return response;
    } catch (error) {
      if (!(await this._handleFailure(call.path, error, call.isQuiet))) throw error;
    }
    return this._call(call);
  }

  private async _send(call: Call): Promise<HttpResponse> {
    const request = this.request(call, 15_000);
    const isLogged = this._config.environment === 'development';
    if (isLogged) logRequest(call.method, call.path, call.body);
    const response = await sendRequest(request);
    if (isLogged) logResponse(call.path, response.status, response.data);
    return response;
  }

  /**
   * Repeats a call that was refused with this access token, once, with a new one. A second refusal concerns only the
   * call: the backend has just renewed the sign-in.
   */
  private async _repeat(call: Call, accessToken: string | null, refusal: unknown) {
    // Calls sent together are refused together, and the first of them has perhaps renewed the tokens already.
    if (accessToken === this.tokens.accessToken && !(await this._refresh.run())) throw refusal;
    return this._send(call);
  }

  protected request({ method, path, body }: Call, timeout: number): HttpRequest {
    const headers = {
      ...this._https.getSecurityHeaders(),
      ...this.tokens.getAuthHeaders(),
      'X-Request-ID': String(clock.now().getTime()),
    };
    return { method, url: this.baseUrl + path, headers, body, timeout };
  }

  /** An answer may report a failure of its own. The caller gets it all the same. */
  private _checkForApiErrors(call: Call, { status, data }: HttpResponse): void {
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
  private async _handleFailure(path: string, error: unknown, isQuiet = false): Promise<boolean> {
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
