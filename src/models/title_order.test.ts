/*
 * Checks inTitleOrder with titles that are already listed in the expected order.
 */
import { expect, test } from 'vitest';
import { inTitleOrder } from './title_order';

test.each([
  ['pinyin, whatever signs stand before it', ['⭐阿房宫赋', '《春》', '📐函数', '圆', '圆 的面积', '圆周角']],
  ['numbers of chapters', ['2.1 函数', '📐2.2 极限', '2.10 导数', '3 集合', '10、概率', '第2课', '第10课']],
])('titles stand by %s', (_, titles) => {
  const items = titles.map((title) => ({ title }));
  // Starting from the reversed list as well rules out a sort that merely keeps its input.
  for (const given of [items, items.toReversed()]) expect(inTitleOrder(given)).toEqual(items);
});
