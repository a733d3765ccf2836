/*
 * Checks the calculator against a second reckoning with 50 digits. Expressions builds random
 * terms, each holding both the keys that enter it and the value it ought to have; the test presses
 * those keys on a CalculatorController and compares the two. This is done once in degrees and once
 * in radians. Two more tests look at time: extreme powers and random key presses must be answered
 * quickly.
 */
import { Decimal } from 'decimal.js';
import { beforeEach, expect, it } from 'vitest';
import { randomNumbers } from '@/base/random_numbers';
import { processorTime } from '@/testing/processor_time';
import { testWorld } from '@/testing/test_world';
import { CalculatorController } from './calculator_controller';
import { type CalculatorKey, clearKeys, equalsKey, functionKeys, numberKeys, operatorKeys } from './calculator_keys';

/**
 * The equals key is left out, so that random presses can't calculate before the test does.
 */
const allKeys: readonly CalculatorKey[] = [...functionKeys.flat(2), ...clearKeys, ...numberKeys, ...operatorKeys];
/**
 * Labels are the link between the generated terms and the real keys. A label that Expressions uses
 * must be spelled exactly as in the tables, such as '−' instead of a hyphen, or the lookup gives
 * undefined and the press throws.
 */
const keys = new Map(allKeys.map((key) => [key.label, key]));

beforeEach(() => testWorld());

/**
 * A clone has its own precision and leaves the settings of the shared Decimal as they are.
 */
const Exact = Decimal.clone({ precision: 50 });
const pi = Exact.acos(-1);
/**
 * Near 1, rounding at 50 digits is off by about 1e-50. This bound leaves ten more digits for
 * errors that add up on the way.
 */
const tiny = new Exact('1e-40');

/** Even 50 digits can't hold a third: what is meant to be whole, or nothing, is off by the last of them. */
const meant = (value: Decimal) => (value.minus(value.round()).abs().lt(tiny) ? value.round() : value);

/**
 * From the loosest binding to the tightest; the order matters, as ranks are compared as numbers.
 * Power above signed makes −2² mean −(2²), while a negative base gets parentheses. The right side
 * of mod must be single, so 5% is wrapped there.
 */
enum Rank {
  sum,
  product,
  signed,
  power,
  value,
  single,
}

/** A part of an expression: the keys that enter it, and its value as reckoned with 50 digits. */
interface Term {
  keys: readonly string[];
  /**
   * NaN or an infinity means that the expression has no value, and the calculator is then expected
   * to report an error.
   */
  value: Decimal;
  rank: Rank;
}

/** Builds expressions as students type them, with parentheses only where they are needed. */
class Expressions {
  /** Whether no value on the way was larger or smaller than students ever need. */
  isEveryday = true;

  constructor(
    private readonly _random: () => number,
    private readonly _isDegreeMode: boolean,
  ) {}

