/*
 * Checks that saving a note also records which drafts it contained, and that `StoredDrafts.end`
 * then removes just those. Each test types drafts, saves through `NoteProvider` and, where a
 * restart matters, calls `end` in its place.
 */
import { expect, test, vi } from 'vitest';
import type { DraftName } from '@/core/draft_kinds';
import { Draft } from '@/core/drafts';
import { MemoryPreferences } from '@/platform/preferences';
import { newNote } from '@/testing/records';
import { testWorld } from '@/testing/test_world';
import { NoteProvider } from './note/note_provider';
import { StoredDrafts } from './stored_drafts';

test('the next start ends the drafts that were stored, but nothing that was typed later or not stored', async () => {
  const world = await testWorld({ stores: true, expectedErrors: /笔记不存在/ });
  const notes = world.find(NoteProvider);
  const type = (name: DraftName, text: string) => new Draft(name, { text: '' }).keepNow({ text });
  for (const name of ['new_note', 'note/1/thought', 'grades', 'chat/question'] as const) type(name, '甲');
  // Nothing was typed under 'focus-session'; a name without a draft must not hinder the save.
  await notes.saveNote(newNote(), 'new_note', 'focus-session');
  const saving = notes.saveNote(newNote(), 'note/1/thought');
  // Typed after `saveNote` was called but before it finished: the recorded id belongs to '甲', so
  // '甲乙' has to survive.
  type('note/1/thought', '甲乙');
  await saving;
  // There is no note 99, so the transaction fails and 'grades' must not count as stored.
  await expect(notes.saveNote(newNote({ id: 99 }), 'grades')).rejects.toThrow('笔记不存在');

  await world.find(StoredDrafts).end();
  expect(Draft.names('')).toEqual(['note/1/thought', 'grades', 'chat/question']);
  expect(new Draft('note/1/thought', { text: '' }).initial.text).toBe('甲乙');
});

test.each([
  { name: 'new_note', next: null },
  { name: 'countdown/new-exam/', next: 'countdown/3/' },
] as const)('of $name that grows while it is being stored, the next start offers only the rest', async (given) => {
  const { name, next } = given;
  const world = await testWorld({ stores: true });
  const draft = new Draft<{ text: string }>(name, { text: '' });
  const type = (text: string) => draft.keepNow({ text });
  type('甲');
  let hear = (_isStored: boolean) => {};
  const store = async () => {
    // The draft moves first, yet `saveNote` still gets the old name, so the text must be found
    // under its new one.
    if (next) draft.moveTo(next);
    await world.find(NoteProvider).saveNote(newNote(), name);
    // Stays open until `hear` is called, as if the application ended after the note was stored but
    // before the draft learned of it.
    return new Promise<boolean>((resolve) => {
      hear = resolve;
    });
  };
  const saving = draft.save(() => ({ text: '甲' }), store);
  type('甲乙');
  await vi.waitFor(async () => expect(await world.find(NoteProvider).getNotes()).toHaveLength(1));

  await world.find(StoredDrafts).end();
  // Cuts off what was stored: '甲乙' after '甲' leaves '乙'.
  const joins = { text: (own: string, before: string) => own.slice(before.length) };
  expect(Draft.names('')).toEqual([next ?? name]);
  expect(new Draft(next ?? name, { text: '' }, joins).initial.text).toBe('乙');
  hear(false);
  await saving;
});

test('one text can be stored by several transactions', async () => {
  const notes = (await testWorld({ stores: true })).find(NoteProvider);
  const draft = new Draft('new_note', { text: '' });
  draft.keepNow({ text: '甲' });
  const store = async () => {
    // Both rounds record the same unchanged text, so the second insertion has to replace the first
    // instead of breaking the primary key.
    for (let time = 0; time < 2; time++) await notes.saveNote(newNote(), draft.name);
    return true;
  };
  expect(await draft.save(() => ({ text: '甲' }), store)).toBe(true);
});

test('a note is stored also while its draft can not be marked', async () => {
  const world = await testWorld({ stores: true });
  const notes = world.find(NoteProvider);
  await notes.ready;
  new Draft('new_note', { text: '' }).keepNow({ text: '甲' });
  // A promise that never settles keeps the marking from finishing.
  vi.spyOn(world.find(MemoryPreferences), 'saved').mockReturnValue(new Promise(() => {}));
  // Faked only once the store is ready, but before `saveNote`, whose time limit starts with the
  // call.
  vi.useFakeTimers();
  const saving = notes.saveNote(newNote(), 'new_note');
  const others = notes.getNotes();
  // Goes past the 5000 ms of `longestMarking`, after which the save continues with no ids, and the
  // waiting read gets its turn too.
  await vi.advanceTimersByTimeAsync(12_000);
  expect(await saving).toBe(1);
  expect(await others).toHaveLength(1);
});
