import { setImmediate as nextRound } from 'node:timers/promises';
import type { FastifyInstance } from 'fastify';
import type { Tokens } from '../tokens';

/** When the newest turn of a sender is over. */
const ends = new Map<string, Promise<void>>();

/** In each round of the event loop only one new connection comes in: most rounds have to be short. */
const roundsPerTurn = 8;

/**
 * Gives each sender one turn in some rounds of the event loop. Whoever sends hundreds of requests or messages at once waits
 * for them, and everybody else's go between.
 */
export async function turnOf(sender: string): Promise<void> {
  const earlier = ends.get(sender);
  const end = Promise.resolve(earlier).then(async () => {
    for (let round = 0; round < roundsPerTurn; round++) await nextRound();
  });
  ends.set(sender, end);
  void end.then(() => ends.get(sender) === end && ends.delete(sender));
  await earlier;
}

export function takeTurns(app: FastifyInstance, tokens: Tokens): void {
  app.addHook('preHandler', async ({ headers, url, ip }) => {
    // Files are read without holding up anybody, and a class that shares an address opens thousands at once.
    if (/^\/(?:api|shares)\//.test(url)) await turnOf(tokens.senderOf(headers.authorization) ?? ip);
  });
}
