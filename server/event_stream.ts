import { Readable } from 'node:stream';
import type { FastifyReply } from 'fastify';

// The application finds a frame by its two line feeds and reads one data line of it.
const frame = (data: string) => `data: ${data}\n\n`;

export const connectionFrame = frame('{"type":"connection","status":"established"}');
export const endFrame = frame('[DONE]');

export function textFrame(content: string, finishReason: string | null = null): string {
  return frame(JSON.stringify({ choices: [{ delta: { content }, finish_reason: finishReason }] }));
}

/** Ends an answer as a failure; the application shows the page or the snackbar that belongs to the code. */
export function errorFrame(code: string, message: string): string {
  return frame(JSON.stringify({ type: 'error', error: { code, message } }));
}

/** Aborted as soon as the client is gone or the answer is complete. */
export function endOfConnection(reply: FastifyReply): AbortSignal {
  const controller = new AbortController();
  reply.raw.once('close', () => controller.abort());
  return controller.signal;
}

export function sendEvents(reply: FastifyReply, pieces: AsyncIterable<string | Buffer>): FastifyReply {
  return reply.type('text/event-stream').header('cache-control', 'no-cache').send(Readable.from(pieces));
}
