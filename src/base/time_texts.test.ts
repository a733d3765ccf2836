/*
 * Holds the clock at the start of 2027 and reads formatTimeAgo at the edges of its units.
 */
import { expect, test } from 'vitest';
import { testWorld } from '@/testing/test_world';
import { TimeFormatter } from './time_texts';

test('past moments are told in the largest whole unit', async () => {
  await testWorld({ now: new Date(2027, 0, 1) });
  const day = 86_400;
  const ago = (seconds: number) =>
    TimeFormatter.formatTimeAgo(new Date(new Date(2027, 0, 1).getTime() - seconds * 1000));
  // 364 days give floor(364 / 30) = 12 months, because years begin at 365.
  expect([-3600, 59, 60, 86_399, 29 * day, 59 * day, 364 * day, 730 * day].map(ago)).toEqual([
    ...['刚刚', '刚刚', '1分钟前', '23小时前', '29天前', '1个月前', '12个月前', '2年前'],
  ]);
});
