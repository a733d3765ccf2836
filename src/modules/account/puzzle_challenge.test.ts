/*
 * Tests the judging of a released piece and the timer that follows it, with fake timers. The gap
 * lies at a random place, so the piece is put at a distance from gapX.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PuzzleChallenge } from './puzzle_challenge';

const onResult = vi.fn();
let challenge: PuzzleChallenge;

beforeEach(() => {
  vi.useFakeTimers();
  onResult.mockClear();
  challenge = new PuzzleChallenge(onResult);
});
afterEach(() => vi.useRealTimers());

const letGo = (distance: number) => {
  challenge.slide(challenge.gapX + distance);
  challenge.release();
};

test.each([
  [-4.9, 'verified'],
  [4.9, 'verified'],
  [-5.1, 'failed'],
  [5.1, 'failed'],
])('a piece let go %d beside its gap is %s', (distance, state) => {
  letGo(distance);
  expect(challenge.state).toBe(state);
  // A judged piece no longer moves: the slide is ignored, and the value stays near the gap, far
  // from 0.
  challenge.slide(0);
  expect(challenge.sliderValue).not.toBe(0);
  vi.advanceTimersByTime(800);
  expect(onResult.mock.calls).toEqual(state === 'verified' ? [[true]] : []);
  expect(challenge.sliderValue === 0).toBe(state === 'failed');
});

test('neither a new puzzle nor a closed one hears of the old one', () => {
  letGo(50);
  // 500 and 500 milliseconds pass the pause of 800, so the first timer, if still alive, would put
  // the slider back to 0.
  vi.advanceTimersByTime(500);
  challenge.reset();
  challenge.slide(30);
  vi.advanceTimersByTime(500);
  expect(challenge.sliderValue).toBe(30);

  letGo(0);
  challenge.onClose();
  vi.advanceTimersByTime(2000);
  expect(onResult).not.toHaveBeenCalled();
});
