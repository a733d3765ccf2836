import { log, reasonOf } from '@/base/log';
import { stoppable } from '@/base/stoppable';
import { optional, readInteger, readText, type ValueMap } from '@/models/map_values';
import { ShareData } from '@/models/share_data';
import type { StatisticsEventModel } from '@/models/statistics_event_model';
import { UserModel } from '@/models/user_model';
import { AccountSession } from '../account_session';
import { ApiError } from '../errors/api_error';
import { GlobalErrorHandler } from '../errors/global_error_handler';
import { registry } from '../registry';
import { ApiResponse, isObject } from './api_response';
import { BackendConnection, type CallOptions, isRefused } from './backend_connection';
import { readEvents, signInRefused } from './event_stream';
import { sendRequest, TransportError } from './http_client';
import { LoginResponseModel } from './login_response';
import { failureEvent, isObjectionCode } from './question_failure';

/** The backend's judgement of the tokens; the times left are in seconds. */
export interface TokenStatus {
  shouldRefresh: boolean;
  shouldRenew: boolean;
  accessTokenExpiresIn: number | null;
  refreshTokenExpiresIn: number | null;
}

export interface ModelMessage {
  role: 'system' | 'user' | 'assistant';
  content: string | readonly ModelMessagePart[];
}

export type ModelMessagePart = { type: 'text'; text: string } | { type: 'image_url'; image_url: { url: string } };

/**
 * The operations of the backend. A failure of the connection arrives as an `ApiResponse` with a Chinese reason; what
 * can't be read from an answer is thrown.
 */
