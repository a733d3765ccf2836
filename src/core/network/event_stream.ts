import { log, reasonOf } from '@/base/log';
import type { ValueMap } from '@/models/map_values';
import { ApiError } from '../errors/api_error';
import { isObject } from './api_response';
import { TransportError } from './http_client';

/** The backend no longer takes this sign-in. */
export const signInRefused: ValueMap = { error: true, isSignInRefused: true, message: '登录已过期，请重新登录' };

/** Says nothing but that the request gets on: a part of it has left the phone, or the backend waits for the model. */
export const lifeSign: ValueMap = { type: 'life' };

/**
 * Reads the events of a model answer as their frames get complete. A failure reported inside the stream, or a broken
 * connection, becomes items too and ends it. The rules are the backend's own, not those of the event-stream standard:
 * two line feeds end a frame, and only its first data line counts.
 */
export async function* readEvents(
  pieces: AsyncIterable<Uint8Array>,
  report: (error: ApiError) => void,
): AsyncGenerator<ValueMap> {
  const decoder = new TextDecoder('utf-8', { fatal: true });
  let rest = '';
  try {
    for await (const piece of pieces) {
      const frames = (rest + decoder.decode(piece, { stream: true })).split('\n\n');
      rest = frames.pop()!;
      for (const frame of frames) {
        const lines = frame.split('\n').map((line) => line.trim());
        // The same words inside the answer's own text end nothing.
        if (lines.includes('data: [DONE]')) return;
        const parsed = parseFrame(lines);
        if (!parsed) {
          yield lifeSign;
          continue;
        }
        const { event, error } = parsed;
        if (!error) {
          yield event;
          continue;
        }
        report(error);
        if (error.category === 'authentication') {
          yield signInRefused;
          return;
        }
        const { retryAfter, isUnasked } = isObject(event.error) ? event.error : event;
        yield event.type === 'error'
          ? { type: 'content', error: true, errorCode: error.code, errorMessage: error.message, retryAfter, isUnasked }
          : { type: 'content', content: '抱歉，服务暂时不可用', error: true };
        yield { type: 'done', reason: 'error' };
        return;
      }
    }
  } catch (error) {
    const text = `SSE流处理异常: ${reasonOf(error)}`;
    log(`❌ ${text}`);
    report(new ApiError('STREAM_ERROR', error instanceof TransportError ? error.message : '流式请求失败'));
    yield { error: true, message: text };
  }
}

function parseFrame(lines: string[]): { event: ValueMap; error: ApiError | null } | null {
  const data = lines
    .filter((line) => line.startsWith('data:') || line.startsWith('data '))
    .map((line) => line.slice(5).trim())
    .find((text) => text !== '');
  if (data === undefined) return null;
  try {
    const event: unknown = JSON.parse(data);
    return isObject(event) ? { event, error: readError(event) } : null;
  } catch (error) {
    log('⚠️ 解析SSE数据失败: ', error);
    return null;
  }
}

function readError(event: ValueMap): ApiError | null {
  if (event.type === 'error') return ApiError.fromStreamError(event);
  return event.success === false ? ApiError.fromApiResponse(event) : null;
}
