import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { endOfConnection } from '../event_stream';
import { Refusal, TooMuch } from '../replies';
import type { Tokens } from '../tokens';
import { Turnstile } from './turnstile';

/** Of everything but photos, notes and uploads. */
export const usualBodyLimit = 64 * 1024;
/** Of larger ones at once. Each is in memory several times until the model has it, and a laptop has 4 GB. */
const mostBytes = 160 * 1024 * 1024;
/** Values in one body. Reading a million small things takes longer than reading any photo. */
const mostValues = 200_000;

/** What students may send: how much, and how often. */
export class Intake {
  readonly #room = new Turnstile(() => mostBytes);
  readonly #shares = new WeakMap<FastifyRequest, AbortController>();

  constructor(private readonly _tokens: Tokens) {}

  /**
   * Route options. Larger bodies than usual come from students only, and are read when there is memory for them. Each has
   * its share of that until `giveBack` or the end of the answer.
   */
  upTo(bodyLimit: number) {
    const onRequest = async (request: FastifyRequest, reply: FastifyReply) => {
      const { headers } = request;
      const size = Number(headers['content-length'] ?? bodyLimit);
      if (size <= usualBodyLimit) return;
      const { student_id: student } = this._tokens.signInOf(headers.authorization);
      // One that is too large is refused unread.
      if (size > bodyLimit) return;
      const share = new AbortController();
      this.#shares.set(request, share);
      const end = AbortSignal.any([endOfConnection(reply), share.signal]);
      await this.#room.enter(student, size, end).catch((error) => {
        if (!end.aborted) throw error;
        reply.hijack();
      });
    };
    return { bodyLimit, onRequest };
  }

  /** Only for a request of whose body nothing is in memory any more. */
  giveBack(request: FastifyRequest): void {
    // Without words of ours the signal would keep an error, and with it whatever the caller has in hand.
    this.#shares.get(request)?.abort('given back');
  }

  /** A route's "config". Whoever calls more often in this time, in milliseconds, reads the text and when to try again. */
  callsPerStudent(max: () => number, timeWindow: number, text: string) {
    const rateLimit = {
      // After the answers that tests prepare.
      hook: 'preHandler' as const,
      max,
      timeWindow,
      keyGenerator: ({ headers }: FastifyRequest) => this._tokens.signInOf(headers.authorization).student_id,
      errorResponseBuilder: tooOften(text),
    };
    return { rateLimit };
  }
}

/** What a route answers to whoever calls it too often, as its "errorResponseBuilder". */
export const tooOften =
  (text: string) =>
  (_request: unknown, { ttl }: { ttl: number }) =>
    new TooMuch(text, Math.ceil(ttl / 1000));

export function readJson(app: FastifyInstance): void {
  const read = app.getDefaultJsonParser('error', 'error');
  app.addContentTypeParser('application/json', { parseAs: 'string' }, (request, body, done) => {
    if (hasTooManyValues(body as string)) done(new Refusal('发送的内容过大', 413));
    else read(request, body as string, done);
  });
}

function hasTooManyValues(json: string): boolean {
  let count = 0;
  for (const sign of ',[{') {
    for (let place = json.indexOf(sign); place >= 0; place = json.indexOf(sign, place + 1)) {
      if (++count > mostValues) return true;
    }
  }
  return false;
}
