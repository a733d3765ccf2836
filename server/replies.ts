import type { FastifyError, FastifyReply, FastifyRequest } from 'fastify';
import { log } from '@/base/log';

export const success = (data?: unknown) => ({ success: true, data });

/** The application reads the text from "message" or from "error", depending on the call. */
export const failure = (text: string, details: object = {}) => ({
  success: false,
  message: text,
  error: text,
  ...details,
});

/**
 * An expected refusal, thrown from anywhere in a handler. It answers with status 200 and no code where nothing else is
 * said: every other failing status opens a page or a snackbar before the caller can show the text.
 */
export class Refusal extends Error {
  constructor(
    text: string,
    readonly status = 200,
    readonly details: object = {},
  ) {
    super(text);
  }
}

/** Whoever asks too much reads when to try again. */
export class TooMuch extends Refusal {
  constructor(
    text: string,
    readonly seconds: number,
  ) {
    super(`${text}，请${waitText(seconds)}后重试`, 429, { retryAfter: seconds });
  }
}

/** Such as "5分钟". */
export function waitText(seconds: number): string {
  if (seconds < 120) return `${seconds}秒`;
  return seconds < 7200 ? `${Math.ceil(seconds / 60)}分钟` : `${Math.ceil(seconds / 3600)}小时`;
}

export function replyToError(error: FastifyError | Refusal, _request: FastifyRequest, reply: FastifyReply) {
  if (error instanceof TooMuch) reply.header('retry-after', error.seconds);
  if (error instanceof Refusal) return reply.code(error.status).send(failure(error.message, error.details));
  if (error.validation) return reply.code(200).send(failure('请求参数错误'));
  const status = error.statusCode ?? 500;
  if (status >= 500) {
    log('❌ 后端处理请求失败: ', error);
    return reply.code(500).send(failure('服务暂时不可用，请稍后重试', { code: 'SERVER_ERROR' }));
  }
  const text = status === 413 ? '发送的内容过大' : '请求格式错误';
  return reply.code(status).send(failure(text, { code: 'INVALID_INPUT' }));
}
