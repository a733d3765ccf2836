/*
 * Writes one log line for a request, a response or a failure, and `describeBody` decides how much
 * of a body the first two show.
 */
import { describeError, log } from '@/base/log';
import { cutText } from '@/base/text';

/** Bodies of these calls hold phone numbers, codes and tokens. */
const silentPaths = ['/api/user/', '/api/auth/', '/api/shares/'];

export function logRequest(method: string, path: string, body: unknown): void {
  log(`🌐 ${method} ${path}${describeBody(path, body)}`);
}

export function logResponse(path: string, status: number, body: unknown): void {
  log(`🌐 ${status} ${path}${describeBody(path, body)}`);
}

export function logFailure(path: string, error: unknown): void {
  log(`❌ API错误: ${path} ${describeError(error)}`);
}

function describeBody(path: string, body: unknown): string {
  if (typeof body !== 'object' || body === null || silentPaths.some((silent) => path.startsWith(silent))) return '';
  // The replacer sees nested keys too and masks before the cut, so `refreshToken`, or a whole
  // object under `tokens`, becomes '***'.
  const text = JSON.stringify(body, (key, value) => (/token/i.test(key) ? '***' : value));
  return ` ${cutText(text, 1000)}`;
}
