/*
 * Checks the dial's arithmetic with a finger simulated at a distance of 100 from its middle. One
 * helper turns a minute into a point for a touch or a turn; another chains turns, passing on the
 * dial that the last one returned, because the hand and the total turn carry over.
 */
import { expect, test } from 'vitest';
import { randomNumbers } from '@/base/random_numbers';
import { type Dial, dialAt, touchDial, turnDial } from './dial';

/** The finger comes to this minute of the dial, which may be a fraction. */
const at = (follow: typeof turnDial, dial: Dial, minute: number) => {
  // Minute 15 gives π/2 and so the point (100, 0), right of the middle; minute 0 gives (0, -100),
  // above it.
  const angle = (minute / 60) * 2 * Math.PI;
  return follow(dial, 100 * Math.sin(angle), -100 * Math.cos(angle));
};
/** In steps of half a minute, as a slow finger moves, or in larger ones. */
const drag = (dial: Dial, from: number, to: number, length = 0.5) => {
  let turned = dial;
  const step = Math.sign(to - from) * length;
  for (let minute = from; minute !== to; ) {
    minute += step;
    turned = at(turnDial, turned, minute);
  }
  return turned;
};

test.each([
  ['twice round with the clock', 25, 25, 145, 145],
  ['back over twelve from the second hour', 65, 5, -15, 45],
  ['back over twelve from the first hour, which ends there', 5, 5, -10, 0],
  ['back by a third of a turn', 25, 25, 5, 5],
  ['quickly with the clock from the first quarter', 5, 5, 105, 105, 25],
  ['quickly with the clock in the second hour', 65, 5, 55, 115, 25],
  ['back over twelve and on, and as far forward again', 5, 5, -55, 0],
])('the hand turned %s', (_way, set, from, to, expected, length?: number) => {
  const turned = drag(dialAt(set), from, to, length);
  expect(turned.minutes).toBe(expected);
  // Going back must undo even the part hidden at 0: from 5 down to -10 shows 0, and 15 minutes
  // forward shows 5 again.
  expect(drag(turned, to, from, length).minutes).toBe(set);
});

test('a touch leads to its place on the dial, in the nearest hour there is', () => {
  for (const [set, minute, expected] of [
    [25, 58, 58],
    [5, 58, 58],
    [65, 58, 58],
    [58, 3, 63],
    [0, 0, 0],
  ] as const) {
    expect(at(touchDial, dialAt(set), minute).minutes).toBe(expected);
  }
  const chance = randomNumbers(1);
  const random = (below: number) => Math.floor(chance() * below);
  for (let round = 0; round < 500; round++) {
    let dial = dialAt(random(180));
    for (let step = 0; step < 10; step++) {
      // Beside the hand.
      const minute = (dial.minutes + 3 + random(55)) % 60;
      // The touch lies 3 to 57 minutes ahead of the hand, outside the grip of 2.5 minutes, so it
      // must move the dial.
      dial = at(touchDial, dial, minute);
      expect(dial.minutes % 60).toBe(minute);
      expect(at(turnDial, dial, random(60)).minutes).toBeGreaterThanOrEqual(0);
    }
  }
});

test('a finger that takes the hand at 0, however roughly, and drags it back stays at 0', () => {
  for (const start of [-2, 0, 2]) {
    const taken = at(touchDial, dialAt(0), start);
    expect(taken.minutes).toBe(0);
    expect(drag(taken, start, -10).minutes).toBe(0);
  }
});