  /**
   * Builds a term from smaller ones, at most depth levels deep; one time in ten it stops early
   * with a number. The left side of a sum or product may have the same rank, the right side must
   * bind tighter: 8−3−2 needs no parentheses, 8−(3−2) does.
   */
  make(depth: number): Term {
    if (depth === 0 || this._random() < 0.1) return this.#number();
    const part = (rank: Rank) => this.#within(this.make(depth - 1), rank);
    // The choices are functions, so that only the one drawn builds its parts. Otherwise each would
    // recurse, and values that never appear could clear isEveryday. Function calls are listed
    // twice and come up in 2 of 13 draws.
    return this.#one([
      () => this.#joined(part(Rank.sum), '+', part(Rank.product), Rank.sum, (a, b) => a.plus(b)),
      () => this.#joined(part(Rank.sum), '−', part(Rank.product), Rank.sum, (a, b) => a.minus(b)),
      () => this.#joined(part(Rank.product), '×', part(Rank.signed), Rank.product, (a, b) => a.times(b)),
      () => this.#joined(part(Rank.product), '÷', part(Rank.signed), Rank.product, (a, b) => a.div(b)),
      () => this.#sideBySide(part(Rank.product), part(Rank.power)),
      () => this.#joined(part(Rank.value), 'xʸ', this.#small(), Rank.power, (a, b) => a.pow(b)),
      () => this.#joined(part(Rank.value), 'mod', part(Rank.single), Rank.value, this.#remainder),
      () => this.#changed([], part(Rank.value), ['x²'], Rank.power, (a) => a.pow(2)),
      () => this.#changed(['−'], part(Rank.signed), [], Rank.signed, (a) => a.neg()),
      () => this.#changed([], part(Rank.value), ['%'], Rank.value, (a) => a.div(100)),
      () => this.#changed([], this.#small(), ['!'], Rank.value, (a) => new Exact([1, 1, 2, 6, 24, 120][Number(a)]!)),
      () => this.#called(part(Rank.sum)),
      () => this.#called(part(Rank.sum)),
    ])();
  }

  /**
   * The result takes the sign of a: for −7 mod 3 the quotient −2.33… is cut to −2, which leaves
   * −1. Without meant, a quotient of 2.99…9 that should be 3 would be cut to 2. A b of zero ends
   * in NaN.
   */
  readonly #remainder = (a: Decimal, b: Decimal) => a.minus(b.times(meant(a.div(b)).trunc()));

  /**
   * The unit is one step of the angle in radians: angles are multiplied by it on the way in, and
   * results of the inverse functions divided by it on the way out.
   */
  #called(argument: Term): Term {
    const unit = this._isDegreeMode ? pi.div(180) : new Exact(1);
    // Sine of 180 degrees comes out near 1e-50, and meant makes it 0. For the same reason the
    // tangent of 90 degrees divides by a true zero and so has no value.
    const turned = (ratio: (angle: Decimal) => Decimal) => (a: Decimal) => meant(ratio(a.times(unit)));
    const functions: Record<string, (a: Decimal) => Decimal> = {
      sin: turned((angle) => angle.sin()),
      cos: turned((angle) => angle.cos()),
      tan: turned((angle) => meant(angle.sin()).div(meant(angle.cos()))),
      // An argument that should be 1 but is a trace above it would give NaN, so it is made whole
      // first.
      asin: (a) => meant(a).asin().div(unit),
      acos: (a) => meant(a).acos().div(unit),
      atan: (a) => a.atan().div(unit),
      ln: (a) => a.ln(),
      'log₁₀': (a) => a.log(10),
      'log₂': (a) => a.log(2),
      '√': (a) => a.sqrt(),
      '∛': (a) => a.cbrt(),
      abs: (a) => a.abs(),
      '⌊x⌋': (a) => meant(a).floor(),
      '⌈x⌉': (a) => meant(a).ceil(),
    };
    const [name, how] = this.#one(Object.entries(functions));
    // Only the closing parenthesis is added, as the function's key has to enter the opening one
    // itself.
    return this.#changed([name], argument, [')'], Rank.single, how);
  }

  /**
   * The value is read from the rounded text, not from the random number, so the keys and the value
   * agree. The text is spread into one key for each character: 12.5 becomes four keys.
   */
  #number(): Term {
    const constant = this._random();
    if (constant < 0.05) return { keys: ['π'], value: pi, rank: Rank.single };
    if (constant < 0.1) return { keys: ['e'], value: Exact.exp(1), rank: Rank.single };
    const size = this.#one([10, 100, 1000]);
    const text = (this._random() * size).toFixed(this.#one([0, 0, 1, 2]));
    return { keys: [...text], value: new Exact(text), rank: Rank.single };
  }

  /**
   * A digit from 0 to 5, which keeps powers modest and stays within the six factorials listed in
   * make.
   */
  #small(): Term {
    const digit = String(Math.floor(this._random() * 6));
    return { keys: [digit], value: new Exact(digit), rank: Rank.single };
  }

  #within(term: Term, rank: Rank): Term {
    return term.rank >= rank ? term : this.#changed(['('], term, [')'], Rank.single, (a) => a);
  }

  #sideBySide(first: Term, second: Term): Term {
    // Two numbers side by side would be one.
    const isApart = !/[\d.]/.test(second.keys[0]!) || !/[\d.²]/.test(first.keys.at(-1)!);
    // 2 and 3 become 2(3), which is 6, while 2π stays as it is. A digit after x² is wrapped too.
    const other = isApart ? second : this.#changed(['('], second, [')'], Rank.single, (a) => a);
    const value = this.#reckon((a, b) => a.times(b), first.value, other.value);
    // Ranked as a product, so 6÷2π counts from the left as (6÷2)×π, and a divisor made this way is
    // wrapped: 6÷(2π).
    return { keys: [...first.keys, ...other.keys], value, rank: Rank.product };
  }

  #joined(a: Term, key: string, b: Term, rank: Rank, how: (a: Decimal, b: Decimal) => Decimal): Term {
    // At 50 digits 1÷3×3 is 0.99…9, and meant turns it back into 1.
    return { keys: [...a.keys, key, ...b.keys], value: meant(this.#reckon(how, a.value, b.value)), rank };
  }

  #changed(
    before: readonly string[],
    { keys, value }: Term,
    after: readonly string[],
    rank: Rank,
    how: (a: Decimal) => Decimal,
  ): Term {
    return { keys: [...before, ...keys, ...after], value: this.#reckon(how, value), rank };
  }

  /** Without a value of one part, the whole has none: 1/0 to the power of 0 is not 1. */
  #reckon<Parts extends Decimal[]>(how: (...parts: Parts) => Decimal, ...parts: Parts): Decimal {
    const value = parts.every((part) => part.isFinite()) ? how(...parts) : new Exact(Number.NaN);
    // The exponent of NaN or an infinity is NaN, which isn't greater than 20, so terms without a
    // value are still tested. Once cleared, the flag stays so; each expression therefore gets a
    // new builder.
    if (Math.abs(value.e) > 20) this.isEveryday = false;
    return value;
  }

  #one<T>(choices: readonly T[]): T {
    return choices[Math.floor(this._random() * choices.length)]!;
  }
}

