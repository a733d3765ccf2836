/** Of a busy machine's times the shorter ones tell more: what it adds, it adds most to what takes longest. */
export const lowerQuartile = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 2]!;

/**
 * Takes turns, so that a busy machine slows all alike, and gives the time of each in milliseconds. An action may give a
 * function that ends what it has left running, which isn't measured.
 */
async function measure(actions: (() => Promise<unknown>)[], rounds: number): Promise<number[]> {
  const times: number[][] = actions.map(() => []);
  for (let round = 0; round < rounds; round++) {
    for (const [index, action] of actions.entries()) {
      const start = performance.now();
      const end = await action();
      times[index]!.push(performance.now() - start);
      if (typeof end === 'function') await end();
    }
  }
  return times.map(lowerQuartile);
}

/** Prints how many times longer `ours` takes than the fastest of the yardsticks. */
export async function compare(
  name: string,
  limit: number,
  rounds: number,
  ours: () => Promise<unknown>,
  yardsticks: (() => Promise<unknown>)[],
): Promise<void> {
  const [own, ...others] = await measure([ours, ...yardsticks], rounds);
  const best = Math.min(...others);
  report(name, limit, own!, best);
}

/** Prints how many times longer `own` took than `other`, both in milliseconds. */
export function report(name: string, limit: number, own: number, other: number, otherName = 'yardstick'): void {
  const ratio = own / other;
  const [ownTime, otherTime] = [own, other].map((time) => time.toFixed(time < 100 ? 2 : 0));
  console.log(
    `${ratio <= limit ? '✓' : '✗'} ${name}: ${ratio.toFixed(2)} (at most ${limit}); ` +
      `${ownTime} ms, ${otherName} ${otherTime} ms`,
  );
}
