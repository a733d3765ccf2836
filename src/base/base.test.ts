/*
 * Pins down the edge cases of the small helpers for text, search, time, errors and waiting. The
 * tests share no data of their own. The last one swaps in fake timers and has to put the real ones
 * back at its end.
 */
import { expect, test, vi } from 'vitest';
import { atMost } from './at_most';
import { localIso, startOfDay } from './clock';
import { firstTap } from './first_tap';
import { reasonOf } from './log';
import { cutSigns, cutText, cutTextStart, isSameName, visibleText } from './text';
import { splitAtMatches } from './text_matches';

test('a cut never halves a character', () => {
  // The emoji takes units 2 and 3. A length of 3 would keep only its first half, so the cut moves
  // back to 2; a length of 4 keeps it whole.
  expect(cutText('ab👨c', 3)).toBe('ab');
  expect(cutText('ab👨c', 4)).toBe('ab👨');
  expect(cutText('ab', 9)).toBe('ab');
  expect(cutText('ab', -1)).toBe('');
  expect(cutTextStart('👨ab', 1)).toBe('ab');
  expect(cutTextStart('👨ab', 2)).toBe('ab');
  expect(cutSigns('🐱喵', 1)).toBe('🐱');
  expect(cutSigns('a小明🎓👨‍🎓🎓', 5, '...')).toBe('a小明🎓👨‍🎓...');
  expect(cutSigns('a小明🎓👨‍🎓🎓', 6, '...')).toBe('a小明🎓👨‍🎓🎓');
});

// Brackets mark the matches. `a+b` wins over `A`, which fits at the same place but stands later in
// the list. `h2o` also finds the small digit because a letter comes before it; `103` has none and
// leaves `10³` alone.
test.each<[string, string[], string]>([
  ['导数的 Limit 与limit', ['limit', ''], '导数的 [Limit] 与[limit]'],
  ['(a+b)^2', ['a+b', 'A'], '([a+b])^2'],
  ['Ｎａ2与na２', ['ＮA2'], '[Ｎａ2]与[na２]'],
  ['H₂O与H2O，10³与103', ['h2o', '103'], '[H₂O]与[H2O]，10³与[103]'],
  ['abc', ['', 'x'], 'abc'],
  ['', ['x'], ''],
])('the words of a search stand out in %j', (text, words, expected) => {
  const runs = splitAtMatches(text, words);
  expect(runs.map((run) => (run.isMatch ? `[${run.text}]` : run.text)).join('')).toBe(expected);
});

// In the last row the joiner before the cap stays, since a pictograph follows it; the one before 小
// goes.
test.each([
  ['日语\u200B', '日语'],
  ['\uFEFF\u2005高 一\u3000\u202C', '高 一'],
  ['\u200B\u200D', ''],
  ['👩🏻\u200D🎓\u200D小明❤\uFE0F1\uFE0F\u20E3', '👩🏻\u200D🎓小明❤\uFE0F1\uFE0F\u20E3'],
])('nobody sees more of %j than what is its name', (typed, name) => {
  expect(visibleText(typed)).toBe(name);
});

test('names that a student would take for one are one', () => {
  expect(isSameName('English\u200B', 'ｅｎｇＬＩＳＨ ')).toBe(true);
  expect(isSameName('高一', '高二')).toBe(false);
});

test('local times are written without a zone and days are stepped by the calendar', () => {
  // Months count from 0, so this is 31 January, and one day on must roll over into February.
  const date = new Date(2027, 0, 31, 8, 5, 9, 120);
  expect(localIso(date)).toBe('2027-01-31T08:05:09.120');
  expect(new Date(localIso(date)).getTime()).toBe(date.getTime());
  expect(localIso(startOfDay(date, 1))).toBe('2027-02-01T00:00:00.000');
});

// A full storage is recognised by its English words before the message is searched for Chinese
// ones.
test.each([
  [new DOMException('No space available for this operation', 'QuotaExceededError'), '手机存储空间不足'],
  [new Error('database or disk is full'), '手机存储空间不足'],
  [new Error('磁盘读取失败'), '磁盘读取失败'],
  ['坏了', '坏了'],
  [new Error('disk I/O error'), '应用遇到意外问题'],
])('the reason of %s', (error, reason) => {
  expect(reasonOf(error)).toBe(reason);
});

test('of several taps only the first counts, until all that it began has ended, in whatever way', async () => {
  const tap = firstTap();
  // Set by the time `tap` returns, because `firstTap` calls the work before it first waits.
  let end!: (error: Error) => void;
  const first = tap(() => new Promise((_, reject) => (end = reject)));
  expect(await tap(async () => 'second')).toBeUndefined();
  end(new Error('坏了'));
  await expect(first).rejects.toThrow('坏了');
  expect(await tap(async () => 'third')).toBe('third');
});

test('work is waited for, but not for ever', async () => {
  vi.useFakeTimers();
  expect(await atMost(1000, Promise.resolve('done'), 'late')).toBe('done');
  const waiting = atMost(1000, new Promise(() => {}), 'late');
  // Sleep is no silence: on waking, each timer that is due runs once, however long the phone has slept.
  vi.advanceTimersToNextTimer();
  // `waiting` stands first in the race, so the string wins only while it is still pending.
  expect(await Promise.race([waiting, 'still waiting'])).toBe('still waiting');
  // One of the twelve steps of `Patience` has passed; the other eleven fit into this second.
  await vi.advanceTimersByTimeAsync(1000);
  expect(await waiting).toBe('late');
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});
