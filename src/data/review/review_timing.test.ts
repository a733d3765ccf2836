/*
 * Checks how time on screen becomes review seconds, with fake timers in place of real waiting.
 * Each test shows a note, moves the time forward and takes the duration, which also drops the
 * note's tracker. A new timing before each test starts without spans.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { ReviewTiming } from './review_timing';

let world: TestWorld;
let timing: ReviewTiming;
beforeEach(async () => {
  world = await testWorld();
  vi.useFakeTimers();
  timing = new ReviewTiming();
});

/** Shows note 1 and nothing in turn, for so many seconds each. */
function show(seconds: readonly number[]): number {
  for (const [index, duration] of seconds.entries()) {
    timing.handleNoteChange(index % 2 === 0 ? 1 : null);
    vi.advanceTimersByTime(duration * 1000);
  }
  return timing.takeDuration(1);
}

// The delay of 8 seconds shortens each span and lengthens the break before it: 12 + 8 = 20 is
// bridged, giving 200 + 20 + 200 = 420, while 31 exceeds the limit of 30. The 2392 seconds left
// open are dropped, and the total of 0 is raised to 120.
test.each([
  ['leafed past', [7], 0],
  ['a short look counts as two minutes', [20], 120],
  ['five minutes, less the delay', [300], 292],
  ['left lying open', [2400], 120],
  ['a short break counts', [208, 20 - 8, 208], 420],
  ['a longer break does not', [208, 31 - 8, 208], 400],
  ['half an hour at most', [508, 60, 508, 60, 508, 60, 508, 60, 508], 1800],
])('%s', (_, seconds, expected) => {
  expect(show(seconds)).toBe(expected);
});

test('a phone that slept while the note came on screen measures nothing', () => {
  timing.handleNoteChange(1);
  world.find(MemoryLifecycle).setInForeground(false);
  // When the activation timer fires, the last interaction is over 60 seconds old, so no span
  // begins.
  vi.setSystemTime(Date.now() + 3_600_000);
  vi.advanceTimersByTime(300_000);
  expect(timing.takeDuration(1)).toBe(0);
});

test('an interaction begins the measuring at once, and a completed review ends it', () => {
  timing.handleNoteChange(1);
  timing.recordUserInteraction();
  vi.advanceTimersByTime(200_000);
  expect(timing.takeDuration(1)).toBe(200);
  vi.advanceTimersByTime(200_000);
  expect(timing.takeDuration(1)).toBe(0);

  timing.handleNoteChange(2);
  // Cancels the pending activation, which would otherwise begin a span after 8 seconds.
  timing.resetAllTimeTrackers();
  vi.advanceTimersByTime(200_000);
  expect(timing.takeDuration(2)).toBe(0);
});
