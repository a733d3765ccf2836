/** The dial of a duration. Angles are radians, counted against the clock from three o'clock; twelve o'clock is π/2. */
export interface Dial {
  readonly minutes: number;
  /** The direction of the finger that turns it, from 0 to 2π. */
  readonly hand: number;
  /** How far it has been turned in all: each full turn with the clock takes 2π from it and adds an hour. */
  readonly turned: number;
}

const turn = 2 * Math.PI;
const noon = Math.PI / 2;
/** Angles are never exact, and a minute must not be lost to that. */
const tolerance = 1e-7;
/** So near to the hand a finger takes hold of it: a thumb's breadth. */
const grip = turn / 24;

const modulo = (value: number, divisor: number) => ((value % divisor) + divisor) % divisor;

export function dialAt(minutes: number): Dial {
  const turned = noon - (minutes / 60) * turn;
  return { minutes, hand: modulo(turned, turn), turned };
}

/** The dial after a finger has turned it to this point, counted from the middle to the right and down. */
export function turnDial(dial: Dial, right: number, down: number): Dial {
  const hand = modulo(Math.atan2(right, down) - noon, turn);
  const shortWay = modulo(hand - dial.hand + Math.PI, turn) - Math.PI;
  const turned = dial.turned + shortWay;
  return turnedTo(hand, turned > noon + turn ? turned - turn : turned);
}

/** The dial after a finger has touched it there: on its hand the same, elsewhere the nearest time that stands there. */
export function touchDial(dial: Dial, right: number, down: number): Dial {
  const { hand, turned } = turnDial(dial, right, down);
  if (Math.abs(turned - dial.turned) < grip) return dial;
  return turnedTo(hand, turned > noon + tolerance ? turned - turn : turned);
}

/** There is no time before 0: the hand waits at twelve until the finger has come back there. */
function turnedTo(hand: number, turned: number): Dial {
  const minutes = ((noon - turned + tolerance) / turn) * 60;
  return { minutes: Math.max(0, Math.floor(minutes)), hand, turned };
}
