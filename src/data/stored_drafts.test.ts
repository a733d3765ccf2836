import { expect, test } from 'vitest';
import { Draft } from '@/core/drafts';
import { newNote } from '@/testing/records';
import { testWorld } from '@/testing/test_world';
import { NoteProvider } from './note/note_provider';
import { StoredDrafts } from './stored_drafts';

test('the next start ends the drafts that were stored, but nothing that was typed later or not stored', async () => {
  const world = await testWorld({ stores: true, expectedErrors: /笔记不存在/ });
  const notes = world.find(NoteProvider);
  const type = (name: string, text: string) => new Draft(name, { text: '' }).keepNow({ text });
  for (const name of ['stored', 'typed on', 'refused', 'other']) type(name, '甲');
  await notes.saveNote(newNote(), 'stored', 'empty');
  const saving = notes.saveNote(newNote(), 'typed on');
  type('typed on', '甲乙');
  await saving;
  await expect(notes.saveNote(newNote({ id: 99 }), 'refused')).rejects.toThrow('笔记不存在');

  await world.find(StoredDrafts).end();
  expect(Draft.names('')).toEqual(['typed on', 'refused', 'other']);
  expect(new Draft('typed on', { text: '' }).initial.text).toBe('甲乙');
});
