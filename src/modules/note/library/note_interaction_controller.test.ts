/*
 * Runs one deletion three times against the real navigator: refused, failing, and successful. The
 * steps share the same open pages and snackbars, so their order matters and the last checks cover
 * the whole sequence. The note controller is replaced by an object that has only deleteNote.
 */
import { expect, test, vi } from 'vitest';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { newNote } from '@/testing/records';
import { testWorld } from '@/testing/test_world';
import type { NoteController } from '../shared/note_controller';
import { NoteInteractionController } from './note_interaction_controller';

const note = newNote({ id: 7 });
const openPage = (name: string, noteId?: number) => navigator.to({ view: () => null }, { name, arguments: { noteId } });
async function answer(isSure: boolean): Promise<void> {
  // The question opens asynchronously, so this waits until the topmost entry is something other
  // than a page before answering it.
  await vi.waitFor(() => expect(navigator.entries.at(-1)).not.toBe(navigator.topPage));
  (navigator.entries.at(-1) as OverlayHandle).close(isSure);
}

test('deleting a note leaves its own page and no other', async () => {
  const world = await testWorld({ expectedErrors: /磁盘/ });
  world.put(FlashcardProvider, { countCardsOfNotes: async () => ({ cards: 0, mistakes: 0 }) });
  const deleteNote = vi.fn(async () => {});
  const actions = new NoteInteractionController({ deleteNote } as Partial<NoteController> as NoteController);
  // The page of note 7 lies beneath the search page and beside one of note 8, so closing merely
  // the top page, or every note page, would fail the test.
  const pages = [openPage('/notes'), openPage('/note', 8), openPage('/note', 7), openPage('/note/search')];
  const isOpen = () => pages.map((page) => page.isOpen);

  const refused = actions.deleteNote(note);
  await answer(false);
  await refused;
  expect(deleteNote).not.toHaveBeenCalled();

  // Rejects only the next call; the third attempt gets the resolving default again.
  deleteNote.mockRejectedValueOnce(new Error('磁盘'));
  const failed = actions.deleteNote(note);
  await answer(true);
  await failed;
  expect(isOpen()).toEqual([true, true, true, true]);

  const done = actions.deleteNote(note);
  await answer(true);
  await done;
  expect(isOpen()).toEqual([true, true, false, true]);
  // Exactly two messages: the refusal leaves none.
  expect(navigator.snackbars.map(({ title }) => title)).toEqual(['删除失败', '已删除']);
});
