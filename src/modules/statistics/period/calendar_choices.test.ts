/*
 * Checks both ends of the week and month lists under a set clock, on days where calendar
 * arithmetic slips easily: a late Sunday, a Monday, New Year and the 31st.
 */
import { expect, test } from 'vitest';
import { dayKey } from '@/base/clock';
import { testWorld } from '@/testing/test_world';
import { type CalendarChoice, holds, monthsUntilNow, weeksUntilNow } from './calendar_choices';

const days = ({ first, last }: CalendarChoice) => `${dayKey(first)} ${dayKey(last)}`;

test.each([
  ['Sunday', new Date(2027, 2, 7, 23, 59), '2027-03-01 2027-03-07'],
  ['Monday', new Date(2027, 2, 8), '2027-03-08 2027-03-14'],
  ['1 January', new Date(2027, 0, 1, 8), '2026-12-28 2027-01-03'],
])('on %s the weeks lead from the present one back to the first of 2023', async (_, now, present) => {
  await testWorld({ now });
  const weeks = weeksUntilNow();
  expect(days(weeks[0]!)).toBe(present);
  // On Sunday at 23:59 the week must still hold the present moment, although its last day is
  // stored as a midnight.
  expect(holds(weeks[0]!, now)).toBe(true);
  expect(holds(weeks[1]!, now)).toBe(false);
  expect(weeks.slice(-6).map(({ text }) => text)).toEqual([
    '1/30 ~ 2/5',
    '1/23 ~ 1/29',
    '1/16 ~ 1/22',
    '1/9 ~ 1/15',
    '1/2 ~ 1/8',
    '12/26 ~ 1/1',
  ]);
});

test('the months lead from the present one back to January 2023, each to its last day', async () => {
  await testWorld({ now: new Date(2024, 2, 31, 23) });
  const months = monthsUntilNow();
  // Twelve months of 2023 and three of 2024.
  expect(months).toHaveLength(15);
  expect(months.slice(0, 2).map(days)).toEqual(['2024-03-01 2024-03-31', '2024-02-01 2024-02-29']);
  expect(months.at(-1)!.text).toBe('2023/1');
});
