/*
 * Checks the observable day and the minute tick behind it, with fake timers and an autorun as the
 * observer. Each test ends by stopping the autorun and counting the timers that are left, since
 * the tick may only run while somebody observes it.
 */
import { autorun } from 'mobx';
import { expect, test, vi } from 'vitest';
import { TimeFormatter } from '@/base/time_texts';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { testWorld } from '@/testing/test_world';
import { observeMinutes, today } from './today';

test('a new day is told at midnight, on return when the phone slept over it, and when the clock is set', async () => {
  const lifecycle = (await testWorld()).find(MemoryLifecycle);
  vi.useFakeTimers({ now: new Date(2027, 2, 1, 22) });
  const seen: string[] = [];
  const stop = autorun(() => seen.push(today.key));
  // From 22:00, 26 hours end exactly at midnight of March 3, so the timer of that very moment must
  // have fired. The key is computed each minute, but observers hear of it only when it changes,
  // hence three entries.
  vi.advanceTimersByTime(26 * 3_600_000);
  expect(seen).toEqual(['2027-03-01', '2027-03-02', '2027-03-03']);

  lifecycle.setInForeground(false);
  vi.setSystemTime(new Date(2027, 2, 5, 9));
  // No timer has run since the clock moved; the return to the foreground alone brings the new day.
  lifecycle.setInForeground(true);
  expect(seen.at(-1)).toBe('2027-03-05');
  vi.advanceTimersByTime(15 * 3_600_000);
  expect(seen.at(-1)).toBe('2027-03-06');
  vi.setSystemTime(new Date(2026, 2, 5, 9));
  // Within one minute the pending timer fires and reads the clock again, which also finds a day
  // that lies earlier.
  vi.advanceTimersByTime(60_000);
  expect(seen.at(-1)).toBe('2026-03-05');
  stop();
  expect(vi.getTimerCount()).toBe(0);
});

test('what tells how long ago something was is drawn again each minute', async () => {
  await testWorld();
  // Starting at 50 seconds past shows that ticks follow the minutes of the clock: they come at
  // 22:01:00 and 22:02:00, not 60 seconds after the start.
  vi.useFakeTimers({ now: new Date(2027, 2, 1, 22, 0, 50) });
  const seen: string[] = [];
  const stop = autorun(() => {
    observeMinutes();
    seen.push(TimeFormatter.formatTimeAgo(new Date(2027, 2, 1, 22)));
  });
  vi.advanceTimersByTime(2 * 60_000);
  expect(seen).toEqual(['刚刚', '1分钟前', '2分钟前']);
  stop();
  expect(vi.getTimerCount()).toBe(0);
});
