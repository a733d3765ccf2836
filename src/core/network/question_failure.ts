import { reasonOf } from '@/base/log';
import type { ValueMap } from '@/models/map_values';
import { TransportError } from './http_client';

/**
 * What the backend has against a question itself, as a status or, once its answer has begun, as a code. Whoever asked
 * tells the student: no page opens for it.
 */
const objections: ReadonlyMap<number | null, string> = new Map([
  [400, 'CONTENT_REFUSED'],
  [413, 'CONTENT_TOO_LONG'],
  [429, 'TOO_MANY_REQUESTS'],
]);

export const isObjectionCode = (code: string): boolean => [...objections.values()].includes(code);

export const isObjection = (error: unknown): boolean => error instanceof TransportError && objections.has(error.status);

/** The event that ends an answer which could not even begin. */
export function failureEvent(error: unknown): ValueMap {
  const event = { error: true, message: `请求失败: ${reasonOf(error)}` };
  if (!(error instanceof TransportError)) return event;
  return { ...event, errorCode: objections.get(error.status), retryAfter: error.retryAfter };
}
