import { setImmediate as nextRound } from 'node:timers/promises';
import type { FastifyInstance } from 'fastify';
import type { Tokens } from '../tokens';

interface Queue {
  /** When the newest turn is over. */
  end: Promise<void>;
  length: number;
}

const queues = new Map<string, Queue>();

/** In each round of the event loop only one new connection comes in: most rounds have to be short. */
const roundsPerTurn = 8;

/**
 * Gives each sender one turn in some rounds of the event loop. Whoever sends hundreds of requests or messages at once waits
 * for them, and everybody else's go between.
 */
export async function turnOf(sender: string): Promise<void> {
  const queue = queues.get(sender) ?? { end: Promise.resolve(), length: 0 };
  queues.set(sender, queue);
  const earlier = queue.end;
  queue.length++;
  queue.end = earlier.then(async () => {
    for (let round = 0; round < roundsPerTurn; round++) await nextRound();
    if (--queue.length === 0) queues.delete(sender);
  });
  await earlier;
}

/** How much of this sender waits for its turn, and is in memory meanwhile. */
export const waitingOf = (sender: string): number => queues.get(sender)?.length ?? 0;

export function takeTurns(app: FastifyInstance, tokens: Tokens): void {
  app.addHook('preHandler', async ({ headers, url, ip }) => {
    // Files are read without holding up anybody, and a class that shares an address opens thousands at once.
    if (/^\/(?:api|shares)\//.test(url)) await turnOf(tokens.senderOf(headers.authorization) ?? ip);
  });
}