it.each([true, false])('agrees with 50 digits on thousands of expressions (DEG: %s)', (isDegreeMode) => {
  const calculator = new CalculatorController();
  calculator.isDegreeMode = isDegreeMode;
  const random = randomNumbers(isDegreeMode ? 1 : 2);
  const wrong: string[] = [];
  for (let turn = 0; turn < 2500; turn++) {
    const expressions = new Expressions(random, isDegreeMode);
    // Depths 1 to 4 take turns.
    const { keys: labels, value } = expressions.make(1 + (turn % 4));
    if (!expressions.isEveryday) continue;
    // One calculator serves all turns, so what the last one left has to go first.
    keys.get('C')!.press(calculator);
    for (const label of labels) keys.get(label)!.press(calculator);
    equalsKey.press(calculator);
    // The tolerance is relative: 200 may be off by 0.001, and 0 must be met exactly.
    const isRight = value.isFinite()
      ? !calculator.hasError && value.minus(calculator.result).abs().lte(value.abs().times(5e-6))
      : calculator.hasError;
    // Failures are gathered, so that one run shows them all.
    if (!isRight) wrong.push(`${calculator.expression} = ${value.toPrecision(8)}, not ${calculator.result}`);
  }
  expect(wrong).toEqual([]);
});

// Each power is tried alone and inside other operations. Only calculate is timed, and what it
// answers isn't looked at here.
it('answers powers at once, however small', () => {
  const calculator = new CalculatorController();
  for (const power of ['3^-999999999', '0.1^999999999', '1.0000001^-999999999', '9^-9^9', '2^-(10^17)']) {
    for (const expression of [power, `1+${power}`, `sqrt(${power})`, `ln(${power})`, `7mod(${power})`]) {
      calculator.clear();
      calculator.input(expression);
      expect(
        processorTime(() => calculator.calculate()),
        expression,
      ).toBeLessThan(50);
    }
  }
});

it('answers nonsense at once', () => {
  const random = randomNumbers(3);
  const calculator = new CalculatorController();
  let slowest = 0;
  for (let turn = 0; turn < 3000; turn++) {
    keys.get('C')!.press(calculator);
    // The limit is drawn anew before each press, so sequences lean towards short ones: at least 1
    // press, at most 41.
    for (let length = 0; length < 1 + random() * 40; length++)
      allKeys[Math.floor(random() * allKeys.length)]!.press(calculator);
    slowest = Math.max(
      slowest,
      processorTime(() => equalsKey.press(calculator)),
    );
    // Only the word for an error or a finished number will do; NaN, Infinity or an empty result
    // fails.
    expect(calculator.result).toMatch(/^(错误|-?\d+(\.\d+)?(e[+-]\d+)?)$/);
  }
  expect(slowest).toBeLessThan(50);
});
