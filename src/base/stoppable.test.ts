/*
 * Checks the ways in which a stream of `stoppable` can end: by the outer signal, by a consumer
 * that leaves, and by the source's own end or failure. `source` yields two items and then hangs,
 * and records the signals it got and whether its `finally` ran.
 */
import { expect, test, vi } from 'vitest';
import { stoppable } from './stoppable';

/**
 * A generator that awaits this cannot even be ended by `return`, so the loop can only end through
 * `stoppable` itself.
 */
const never = new Promise<never>(() => {});

function source() {
  const cleanedUp = vi.fn();
  const signals: AbortSignal[] = [];
  async function* start(signal: AbortSignal) {
    signals.push(signal);
    try {
      yield 1;
      yield 2;
      await never;
    } finally {
      cleanedUp();
    }
  }
  return { start, cleanedUp, signals };
}

test('the signal ends a stream at once while an item is awaited', async () => {
  const { start, signals } = source();
  const stop = new AbortController();
  const items: number[] = [];
  for await (const item of stoppable(start, stop.signal)) {
    items.push(item);
    // The delay lets the loop ask for a third item first, so the abort meets a pending `next`.
    if (item === 2) setTimeout(() => stop.abort());
  }
  expect(items).toEqual([1, 2]);
  expect(signals[0]?.aborted).toBe(true);
});

test('leaving a stream tells its source and lets it clean up; what is never read never starts', async () => {
  const { start, cleanedUp, signals } = source();
  const stream = stoppable(start);
  expect(signals).toHaveLength(0);
  for await (const _ of stream) break;
  // `stoppable` does not wait for the source's clean-up, which may end after the loop.
  await vi.waitFor(() => expect(cleanedUp).toHaveBeenCalledOnce());
  expect(signals[0]?.aborted).toBe(true);
});

test('a stream that ends or fails by itself closes what it opened', async () => {
  const signals: AbortSignal[] = [];
  const read = async (failure: Error | null) => {
    const stream = stoppable(async function* (signal) {
      signals.push(signal);
      yield 1;
      if (failure) throw failure;
    });
    for await (const _ of stream);
  };
  await read(null);
  await expect(read(new Error('broken'))).rejects.toThrow('broken');
  expect(signals.map((signal) => signal.aborted)).toEqual([true, true]);
});
