/*
 * Runs `EmojiService` on in-memory preferences that a second service in the same test reads again,
 * as after a restart.
 */
import { beforeEach, expect, test } from 'vitest';
import { MemoryPreferences } from '@/platform/preferences';
import { EmojiService } from './emoji_service';
import { PreferencesController } from './preferences_controller';

let preferences: MemoryPreferences;
beforeEach(() => {
  preferences = new MemoryPreferences();
});

function start(stored?: string): EmojiService {
  if (stored !== undefined) preferences.setString('emoji_usage_data', stored);
  const service = new EmojiService(new PreferencesController(preferences));
  service.onInit();
  return service;
}

test('the 20 most used emojis come first and outlive a restart', () => {
  const service = start();
  const many = Array.from({ length: 20 }, (_, index) => String.fromCodePoint(0x1f600 + index));
  // 👍 has 3 picks, the 20 generated ones 2 each and 🎯 1, so 👍 and 19 of the 20 fill the list.
  for (const emoji of [...many, ...many, '🎯', '👍', '👍', '👍']) service.recordEmojiUsed(emoji);
  const frequent = start().getFrequentEmojis();
  expect(frequent).toHaveLength(20);
  expect(frequent[0]).toBe('👍');
  expect(frequent).not.toContain('🎯');
});

test.each([
  ['{"😀": "3", "👍": 2, "😂": 1.5}', ['👍']],
  ['["👍"]', []],
  ['not JSON', []],
  ['', []],
])('of %s only whole counts are read, and the next pick is stored', (stored, expected) => {
  const service = start(stored);
  expect(service.getFrequentEmojis()).toEqual(expected);
  // This write replaces the whole stored value, so dropped entries and unreadable text are gone
  // before the last service starts.
  service.recordEmojiUsed('🎯');
  expect(start().getFrequentEmojis()).toEqual([...expected, '🎯']);
});
