/*
 * Opens the page above '/' and '/notes' and checks which pages are still open after each way out.
 */
import { beforeEach, expect, test } from 'vitest';
import { page as browser } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { newNote } from '@/testing/records';
import { testScreen } from '@/testing/test_screen';
import { page } from './note_saved_success_page';

/**
 * Closed entries may still be listed, so only the open ones count.
 */
const names = () => navigator.entries.filter((entry) => entry.isOpen).map((entry) => 'name' in entry && entry.name);

beforeEach(async () => {
  await testScreen({ pages: { '/': '', '/notes': '', '/note': '', '/note-saved-success': page } });
  for (const name of ['/', '/notes'] as const) navigator.toNamed(name);
  navigator.toNamed('/note-saved-success', { arguments: { savedNote: newNote({ id: 7 }) } });
});

test('the note takes the place of the page, also by a tap on a tip', async () => {
  // Only the tip in front can be tapped, and right after the opening that is the first one.
  await browser.getByRole('button', { name: /前往完善/ }).click();
  expect(names()).toEqual(['/', '/notes', '/note']);
  expect(navigator.topPage!.arguments).toEqual({ noteId: 7 });
});

test('the way home leaves everything above it', async () => {
  await browser.getByRole('button', { name: '返回首页' }).click();
  // '/notes' is closed along with the page itself.
  expect(names()).toEqual(['/']);
});