export class ApiClient extends BackendConnection {
  static readonly lives = 'always';
  /**
   * The model's answer to a conversation, event by event. Failures are events too, and so is each `lifeSign`. The signal,
   * or leaving the stream, ends the request at once.
   */
  textGenerationStream(
    messages: readonly ModelMessage[],
    signal?: AbortSignal,
    { isQuiet }: CallOptions = {},
  ): AsyncIterable<ValueMap> {
    const path = '/api/llm/stream/text-generation';
    return stoppable((stop) => this.#modelEvents(path, { messages }, stop, isQuiet), signal);
  }

  /** As `textGenerationStream`, for conversations with images. `extra` adds parameters such as "temperature". */
  multimodalGenerationStream(
    messages: readonly ModelMessage[],
    extra: ValueMap = {},
    signal?: AbortSignal,
    { isQuiet }: CallOptions = {},
  ): AsyncIterable<ValueMap> {
    const path = '/api/llm/stream/multimodal-generation';
    return stoppable((stop) => this.#modelEvents(path, { messages, ...extra }, stop, isQuiet), signal);
  }

  async checkTokenStatus(): Promise<ApiResponse<TokenStatus>> {
    const { accessToken, refreshToken } = this.tokens;
    const body = { ...(accessToken && { accessToken }), ...(refreshToken && { refreshToken }) };
    return this.#answer('检查令牌状态失败', readTokenStatus, () =>
      this.post('/api/auth/token-status', body, { isQuiet: true }),
    );
  }

  /** Signs out here at once, whatever the network does; answers whether the stored tokens are gone as well. */
  async logout(): Promise<boolean> {
    const { accessToken, refreshToken } = this.tokens;
    // Where the access token was refused and dropped, the other one names the sign-in.
    const token = accessToken ?? refreshToken;
    const isGone = await this.tokens.logout();
    if (token) this.#sayFarewell(token).catch((error) => log('❌ 后端登出失败: ', error));
    return isGone;
  }

  /** A failure whose data is "unclear" leaves open whether the code is on its way. Whoever asks shows every failure. */
  async sendVerificationCode(phone: string): Promise<ApiResponse<'unclear'>> {
    try {
      const answer = await this.post('/api/user/send-verification-code', { phone }, { isQuiet: true });
      const { success, message, error } = ApiResponse.fromResponse(answer);
      // Only a number that has just been sent a code has to wait: "请58秒后再试".
      const isUnclear = !success && /\d+秒后/.test(error ?? message ?? '');
      return new ApiResponse({ success, message, error, data: isUnclear ? 'unclear' : null });
    } catch (error) {
      const failure = transportFailure(error);
      // A gateway that has waited in vain knows no more than a phone that got no answer.
      const isUnclear = failure.status === null || failure.status >= 502;
      return new ApiResponse({ success: false, error: reasonFor(failure), data: isUnclear ? 'unclear' : null });
    }
  }

  /** The message of a failure is what the backend has against the code. Whoever asks stores the tokens of a success. */
  async loginWithVerificationCode(phone: string, code: string): Promise<ApiResponse<LoginResponseModel>> {
    let answer: ApiResponse;
    try {
      answer = ApiResponse.fromResponse(await this.post('/api/user/login', { phone, verificationCode: code }));
    } catch (error) {
      const failure = transportFailure(error);
      const reason = reasonFor(failure);
      const isRefused = failure.status !== null && failure.status < 500 && failure.status !== 429;
      return new ApiResponse({ success: false, message: isRefused ? reason : null, error: reason });
    }
    const { success, message, data } = answer;
    if (!success || !isObject(data)) return new ApiResponse({ success: false, message, error: message ?? '登录失败' });
    try {
      return ApiResponse.success(LoginResponseModel.fromJson(data), message);
    } catch (error) {
      log('❌ 解析登录数据失败: ', error);
      return ApiResponse.error(`数据解析失败: ${reasonOf(error)}`);
    }
  }

  getCurrentUser(options?: CallOptions): Promise<ApiResponse<UserModel>> {
    return this.#answer('获取用户信息失败', UserModel.fromJson, () => this.get('/api/user/me', options));
  }

  /** Sends only what is given. */
  updateProfile(
    changes: { nickname?: string | null; avatar?: string | null },
    options?: CallOptions,
  ): Promise<ApiResponse<UserModel>> {
    const body = Object.fromEntries(
      Object.entries(changes).filter(([, value]) => value !== undefined && value !== null),
    );
    return this.#answer('更新资料失败', UserModel.fromJson, () => this.put('/api/user/profile', body, options));
  }

  /** The answer's data has the counts "processed_count", "duplicated_count" and "failed_count". */
  async batchUploadStatisticsEvents(upload: {
    userId: string;
    events: readonly StatisticsEventModel[];
    batchId: string;
    clientInfo: ValueMap;
  }): Promise<ApiResponse<ValueMap>> {
    if (!this.tokens.isLoggedIn) return ApiResponse.error('Token已过期，请重新登录');
    const body = {
      user_id: upload.userId,
      events: upload.events.map((event) => ({
        client_event_id: event.clientEventId,
        event_type: event.eventType,
        event_date: event.eventDate,
        event_data: event.eventData,
        created_at: event.createdAt.toISOString(),
      })),
      batch_id: upload.batchId,
      client_info: upload.clientInfo,
    };
    try {
      const answer = ApiResponse.fromResponse(await this.post('/api/statistics/events/batch', body, { isQuiet: true }));
      return new ApiResponse({ ...answer, data: isObject(answer.data) ? answer.data : null });
    } catch (error) {
      const failure = transportFailure(error);
      const fieldErrors = bodyOf(failure).field_errors;
      const reasons: Record<number, string> = {
        400: fieldErrors ? `数据验证失败: ${JSON.stringify(fieldErrors)}` : '请求数据格式错误',
        413: '上传数据量过大，请减少批次大小',
        429: '请求频率过快，请稍后重试',
      };
      return ApiResponse.error(reasons[failure.status ?? 0] ?? failure.message);
    }
  }

  /** Quiet: whoever shares tells the student what went wrong. */
  async createStatisticsShare(title: string): Promise<ApiResponse<ShareData>> {
    const thirtyDays = 2_592_000;
    try {
      const request = { title, expiresIn: thirtyDays, maxViews: 198 };
      const { data: body } = await this.post('/api/shares/statistics', request, { isQuiet: true });
      if (!isObject(body)) return ApiResponse.error('响应格式错误');
      if (body.success !== true) return ApiResponse.error(typeof body.error === 'string' ? body.error : '创建分享失败');
      if (!isObject(body.data)) return ApiResponse.error('响应数据格式错误');
      return ApiResponse.success(ShareData.fromJson(body.data), optional(body, 'message', readText) ?? '');
    } catch (error) {
      const failure = transportFailure(error);
      const body = failure.response?.data;
      const reasons: Record<number, string | undefined> = {
        400: isObject(body) ? (typeof body.message === 'string' ? body.message : '请求参数错误') : undefined,
        401: '用户未认证或认证信息无效',
        429: '请求频率过快，请稍后重试',
      };
      return ApiResponse.error(reasons[failure.status ?? 0] ?? reasonFor(failure));
    }
  }

  async #answer<T>(
    fallback: string,
    read: (data: ValueMap) => T,
    call: () => Promise<{ status: number; data: unknown }>,
  ): Promise<ApiResponse<T>> {
    let answer: ApiResponse;
    try {
      answer = ApiResponse.fromResponse(await call());
    } catch (error) {
      return ApiResponse.error(reasonFor(transportFailure(error)));
    }
    if (!answer.success || !isObject(answer.data)) return ApiResponse.error(answer.message ?? fallback);
    return ApiResponse.success(read(answer.data), answer.message);
  }

