import type { IncomingHttpHeaders } from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { connectionFrame, endFrame, endOfConnection, sendEvents, textFrame } from './event_stream';

interface Answer {
  /** Only for a request whose body contains this text. */
  when?: string;
  /** How many requests get this answer: one, unless told otherwise. */
  times?: number;
  status?: number;
  /** Milliseconds before the answer begins. */
  delay?: number;
  /** Never answers; the connection stays open until the client gives up. */
  silent?: boolean;
}

export interface JsonAnswer extends Answer {
  body?: unknown;
}

export interface StreamAnswer extends Answer {
  /** The model's answer; the entries of a list arrive in frames of their own. */
  text?: string | string[];
  /** The whole event stream as it stands, in place of `text`. */
  events?: string;
  /** Cuts the stream into pieces of this many bytes. */
  chunkBytes?: number;
  /** Milliseconds between two pieces. */
  pause?: number;
  /** Breaks the connection after this many bytes. */
  breakAfter?: number;
  /** Leaves the connection open after the end mark. */
  leaveOpen?: boolean;
}

export interface ReceivedRequest {
  method: string;
  /** Path with its query. */
  url: string;
  headers: IncomingHttpHeaders;
  // biome-ignore lint/suspicious/noExplicitAny: tests read what their own client has sent
  body: any;
  /** "cancelled": the client closed the connection before the answer was complete. */
  outcome: 'open' | 'answered' | 'broken' | 'cancelled';
}

interface Prepared extends Answer {
  path: string;
  send(reply: FastifyReply, record: ReceivedRequest): unknown;
}

/** Lets tests prescribe answers, which come before every check of the real ones, and read what was received. */
export class Controls {
  readonly requests: ReceivedRequest[] = [];
  #prepared: Prepared[] = [];

  /** Answers the next model request. */
  answerStream(answer: StreamAnswer): void {
    const isError = answer.status !== undefined && answer.status >= 300;
    this.#prepared.push({
      ...answer,
      path: '/api/llm/stream/',
      send: (reply, record) =>
        isError ? reply.send({ success: false }) : sendEvents(reply, pieces(answer, reply, record)),
    });
  }

  /** Answers the next request whose path begins like this. */
  answerJson(path: string, answer: JsonAnswer): void {
    const { body = { success: (answer.status ?? 200) < 300 } } = answer;
    this.#prepared.push({ ...answer, path, send: (reply) => reply.send(body) });
  }

  /** Forgets prepared answers and received requests. */
  reset(): void {
    this.#prepared = [];
    this.requests.length = 0;
  }

  install(app: FastifyInstance): void {
    const received = new WeakMap<FastifyRequest, ReceivedRequest>();
    app.addHook('onRequest', async (request, reply) => {
      if (!request.url.startsWith('/api/')) return;
      const { method, url, headers } = request;
      const record: ReceivedRequest = { method, url, headers, body: undefined, outcome: 'open' };
      received.set(request, record);
      this.requests.push(record);
      reply.raw.once('close', () => {
        if (record.outcome === 'open') record.outcome = reply.raw.writableFinished ? 'answered' : 'cancelled';
      });
    });
    app.addHook('preValidation', async (request, reply) => {
      const record = received.get(request);
      if (!record) return;
      record.body = request.body;
      const answer = this.#take(record);
      if (!answer) return;
      if (answer.delay) await sleep(answer.delay);
      if (answer.silent) reply.hijack();
      else await answer.send(reply.code(answer.status ?? 200), record);
      return reply;
    });
  }

  #take({ url, body }: ReceivedRequest): Prepared | undefined {
    const contains = (text: string) => JSON.stringify(body ?? null).includes(JSON.stringify(text).slice(1, -1));
    const answer = this.#prepared.find(
      ({ path, when }) => url.startsWith(path) && (when === undefined || contains(when)),
    );
    if (answer) {
      answer.times = (answer.times ?? 1) - 1;
      if (answer.times <= 0) this.#prepared = this.#prepared.filter((other) => other !== answer);
    }
    return answer;
  }
}

async function* pieces(answer: StreamAnswer, reply: FastifyReply, record: ReceivedRequest): AsyncGenerator<Buffer> {
  const gone = endOfConnection(reply);
  const bytes = Buffer.from(answer.events ?? eventsOf(answer.text ?? '')).subarray(0, answer.breakAfter);
  const size = answer.chunkBytes ?? bytes.length;
  for (let start = 0; start < bytes.length; start += size) {
    if (start > 0) await sleep(answer.pause ?? 0, undefined, { signal: gone });
    yield bytes.subarray(start, start + size);
  }
  if (answer.breakAfter !== undefined) {
    // The bytes written so far leave before the connection breaks.
    await sleep(20);
    record.outcome = 'broken';
    reply.raw.destroy();
  } else if (answer.leaveOpen) {
    await new Promise((resolve) => gone.addEventListener('abort', resolve));
  }
}

function eventsOf(text: string | string[]): string {
  const frames = [text].flat().map((entry) => textFrame(entry));
  return [connectionFrame, ...frames, textFrame('', 'stop'), endFrame].join('');
}
