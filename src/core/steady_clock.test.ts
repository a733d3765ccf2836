/*
 * Runs SteadyClock on fake timers and a simulated lifecycle. Advancing the timers lets time pass,
 * while setting the system time only moves the phone's clock, so the two can be told apart.
 */
import { expect, test, vi } from 'vitest';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { testWorld } from '@/testing/test_world';
import { SteadyClock } from './steady_clock';

const minute = 60_000;

test('only time that has passed counts, also asleep, and not what the clock was set by', async () => {
  const world = await testWorld();
  vi.useFakeTimers({ now: new Date(2027, 0, 1, 8) });
  const steady = world.find(SteadyClock);
  const lifecycle = world.find(MemoryLifecycle);
  const begun = steady.now();
  const passed = () => (steady.now() - begun) / minute;
  vi.advanceTimersByTime(10 * minute);
  // The clock goes from 8:10 to 7:10 and then 7:55, and ten minutes earlier it would have shown
  // 7:45.
  for (const change of [-60, 45]) vi.setSystemTime(Date.now() + change * minute);
  expect(passed()).toBe(10);
  expect(steady.dateOf(begun)).toEqual(new Date(2027, 0, 1, 7, 45));

  // It sleeps for half an hour, in which its uptime stands still.
  lifecycle.setInForeground(false);
  // The leap counts because going dark took a reading first, and the reading on return compares
  // against it.
  vi.setSystemTime(Date.now() + 30 * minute);
  lifecycle.setInForeground(true);
  expect(passed()).toBe(40);
  vi.setSystemTime(Date.now() - 30 * minute);
  vi.advanceTimersByTime(minute);
  expect(passed()).toBe(41);
});