  async #sayFarewell(token: string): Promise<void> {
    const request = this.request({ method: 'POST', path: '/api/auth/logout', body: {} }, 15_000);
    await sendRequest({ ...request, headers: { ...request.headers, Authorization: `Bearer ${token}` } });
  }

  async *#modelEvents(path: string, body: ValueMap, stop: AbortSignal, isQuiet = false): AsyncGenerator<ValueMap> {
    // Without an address there is nothing that could answer; only this makes the stream itself fail.
    void this.baseUrl;
    const isSignedIn = () => registry.find(AccountSession).ensureTokenValidForStream({ isQuiet });
    const { session } = this.tokens;
    try {
      if (!(await isSignedIn())) {
        yield signInRefused;
        return;
      }
      const { status, pieces } = yield* this.openStream(path, body, stop, isQuiet);
      if (status !== 200) yield { error: true, message: `服务器返回错误状态码: ${status}` };
      else {
        yield* readEvents(pieces, (error) => {
          if (!isQuiet && !isObjectionCode(error.code)) void GlobalErrorHandler.handleApiError(error);
        });
      }
    } catch (error) {
      // A refusal may come late, when the student has signed in again.
      const isOutdated = session !== this.tokens.session && this.tokens.isLoggedIn;
      // Of a network that wants a sign-in of its own comes a page.
      const isBackendsWord = !isOutdated && isRefused(error) && isObject(transportFailure(error).response?.data);
      // Where the sign-in has ended, this opens the login.
      if (isBackendsWord) await isSignedIn();
      yield isBackendsWord ? signInRefused : failureEvent(error);
    }
  }
}

function readTokenStatus(data: ValueMap): TokenStatus {
  return {
    shouldRefresh: data.shouldRefresh === true,
    shouldRenew: data.shouldRenew === true,
    accessTokenExpiresIn: optional(data, 'accessTokenExpiresIn', readInteger),
    refreshTokenExpiresIn: optional(data, 'refreshTokenExpiresIn', readInteger),
  };
}

function transportFailure(error: unknown): TransportError {
  if (error instanceof TransportError) return error;
  throw error;
}

/** For the student: the backend's own words, where it has any. */
const reasonFor = (failure: TransportError): string =>
  failure.status === 429 ? failure.message : ApiError.fromTransportException(failure).message;

const bodyOf = (failure: TransportError): ValueMap => (isObject(failure.response?.data) ? failure.response.data : {});
