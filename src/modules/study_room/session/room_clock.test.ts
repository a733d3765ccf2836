import { expect, onTestFinished, test, vi } from 'vitest';
import { StudyPhase, StudySchedule } from '@/models/study_schedule';
import { RoomClock } from './room_clock';

const { focus, shortBreak } = StudyPhase;
const schedule = new StudySchedule(25, 5, 2);
const minute = 60_000;

test('without a network the room goes on to its end, and each report sets it right', () => {
  vi.useFakeTimers({ now: new Date(2027, 0, 1, 8) });
  onTestFinished(() => void vi.useRealTimers());
  const clock = new RoomClock();
  const shown = () => [clock.phase, clock.cycle, clock.remainingSeconds];
  const report = (phase: StudyPhase, cycleIndex: number, remaining: number) =>
    clock.report(schedule, { phase, cycleIndex, remaining });
  clock.start(schedule, new Date());
  vi.advanceTimersByTime(26 * minute);
  expect(shown()).toEqual([shortBreak, 1, 240]);
  // The phone's guess was 3 minutes late.
  report(shortBreak, 1, 60);
  vi.advanceTimersByTime(61_000);
  expect(shown()).toEqual([focus, 2, 1499]);
  // One that was on its way for 2 seconds.
  report(focus, 2, 1501);
  expect(shown()).toEqual([focus, 2, 1499]);
  expect(clock.timeLeft).toBe(1_499_000);

  // The phone sleeps over the end.
  vi.setSystemTime(new Date(2027, 0, 1, 20));
  vi.advanceTimersByTime(1000);
  expect(shown()).toEqual([focus, 2, 0]);
  expect(clock.isOver).toBe(true);
  expect(clock.end).toEqual(new Date(2027, 0, 1, 8, 52));
});
