import { expect, test } from 'vitest';
import { type Dial, dialAt, turnDial } from './dial';

/** The finger touches the dial at this minute, which may be a fraction. */
const touch = (dial: Dial, minute: number) => {
  const angle = (minute / 60) * 2 * Math.PI;
  return turnDial(dial, 100 * Math.sin(angle), -100 * Math.cos(angle));
};
/** In small steps, as a slow finger moves. */
const drag = (dial: Dial, from: number, to: number) => {
  let turned = dial;
  const step = Math.sign(to - from) / 2;
  for (let minute = from; minute !== to; ) {
    minute += step;
    turned = touch(turned, minute);
  }
  return turned;
};

test.each([
  ['twice round with the clock', 25, 25, 145, 145],
  ['back over twelve from the second hour', 65, 5, -15, 45],
  ['back over twelve from the first hour, which ends there', 5, 5, -10, 0],
  ['back by a third of a turn', 25, 25, 5, 5],
])('the hand turned %s', (_way, set, from, to, expected) => {
  expect(drag(dialAt(set), from, to).minutes).toBe(expected);
});

test('no drag leads below zero, and none that ends on a minute loses it', () => {
  // Once this gave minus two minutes.
  let dial = touch(touch(dialAt(25), 15), 58);
  dial = touch(drag(dial, 58, -2), 58);
  expect(dial.minutes).toBeGreaterThanOrEqual(0);

  let seed = 1;
  const random = (limit: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % limit;
  };
  for (let round = 0; round < 500; round++) {
    dial = dialAt(random(180));
    for (let step = 0; step < 10; step++) {
      const minute = random(60);
      const next = touch(dial, minute);
      expect(next.minutes).toBeGreaterThanOrEqual(0);
      if (next !== dial) expect(next.minutes % 60).toBe(minute);
      dial = next;
    }
  }
});
