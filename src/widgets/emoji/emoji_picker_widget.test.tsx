/*
 * Checks the emoji lists as plain data, then the panel in a browser: unfolded, folded, and after a
 * pick. The second test relies on a service without any recorded emoji, so the defaults stand
 * there until the tap at its end.
 */
import { beforeEach, expect, test } from 'vitest';
import { page as screen } from 'vitest/browser';
import { EmojiService } from '@/core/emoji_service';
import { PreferencesController } from '@/core/preferences_controller';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { defaultFrequentEmojis, emojiCategories } from './emoji_categories';
import { EmojiPickerWidget } from './emoji_picker_widget';

let world: TestScreen;
beforeEach(async () => {
  world = await testScreen();
  world.put(EmojiService, new EmojiService(new PreferencesController()));
});

test('each category holds 30 different emojis, each a single character to the reader', () => {
  const graphemes = new Intl.Segmenter('zh', { granularity: 'grapheme' });
  for (const emojis of [defaultFrequentEmojis, ...Object.values(emojiCategories)]) {
    // A Set drops repeats: 30 entries with one of them twice would give 29. The panel also uses
    // each emoji as its React key within a category.
    expect(new Set(emojis).size).toBe(30);
    // A joined emoji has several code points but is one grapheme; if its joiner were lost, it
    // would count as two.
    expect(emojis.filter((emoji) => [...graphemes.segment(emoji)].length !== 1)).toEqual([]);
  }
});

test('a picked emoji is handed over and takes the place of the default favourites', async () => {
  const picked: string[] = [];
  world.show(<EmojiPickerWidget onEmojiSelected={(emoji) => picked.push(emoji)} />);
  const emojisOf = (name: string) =>
    [...screen.getByRole('region', { name }).element().querySelectorAll('button')].map((cell) => cell.textContent);

  expect(emojisOf('常用')).toHaveLength(30);
  await screen.getByRole('button', { name: '收起' }).click();
  expect([emojisOf('常用').length, emojisOf('状态').length]).toEqual([21, 14]);
  await expect.element(screen.getByRole('region', { name: '常用' })).toHaveTextContent('查看全部30个表情 ›');

  await screen.getByRole('button', { name: '查看全部表情' }).click();
  // This one is the last of the 30 in 学习, past the 14 shown when folded, so the panel has to be
  // unfolded first.
  await screen.getByRole('button', { name: '🎯' }).click();
  expect(picked).toEqual(['🎯']);
  expect(emojisOf('常用')).toEqual(['🎯']);
});
