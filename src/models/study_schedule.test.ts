/*
 * Follows a plan of three cycles through its phase boundaries: 3 × 25 minutes of focus and 2 × 5
 * of break end at minute 85.
 */
import { expect, test } from 'vitest';
import { StudyPhase, StudySchedule } from './study_schedule';

test('a schedule alternates between focus and breaks and ends with its last focus phase', () => {
  const schedule = new StudySchedule(25, 5, 3);
  const at = (minutes: number) => schedule.momentAt(minutes * 60);
  expect(at(-1)).toEqual({ phase: StudyPhase.focus, cycle: 1, remaining: 1500 });
  expect(at(24.99)).toEqual({ phase: StudyPhase.focus, cycle: 1, remaining: 1 });
  expect(at(25)).toEqual({ phase: StudyPhase.shortBreak, cycle: 1, remaining: 300 });
  expect(at(30)).toEqual({ phase: StudyPhase.focus, cycle: 2, remaining: 1500 });
  expect(at(84)).toEqual({ phase: StudyPhase.focus, cycle: 3, remaining: 60 });
  expect(at(85)).toBeNull();
  // secondsAt undoes momentAt for whole seconds within the plan. Minutes -1 and 24.99 are missing
  // here because momentAt clamps and rounds down.
  for (const minutes of [0, 24, 25, 29, 30, 84]) expect(schedule.secondsAt(at(minutes)!)).toBe(minutes * 60);
  expect(new StudySchedule(45, 10, 1).momentAt(45 * 60)).toBeNull();
});
