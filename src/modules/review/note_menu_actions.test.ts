/*
 * Checks the wording of `formatNextReviewTime` at the edges of its cases, with the clock set to
 * noon on Monday, 27 December 2027.
 */
import { expect, test } from 'vitest';
import { testWorld } from '@/testing/test_world';
import { formatNextReviewTime } from './note_menu_actions';

test.each([
  ['2027-12-27T00:00', '今天 00:00'],
  ['2027-12-28T23:59', '明天 23:59'],
  ['2027-12-29T08:05', '周三 08:05'],
  ['2028-01-02T08:05', '周日 08:05'],
  ['2028-01-03T08:05', '2028-01-03'],
  ['2027-12-26T08:05', '12-26 08:05'],
])('the next review at %s reads "%s" on a Monday', async (time, text) => {
  // Months count from 0 here, so 11 is December.
  await testWorld({ now: new Date(2027, 11, 27, 12) });
  expect(formatNextReviewTime(new Date(time))).toBe(text);
});
