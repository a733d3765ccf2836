import { autorun } from 'mobx';
import { expect, test, vi } from 'vitest';
import { NoteProvider } from '@/data/note/note_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import { newNote } from '@/testing/records';
import { testWorld } from '@/testing/test_world';
import { NoteSupplementController } from './note_supplement_controller';

test('the ideas of a note follow their store while somebody looks, and know the notes that they name', async () => {
  const world = await testWorld({ stores: true });
  const store = world.find(NoteSupplementProvider);
  const noteId = (await world.find(NoteProvider).saveNote(newNote()))!;
  const idea = new InspirationModel({ noteId, content: '惯性', category: InspirationCategory.noteIdea });
  const id = (await store.saveInspiration(idea))!;
  const controller = NoteSupplementController.of(noteId);
  expect(NoteSupplementController.of(noteId)).toBe(controller);

  const read = vi.spyOn(store, 'getNoteInspirations');
  const texts = () => controller.inspirations.map(({ content }) => content);
  let seen: string[] = [];
  const stop = autorun(() => {
    seen = texts();
  });
  await vi.waitFor(() => expect(seen).toEqual(['惯性']));
  const content = '[{"insert":"见 @牛顿#12，@定律#12 和 @力#7\\n"}]';
  expect(await controller.updateInspirationById(id, content)).toBe(true);
  await vi.waitFor(() => expect(seen).toEqual([content]));
  expect(controller.inspirations[0]!.referencedNoteIds).toEqual([12, 7]);

  stop();
  read.mockClear();
  await controller.updateInspirationById(id, '力');
  expect(await controller.updateInspirationById(id + 1, '力')).toBe(false);
  expect(read).not.toHaveBeenCalled();
});
