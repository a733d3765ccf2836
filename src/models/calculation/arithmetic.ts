import { Decimal } from 'decimal.js';

/**
 * Numbers with far more digits than anybody types or reads. So what rounding leaves behind is much smaller than whatever
 * is meant, and can be told from it.
 */
export const Real = Decimal.clone({ precision: 45 });
export type Real = Decimal;

const noise = new Real('1e-35');
const largest = new Real(Number.MAX_VALUE);
const largestFactorial = 170;

export const pi = Real.acos(-1);
export const e = Real.exp(1);
const degree = pi.div(180);

/** How far rounding may have moved a number of this size. */
const blurOf = (...numbers: readonly Real[]) => Real.max(...numbers.map((number) => number.abs())).times(noise);

const withoutBlur = (number: Real, blur: Real) => (number.abs().lte(blur) ? new Real(0) : number);

/** The whole number that is meant, where only rounding stands between. */
export function asWhole(number: Real): Real {
  const nearest = number.round();
  return number.minus(nearest).abs().lte(blurOf(number)) ? nearest : number;
}

/** Passes on what can be reckoned with; anything else ends the whole expression. */
export function known(number: Real): Real {
  if (!number.isFinite() || number.abs().gt(largest)) throw new Error('数学错误');
  return number;
}

export const add = (a: Real, b: Real) => withoutBlur(a.plus(b), blurOf(a, b));

export const power = (base: Real, exponent: Real) => base.pow(asWhole(exponent));

/** Has the sign of `a`. */
export function remainder(a: Real, b: Real): Real {
  const blur = blurOf(a);
  // Of a number with so many digits the last ones, and with them the remainder, are unknown.
  if (blur.times(1000).gt(b.abs())) return new Real(Number.NaN);
  const rest = a.mod(b);
  return rest.abs().plus(blur).gte(b.abs()) ? new Real(0) : withoutBlur(rest, blur);
}

export function factorial(number: Real): Real {
  const last = asWhole(number);
  if (!last.isInteger() || last.isNegative() || last.gt(largestFactorial)) return new Real(Number.NaN);
  let product = new Real(1);
  for (let factor = 2; last.gte(factor); factor++) product = product.times(factor);
  return product;
}

type Turning = 'sin' | 'cos';

function turn(name: Turning, angle: Real): Real {
  const blur = blurOf(angle);
  if (blur.gt(1e-10)) return new Real(Number.NaN);
  return withoutBlur(angle[name](), blur);
}

const inRadians: Readonly<Record<string, (angle: Real) => Real>> = {
  sin: (angle) => turn('sin', angle),
  cos: (angle) => turn('cos', angle),
  tan: (angle) => turn('sin', angle).div(turn('cos', angle)),
};
const toRadians: Readonly<Record<string, (ratio: Real) => Real>> = {
  asin: (ratio) => asWhole(ratio).asin(),
  acos: (ratio) => asWhole(ratio).acos(),
  atan: (ratio) => ratio.atan(),
};
const withoutAngles: Readonly<Record<string, (number: Real) => Real>> = {
  // Of one they are nothing, not merely little.
  ln: (number) => asWhole(number).ln(),
  log10: (number) => asWhole(number).log(10),
  log2: (number) => asWhole(number).log(2),
  sqrt: (number) => number.sqrt(),
  cbrt: (number) => number.cbrt(),
  abs: (number) => number.abs(),
  floor: (number) => asWhole(number).floor(),
  ceil: (number) => asWhole(number).ceil(),
  // Halves away from zero.
  round: (number) => asWhole(number.times(2)).div(2).round(),
};

export const functionNames = [inRadians, toRadians, withoutAngles].flatMap((functions) => Object.keys(functions));

export function callFunction(name: string, argument: Real, isDegreeMode: boolean): Real {
  const unit = isDegreeMode ? degree : 1;
  if (inRadians[name]) return inRadians[name](argument.times(unit));
  if (toRadians[name]) return toRadians[name](argument).div(unit);
  return withoutAngles[name]!(argument);
}
