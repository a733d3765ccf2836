/*
 * Opens the filter sheet over a plain page, with a real note controller, and checks which keywords
 * it offers and marks. The second test makes the first read fail and expects an error with a retry
 * instead of the text for no keywords.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { NoteProvider } from '@/data/note/note_provider';
import { TagProvider } from '@/data/note/tag_provider';
import { TagController } from '@/data/tag_controller';
import { newNote } from '@/testing/records';
import { testScreen } from '@/testing/test_screen';
import { NoteController } from '../shared/note_controller';
import { showKeywordFilterSheet } from './keyword_filter_sheet';

test('chosen keywords are marked, also one too rare to be offered', async () => {
  const world = await testScreen({ stores: true });
  const store = world.find(NoteProvider);
  const many = Array.from({ length: 110 }, (_, index) => `词${index}`);
  // The 110 common words count 2 each and 罕见 counts 1, so it sorts to the very end, behind the
  // limit of 100. 词105 lies beyond the limit as well, but only 罕见 is kept, because it was chosen
  // before the sheet opened.
  for (const keywords of [many, many, ['罕见']]) await store.saveNote(newNote({ keywords }));
  const tags = world.put(TagController, new TagController(world.find(TagProvider)));
  const library = world.put(NoteController, new NoteController(store, tags));
  library.toggleKeyword('罕见');
  world.show(<p>笔记</p>);
  showKeywordFilterSheet(library);

  const keyword = (name: string) => page.getByRole('button', { name, exact: true });
  await expect.element(keyword('罕见')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(keyword('词105')).not.toBeInTheDocument();
  await keyword('词7').click();
  await expect.element(keyword('词7')).toHaveAttribute('aria-pressed', 'true');
  await keyword('罕见').click();
  // Giving up the rare keyword unmarks it but leaves it in place: the list is fixed when it is
  // read, so a mistaken tap can be undone.
  await expect.element(keyword('罕见')).toHaveAttribute('aria-pressed', 'false');
  expect(library.selectedKeywords).toEqual(['词7']);
});

test('keywords that could not be read are not told to be none', async () => {
  const world = await testScreen({ stores: true, expectedErrors: /关键词频率/ });
  const store = world.find(NoteProvider);
  await store.saveNote(newNote({ keywords: ['惯性'] }));
  // Rejects once only, so the retry reads the saved note.
  vi.spyOn(store, 'getNotesKeywordData').mockRejectedValueOnce(new Error('busy'));
  const tags = world.put(TagController, new TagController(world.find(TagProvider)));
  world.show(<p>笔记</p>);
  showKeywordFilterSheet(world.put(NoteController, new NoteController(store, tags)));
  await expect.element(page.getByRole('alert')).toHaveTextContent('关键词没有读取成功');
  await page.getByRole('button', { name: '重试' }).click();
  await expect.element(page.getByRole('button', { name: '惯性', exact: true })).toBeVisible();
});
