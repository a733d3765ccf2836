import { Real } from './arithmetic';

const decimals = 10;
const longest = 12;
const sureDigits = 6;
const largestWhole = new Real(2).pow(63);

/**
 * The text of the result line. Whole numbers are written in full up to 64 bits; whatever is too long otherwise, or too
 * small for ten decimals, has an exponent.
 */
export function formatResult(number: Real): string {
  if (number.isInteger() && number.gte(largestWhole.neg()) && number.lt(largestWhole)) return number.toFixed(0);
  const rounded = number.toDecimalPlaces(decimals);
  const isSure = rounded.toSignificantDigits(sureDigits).eq(number.toSignificantDigits(sureDigits));
  const text = number.abs().gte(1e21) ? String(number.toNumber()) : rounded.toFixed();
  return isSure && text.length <= longest ? text : number.toExponential(6);
}
