import { onTestFinished, vi } from 'vitest';

/**
 * Until the end of the test all time passes so many times as fast: for the backend, the network and whoever talks to it.
 * A busy machine makes this clock slower, and nobody late.
 */
export function hurry(times: number): void {
  const step = 10;
  const { setInterval, clearInterval } = globalThis;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'] });
  const pulse = setInterval(() => vi.advanceTimersByTime(step * times), step);
  onTestFinished(() => {
    clearInterval(pulse);
    vi.useRealTimers();
  });
}
