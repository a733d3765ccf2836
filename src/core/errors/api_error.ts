/*
 * Turns three kinds of failure, a response body, an error event of a stream and a failed
 * transport, into one `ApiError` with a code, a message and a derived category. The factories read
 * optional fields and fill gaps with defaults. A failed transport goes through
 * `describeTransport`, which prefers what the server's body says and falls back to the kind of
 * failure only when there is no body.
 */
import { cutText } from '@/base/text';
import { optional, readText, type ValueMap } from '@/models/map_values';
import { isObject } from '../network/api_response';
import type { TransportError } from '../network/http_client';

export type ErrorCategory = 'authentication' | 'permission' | 'validation' | 'network' | 'system' | 'other';

/**
 * A code missing here counts as `other`: `RECEIVE_TIMEOUT` and `BAD_RESPONSE` do, while
 * `NETWORK_TIMEOUT` is `network`. A new code needs an entry to get another category.
 */
const categoryOfCode: ReadonlyMap<string, ErrorCategory> = new Map([
  ['INVALID_AUTH_STATE', 'authentication'],
  ['ACCESS_DENIED', 'permission'],
  ['EMPTY_MESSAGES', 'validation'],
  ['INVALID_PERFORMANCE', 'validation'],
  ['INVALID_CONTENT_FORMAT', 'validation'],
  ['INVALID_CONTENT_TYPE', 'validation'],
  ['NO_IMAGE_CONTENT', 'validation'],
  ['INVALID_INPUT', 'validation'],
  ['NETWORK_ERROR', 'network'],
  ['NETWORK_TIMEOUT', 'network'],
  ['CONNECTION_ERROR', 'network'],
  ['AI_SERVICE_ERROR', 'system'],
  ['GET_MODELS_ERROR', 'system'],
  ['PERMISSION_CHECK_ERROR', 'system'],
  ['TEXT_PERMISSION_CHECK_ERROR', 'system'],
  ['MULTIMODAL_PERMISSION_CHECK_ERROR', 'system'],
  ['SERVER_ERROR', 'system'],
]);

/** A failure that the student is told of. The code decides how; the message is Chinese. */
export class ApiError extends Error {
  override readonly name = 'ApiError';
  readonly statusCode: number | null;
  readonly type: string | null;

  constructor(
    readonly code: string,
    message: string,
    details: { statusCode?: number | null; type?: string | null } = {},
  ) {
    super(message);
    this.statusCode = details.statusCode ?? null;
    this.type = details.type ?? null;
  }

  get category(): ErrorCategory {
    // The status is asked first, so a 401 with the code `NETWORK_ERROR` is still `authentication`.
    return this.statusCode === 401 ? 'authentication' : (categoryOfCode.get(this.code) ?? 'other');
  }

  /** Throws, as the other two, on a code or message that is no text. */
  static fromApiResponse(body: ValueMap, statusCode?: number): ApiError {
    return new ApiError(readCode(body) ?? 'UNKNOWN_ERROR', optional(body, 'message', readText) ?? '服务暂不可用', {
      statusCode,
      type: optional(body, 'type', readText),
    });
  }

  static fromStreamError(event: ValueMap): ApiError {
    // The details may lie in a nested `error` or in the event itself, but `type` is read from the
    // event in both cases.
    const error = isObject(event.error) ? event.error : event;
    return new ApiError(
      optional(error, 'code', readText) ?? 'STREAM_ERROR',
      optional(error, 'message', readText) ?? '流式请求失败',
      { type: optional(event, 'type', readText) ?? 'error' },
    );
  }

  static fromTransportException(failure: TransportError): ApiError {
    const [code, message] = describeTransport(failure);
    return new ApiError(code, message, { statusCode: failure.status });
  }

  override toString(): string {
    return `ApiError(code: ${this.code}, message: ${this.message}, type: ${this.type}, statusCode: ${this.statusCode})`;
  }
}

/** Where a server has answered, the network is not to blame. */
const unavailable = '服务暂时不可用，请稍后重试';

const readCode = (body: ValueMap) => optional(body, 'code', readText) ?? optional(body, 'errorCode', readText);

function describeTransport(failure: TransportError): [code: string, message: string] {
  const body = failure.response?.data ?? null;
  if (isObject(body)) {
    return [readCode(body) ?? 'NETWORK_ERROR', optional(body, 'message', readText) ?? unavailable];
  }
  if (typeof body === 'string') return describeText(body);
  // Reached by a body that is neither absent, nor text, nor what `isObject` accepts, such as a
  // bare number.
  if (body !== null) return ['NETWORK_ERROR', '服务器返回了不支持的数据格式'];
  const codes = {
    timeout: 'RECEIVE_TIMEOUT',
    connection: 'CONNECTION_ERROR',
    status: 'BAD_RESPONSE',
    format: 'UNKNOWN_ERROR',
  };
  return [codes[failure.kind], failure.message];
}

function describeText(body: string): [code: string, message: string] {
  const text = body.toLowerCase();
  // The order decides when several words occur: `Gateway TIMEOUT, not found` gives
  // `NETWORK_TIMEOUT`. Markup is tested after them, so a proxy's page that mentions a timeout
  // keeps that code, and its text is still not shown.
  if (text.includes('timeout')) return ['NETWORK_TIMEOUT', unavailable];
  if (text.includes('connection')) return ['CONNECTION_ERROR', unavailable];
  if (text.includes('not found')) return ['NOT_FOUND', '请求的资源不存在'];
  // A proxy's own page is markup, nothing to show to a student.
  if (text.trimStart().startsWith('<')) return ['NETWORK_ERROR', unavailable];
  return ['NETWORK_ERROR', cutText(body, 200, '...')];
}
