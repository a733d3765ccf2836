/*
 * Checks the texts for phone number, registration date and account age. The age is counted from
 * the application's clock, so each test first gets a world whose time is fixed at noon.
 */
import { beforeEach, expect, test } from 'vitest';
import { testWorld } from '@/testing/test_world';
import { formatFriendshipDays, formatPhone, formatRegistrationDate } from './profile_texts';

const now = new Date('2027-06-01T12:00:00Z');
beforeEach(async () => {
  await testWorld({ now });
});

// 400 days leave 35 after one year, which is one month; 729 leave 364, hence twelve. The negative
// age is an account created 50 hours ahead of the clock.
test.each([
  [0.9, '今天注册'],
  [29, '29天'],
  [30, '1个月'],
  [45, '1个月15天'],
  [364, '12个月4天'],
  [365, '1年'],
  [400, '1年1个月'],
  [729, '1年12个月'],
  [-50 / 24, '今天注册'],
])('an account %d days old is %s old', (days, text) => {
  expect(formatFriendshipDays(new Date(now.getTime() - days * 86_400_000))).toBe(text);
});

test('phone and date', () => {
  expect(['13800138000', '1380013800', '+8613800138000'].map(formatPhone)).toEqual([
    '138 0013 8000',
    '1380013800',
    '+8613800138000',
  ]);
  expect(formatRegistrationDate(new Date('2024-03-05T22:00:00Z'))).toBe('2024年3月5日');
  expect(formatRegistrationDate(null)).toBe('未知');
});
