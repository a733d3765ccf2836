import { Patience } from '@/base/patience';
import type { ValueMap } from '@/models/map_values';
import { pageStays } from '@/platform/page_end';

export interface HttpRequest {
  method: 'GET' | 'POST' | 'PUT';
  url: string;
  headers: Record<string, string>;
  body?: unknown;
  /** The longest wait without any progress, in milliseconds. */
  timeout: number;
}

export interface HttpResponse {
  status: number;
  /** The decoded JSON value, else the text; null for an empty body. */
  data: unknown;
}

/** A status outside 200 to 299. */
interface RefusedRequest extends HttpResponse {
  retryAfter: string | null;
}

export type TransportFailure = 'timeout' | 'connection' | 'status' | 'format';

/** A request that got no usable answer. Its message is Chinese and may be shown; it never quotes the answer. */
export class TransportError extends Error {
  override readonly name = 'TransportError';

  constructor(
    readonly kind: TransportFailure,
    message: string,
    /** What a server that refused has answered. */
    readonly response: HttpResponse | null = null,
    /** Seconds after which the server wants to be asked again. */
    readonly retryAfter: number | null = null,
  ) {
    super(message);
  }

  /** Who asks too much is told when to try again, in the backend's own words where it has some. */
  static ofStatus({ status, data, retryAfter }: RefusedRequest): TransportError {
    if (status !== 429) return new TransportError('status', `服务器响应异常(${status})`, { status, data });
    const body: ValueMap = Object(data);
    const seconds = Number(retryAfter ?? body.retryAfter) || 60;
    const words = /\p{Script=Han}/u.test(String(body.message)) ? String(body.message) : null;
    const message = words ?? `请求过于频繁，请${seconds}秒后重试`;
    return new TransportError('status', message, { status, data }, seconds);
  }

  get status(): number | null {
    return this.response?.status ?? null;
  }
}

/** Any status outside 200 to 299 is a failure. */
export async function sendRequest(request: HttpRequest): Promise<HttpResponse> {
  const stop = new AbortController();
  const response = await open(request, stop);
  const data = await readBody(response, request, stop);
  return { status: response.status, data };
}

async function open(request: HttpRequest, stop: AbortController): Promise<Response> {
  const { url, method, headers } = request;
  const body = request.body === undefined ? null : JSON.stringify(request.body);
  const response = await inTime(request, stop, () =>
    fetch(url, { method, headers, body, credentials: 'omit', signal: stop.signal }),
  );
  if (response.ok) return response;
  const data = await readBody(response, request, stop);
  throw TransportError.ofStatus({ status: response.status, data, retryAfter: response.headers.get('Retry-After') });
}

async function readBody(response: Response, request: HttpRequest, stop: AbortController): Promise<unknown> {
  const pieces = response.body?.getReader();
  const decoder = new TextDecoder();
  let text = '';
  // Each piece has the whole time for itself: on a slow network a long answer takes longer than that.
  while (pieces) {
    const { done, value } = await inTime(request, stop, () => pieces.read());
    text += decoder.decode(value, { stream: !done });
    if (done) break;
  }
  return decodeBody(text, response.headers.get('Content-Type'), response.status);
}

/** The JSON value, else the text; null for an empty body. */
export function decodeBody(text: string, contentType: string | null, status: number): unknown {
  if (text === '') return null;
  if (!contentType?.includes('json')) return text;
  try {
    return JSON.parse(text);
  } catch {
    // The parser's own message quotes the text, which may hold tokens.
    if (status >= 300) return text;
    throw new TransportError('format', '服务器返回了无法识别的数据', { status, data: null });
  }
}

async function inTime<T>(request: HttpRequest, stop: AbortController, wait: () => Promise<T>): Promise<T> {
  let isLate = false;
  const patience = new Patience(request.timeout, () => {
    isLate = true;
    stop.abort();
  });
  try {
    return await wait();
  } catch (error) {
    if (isLate) throw new TransportError('timeout', '响应超时，请稍后重试');
    await pageStays();
    // This is all that a browser tells of a server that can't be reached or a connection that broke.
    if (error instanceof TypeError) throw new TransportError('connection', '无法连接到服务器，请检查网络设置');
    throw error;
  } finally {
    patience.end();
  }
}
