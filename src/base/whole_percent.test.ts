/*
 * Compares wholePercent with exact integer arithmetic for every part of every whole up to 400.
 */
import { expect, test } from 'vitest';
import { wholePercent } from './whole_percent';

test('parts of any whole reach the per cent that they are, and none before', () => {
  const wrong: string[] = [];
  for (let whole = 1; whole <= 400; whole++) {
    for (let part = 0; part <= whole; part++) {
      const hundredfold = part * 100;
      // Taking off the remainder first keeps the division exact: 2/3 gives (200 - 2) / 3 = 66.
      const exact = (hundredfold - (hundredfold % whole)) / whole;
      if (wholePercent(part / whole) !== exact) wrong.push(`${part}/${whole}`);
    }
  }
  expect(wrong).toEqual([]);
});
