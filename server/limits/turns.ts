import { setImmediate as nextRound } from 'node:timers/promises';
import type { FastifyInstance } from 'fastify';
import type { Tokens } from '../tokens';

/** When the newest turn of a sign-in is over. */
const ends = new Map<string, Promise<void>>();

/**
 * Gives each sign-in one turn in a round of the event loop. Whoever sends hundreds of requests or messages at once waits
 * for them, and everybody else's go between.
 */
export async function turnOf(signIn: string): Promise<void> {
  const earlier = ends.get(signIn);
  const end = Promise.resolve(earlier).then(() => nextRound());
  ends.set(signIn, end);
  void end.then(() => ends.get(signIn) === end && ends.delete(signIn));
  await earlier;
}

export function takeTurns(app: FastifyInstance, tokens: Tokens): void {
  app.addHook('preHandler', async ({ headers }) => {
    const sender = tokens.senderOf(headers.authorization);
    if (sender) await turnOf(sender);
  });
}
