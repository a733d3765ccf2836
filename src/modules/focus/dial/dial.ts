/** The dial of a duration. Angles are radians, counted against the clock from three o'clock; twelve o'clock is π/2. */
export interface Dial {
  readonly minutes: number;
  /** The direction of the hand, from 0 to 2π. */
  readonly hand: number;
  /** How far the hand has been turned in all: each full turn with the clock takes 2π from it and adds an hour. */
  readonly turned: number;
}

const turn = 2 * Math.PI;
const noon = Math.PI / 2;

const modulo = (value: number, divisor: number) => ((value % divisor) + divisor) % divisor;

export function dialAt(minutes: number): Dial {
  const turned = noon - (minutes / 60) * turn;
  return { minutes, hand: modulo(turned, turn), turned };
}

/** The dial after a finger has moved to this point, counted from the middle to the right and down. */
export function turnDial(dial: Dial, right: number, down: number): Dial {
  const hand = modulo(Math.atan2(right, down) - noon, turn);
  // In the first quarter of the first hour the hand can't go back over twelve: there is no time before 0.
  if (hand >= noon && dial.hand >= 0.1 && dial.hand <= noon && dial.minutes < 60) return dial;
  const turned = dial.turned + turnBetween(dial.hand, hand);
  // Angles are never exact, and a minute must not be lost to that.
  const minutes = ((noon - turned) / turn) * 60 + 0.000001;
  if (minutes >= 0) return { minutes: Math.floor(minutes), hand, turned };
  // A jump over twelve leads to the place on the dial that was touched.
  const touched = Math.floor(modulo(minutes, 60));
  return { minutes: touched, hand, turned: dialAt(touched).turned };
}

/** Over three o'clock the direction leaps by a full turn, and the hand does not. */
function turnBetween(from: number, to: number): number {
  if (to > turn * 0.75 && from < noon) return to - from - turn;
  if (to < noon && from > turn * 0.75) return to - from + turn;
  return to - from;
}
