import { expect, test } from 'vitest';
import { localIso, startOfDay } from './clock';
import { reasonOf } from './log';
import { cutText, cutTextStart } from './text';
import { splitAtMatches } from './text_matches';

test('a cut never halves a character', () => {
  expect(cutText('ab👨c', 3)).toBe('ab');
  expect(cutText('ab👨c', 4)).toBe('ab👨');
  expect(cutText('ab', 9)).toBe('ab');
  expect(cutText('ab', -1)).toBe('');
  expect(cutTextStart('👨ab', 1)).toBe('ab');
  expect(cutTextStart('👨ab', 2)).toBe('ab');
});

test.each<[string, string[], string]>([
  ['导数的 Limit 与limit', ['limit', ''], '导数的 [Limit] 与[limit]'],
  ['(a+b)^2', ['a+b', 'A'], '([a+b])^2'],
  ['abc', ['', 'x'], 'abc'],
  ['', ['x'], ''],
])('the words of a search stand out in %j', (text, words, expected) => {
  const runs = splitAtMatches(text, words);
  expect(runs.map((run) => (run.isMatch ? `[${run.text}]` : run.text)).join('')).toBe(expected);
});

test('local times are written without a zone and days are stepped by the calendar', () => {
  const date = new Date(2027, 0, 31, 8, 5, 9, 120);
  expect(localIso(date)).toBe('2027-01-31T08:05:09.120');
  expect(new Date(localIso(date)).getTime()).toBe(date.getTime());
  expect(localIso(startOfDay(date, 1))).toBe('2027-02-01T00:00:00.000');
});

test.each([
  [new DOMException('No space available for this operation', 'QuotaExceededError'), '手机存储空间不足'],
  [new Error('database or disk is full'), '手机存储空间不足'],
  [new Error('磁盘读取失败'), '磁盘读取失败'],
  ['坏了', '坏了'],
  [new Error('disk I/O error'), '应用遇到意外问题'],
])('the reason of %s', (error, reason) => {
  expect(reasonOf(error)).toBe(reason);
});
