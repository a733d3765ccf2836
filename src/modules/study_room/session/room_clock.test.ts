/*
 * Drives one room clock through a guess, two reports, a changed phone clock and a sleep, under
 * fake timers. Each step builds on the time that the one before has left, so their order matters.
 */
import { expect, test, vi } from 'vitest';
import { StudyPhase, StudySchedule } from '@/models/study_schedule';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { testWorld } from '@/testing/test_world';
import { RoomClock } from './room_clock';

const { focus, shortBreak } = StudyPhase;
const schedule = new StudySchedule(25, 5, 2);
const minute = 60_000;

test('without a network the room goes on to its end, and each report sets it right', async () => {
  const world = await testWorld();
  vi.useFakeTimers({ now: new Date(2027, 0, 1, 8) });
  const clock = new RoomClock();
  const shown = () => [clock.phase, clock.cycle, clock.remainingSeconds];
  const report = (phase: StudyPhase, cycleIndex: number, remaining: number) =>
    clock.report(schedule, { phase, cycleIndex, remaining });
  clock.start(schedule, new Date());
  vi.advanceTimersByTime(26 * minute);
  // 26 minutes are 25 of focus and one of the 5-minute break, which leaves 240 seconds.
  expect(shown()).toEqual([shortBreak, 1, 240]);
  // The phone's guess was 3 minutes late.
  report(shortBreak, 1, 60);
  vi.advanceTimersByTime(61_000);
  expect(shown()).toEqual([focus, 2, 1499]);
  // One that was on its way for 2 seconds.
  report(focus, 2, 1501);
  // 1501 would put the beginning 2 seconds later; between two reports the earlier beginning stays.
  expect(shown()).toEqual([focus, 2, 1499]);
  expect(clock.timeLeft).toBe(1_499_000);
  // The phone's clock is set.
  vi.setSystemTime(new Date(2027, 0, 1, 3));
  vi.advanceTimersByTime(1000);
  expect(shown()).toEqual([focus, 2, 1498]);
  // 1498 seconds after 03:00:01: the end follows the phone's new time, while the time left doesn't
  // jump.
  expect(clock.end).toEqual(new Date(2027, 0, 1, 3, 24, 59));

  // The phone sleeps over the end.
  world.find(MemoryLifecycle).setInForeground(false);
  vi.setSystemTime(new Date(2027, 0, 1, 20));
  vi.advanceTimersByTime(1000);
  // Past the end the schedule has no moment to give, so the tick falls back to the last cycle's
  // focus with 0.
  expect(shown()).toEqual([focus, 2, 0]);
  expect(clock.isOver).toBe(true);
  expect(clock.end).toEqual(new Date(2027, 0, 1, 3, 24, 59));
});
