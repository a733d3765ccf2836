/*
 * Checks the weights, colours and tap handlers of the tag cloud, including equal counts and an
 * empty list.
 */
import { expect, test } from 'vitest';
import { generateTagCloudItems } from './keyword_stats';

test('tags weigh from 0.3 to 1, and a chosen one has its own colour', () => {
  const tapped: string[] = [];
  const cloud = (...counts: number[]) =>
    generateTagCloudItems(
      counts.map((count) => ({ keyword: `k${count}`, count })),
      (keyword) => tapped.push(keyword),
      ['k3'],
    );
  // The counts span 4, so 3 gives 0.3 + 0.7 × 2 / 4 = 0.65. Only "k3" is among the selected
  // keywords.
  const items = cloud(1, 3, 5);
  expect(items.map((item) => [item.weight.toFixed(2), item.color])).toEqual([
    ['0.30', undefined],
    ['0.65', '#673AB7'],
    ['1.00', undefined],
  ]);
  items[2]!.onTap?.();
  expect(tapped).toEqual(['k5']);
  expect(cloud(4, 4).map((item) => item.weight)).toEqual([0.3, 0.3]);
  expect(cloud()).toEqual([]);
});
