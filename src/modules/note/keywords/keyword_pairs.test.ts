/*
 * Writes each pair as one line of text, so that order, count and rounded score are compared
 * together.
 */
import { expect, test } from 'vitest';
import { calculateKeywordPairsFromData } from './keyword_pairs';

const pairsOf = (...notes: string[][]) =>
  calculateKeywordPairsFromData(notes).map(
    ({ keyword1, keyword2, coOccurrenceCount, correlation }) =>
      `${keyword1} ${keyword2} ${coOccurrenceCount} ${correlation.toFixed(2)}`,
  );

test('pairs are scored by how often their keywords stand together', () => {
  expect(pairsOf(['函数', '导数'], ['导数', '函数'])).toEqual(['函数 导数 2 1.00']);
  // a and b share one of three notes, hence 0.33. "a_b" forms no pair, yet b counts its note.
  expect(pairsOf(['a', 'b', 'c'], ['a'], ['b', 'a_b'])).toEqual(['a b 1 0.33', 'a c 1 0.50', 'b c 1 0.50']);
  expect(pairsOf(['a', 'a', 'b', 'b'])).toEqual(['a b 1 1.00']);
  expect(pairsOf(['a'], [])).toEqual([]);
});
