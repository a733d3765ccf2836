/*
 * Checks, in a test world with stores, that changing an idea stores its text together with the ids
 * of the notes named in it, and that an unknown id answers false.
 */
import { expect, test } from 'vitest';
import { NoteProvider } from '@/data/note/note_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import { newNote } from '@/testing/records';
import { testWorld } from '@/testing/test_world';
import { NoteSupplementController } from './note_supplement_controller';

test('a changed idea knows the notes that it names, and one that is gone is not changed', async () => {
  const world = await testWorld({ stores: true });
  const store = world.find(NoteSupplementProvider);
  const noteId = (await world.find(NoteProvider).saveNote(newNote()))!;
  const idea = new InspirationModel({ noteId, content: '惯性', category: InspirationCategory.noteIdea });
  const id = (await store.saveInspiration(idea))!;
  const controller = new NoteSupplementController();
  // Note 12 is named twice and note 7 once, yet the ids expected below are 12 and 7: a repeated
  // note counts once, at its first place.
  const content = '[{"insert":"见 @牛顿#12，@定律#12 和 @力#7\\n"}]';
  expect(await controller.updateInspirationById(id, content)).toBe(true);
  expect(await controller.getInspirationById(id)).toMatchObject({ content, referencedNoteIds: [12, 7] });
  // One idea was saved here, so the next id belongs to none.
  expect(await controller.updateInspirationById(id + 1, '力')).toBe(false);
});
