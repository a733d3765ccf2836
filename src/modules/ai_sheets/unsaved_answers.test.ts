/*
 * Checks the limit of kept answers for one place through `photoAnswers`: which ones `begin` lets
 * go, and how each way of closing the dialog of `makeRoom` ends.
 */
import { expect, test, vi } from 'vitest';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { testWorld } from '@/testing/test_world';
import { photoAnswers } from './unsaved_answers';

test('the newest answers stay, each in its own place', async () => {
  const world = await testWorld({ now: new Date(2027, 2, 10) });
  const ask = (place: string) => photoAnswers.begin(place, { photos: ['题.jpg'], prompt: '解题', mode: 'solve' });
  ask('note/1/');
  for (let count = 0; count < 25; count++) {
    world.passTime(60_000);
    ask('');
  }
  const texts = (place: string) => photoAnswers.menuItems(place, async () => {}).map(({ text }) => text);
  expect(texts('')).toHaveLength(20);
  // The 25 begin at minutes 1 to 25, so the last 20 are those of minutes 6 to 25, and the oldest
  // is 19 minutes old.
  expect([texts('')[0], texts('')[19]]).toEqual(['刚刚 · 还没有解答', '19分钟前 · 还没有解答']);
  expect(texts('note/1/')).toEqual(['25分钟前 · 还没有解答']);
});

test('the student is told before the oldest answer goes, and can look at it instead', async () => {
  await testWorld();
  const reopen = vi.fn();
  const ask = (decision?: boolean) => {
    const asked = photoAnswers.makeRoom('', reopen);
    // `makeRoom` runs up to its dialog before it returns the promise, so the dialog can be closed
    // here already.
    (navigator.entries.at(-1) as OverlayHandle<boolean> | undefined)?.close(decision);
    return asked;
  };
  for (let count = 0; count < 20; count++) {
    expect(await ask()).toBe(true);
    photoAnswers.begin('', { prompt: `第${count}题` });
  }
  // Closing without a decision counts as no, but opens nothing.
  expect([await ask(), await ask(true)]).toEqual([false, true]);
  expect(reopen).not.toHaveBeenCalled();
  expect(await ask(false)).toBe(false);
  expect(reopen.mock.lastCall![0].initial.prompt).toBe('第0题');
});
