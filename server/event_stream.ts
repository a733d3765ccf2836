import { Readable } from 'node:stream';
import type { FastifyReply } from 'fastify';
import { atMost } from '@/base/at_most';

// The application finds a frame by its two line feeds and reads one data line of it.
const frame = (data: string) => `data: ${data}\n\n`;

export const connectionFrame = frame('{"type":"connection","status":"established"}');
export const endFrame = frame('[DONE]');

export function textFrame(content: string, finishReason: string | null = null): string {
  return frame(JSON.stringify({ choices: [{ delta: { content }, finish_reason: finishReason }] }));
}

/** Ends an answer as a failure; the application shows the page or the snackbar that belongs to the code. */
export function errorFrame(code: string, message: string, details: object = {}): string {
  return frame(JSON.stringify({ type: 'error', error: { code, message, ...details } }));
}

/** The application gives up after a minute of silence. */
const longestSilence = 15_000;

/** Fills the silence while nothing comes, also before the first frame: a model may have to be loaded, or think. */
export async function* withLifeSigns(frames: AsyncIterable<string>): AsyncGenerator<string> {
  const source = frames[Symbol.asyncIterator]();
  let next = source.next();
  try {
    while (true) {
      const result = await atMost(longestSilence, next, null);
      if (result?.done) return;
      yield result?.value ?? textFrame('');
      if (result) next = source.next();
    }
  } finally {
    // Nobody hears any more how it ends.
    Promise.all([next, source.return?.()]).catch(() => {});
  }
}

/** Aborted as soon as the client is gone or the answer is complete. */
export function endOfConnection(reply: FastifyReply): AbortSignal {
  const controller = new AbortController();
  if (reply.raw.destroyed) controller.abort();
  else reply.raw.once('close', () => controller.abort());
  return controller.signal;
}

export function sendEvents(reply: FastifyReply, pieces: AsyncIterable<string | Buffer>): FastifyReply {
  reply.type('text/event-stream').header('cache-control', 'no-cache');
  // Some proxies would hold the pieces back until there are many.
  return reply.header('x-accel-buffering', 'no').send(Readable.from(pieces));
}
