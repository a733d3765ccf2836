/*
 * Checks how keywords are paired across notes and how they are weighed for a tag cloud. Pairs are
 * compared as short strings of both keywords, the shared count and the correlation.
 */
import { expect, test } from 'vitest';
import { calculateKeywordPairsFromData } from './keyword_pairs';
import { generateTagCloudItems } from './keyword_stats';

const pairsOf = (...notes: string[][]) =>
  calculateKeywordPairsFromData(notes.map((keywords, id) => ({ id, title: '', keywords }))).map(
    ({ keyword1, keyword2, coOccurrenceCount, correlation }) =>
      `${keyword1} ${keyword2} ${coOccurrenceCount} ${correlation.toFixed(2)}`,
  );

test('pairs are scored by how often their keywords stand together', () => {
  expect(pairsOf(['函数', '导数'], ['导数', '函数'])).toEqual(['函数 导数 2 1.00']);
  // a and b stand in two notes each and share one: 1 / (2 + 2 - 1) = 0.33. c stands in one, so a
  // and c give 1 / (2 + 1 - 1) = 0.50. "a_b" forms no pair with b.
  expect(pairsOf(['a', 'b', 'c'], ['a'], ['b', 'a_b'])).toEqual(['a b 1 0.33', 'a c 1 0.50', 'b c 1 0.50']);
  expect(pairsOf(['a', 'a', 'b', 'b'])).toEqual(['a b 1 1.00']);
  expect(pairsOf(['a'], [])).toEqual([]);
});

test('tags weigh from 0.3 to 1, and a chosen one has its own colour', () => {
  const tapped: string[] = [];
  const cloud = (...counts: number[]) =>
    generateTagCloudItems(
      counts.map((count) => ({ keyword: `k${count}`, count })),
      (keyword) => tapped.push(keyword),
      ['k3'],
    );
  const items = cloud(1, 3, 5);
  expect(items.map((item) => [item.weight.toFixed(2), item.color])).toEqual([
    ['0.30', undefined],
    ['0.65', '#673AB7'],
    ['1.00', undefined],
  ]);
  items[2]!.onTap?.();
  expect(tapped).toEqual(['k5']);
  // With equal counts the range is held at 1, which avoids dividing by zero and gives every tag
  // the lowest weight.
  expect(cloud(4, 4).map((item) => item.weight)).toEqual([0.3, 0.3]);
  expect(cloud()).toEqual([]);
});
