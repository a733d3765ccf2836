import { expect, test } from 'vitest';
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
  expect([texts('')[0], texts('')[19]]).toEqual(['刚刚 · 还没有解答', '19分钟前 · 还没有解答']);
  expect(texts('note/1/')).toEqual(['25分钟前 · 还没有解答']);
});
