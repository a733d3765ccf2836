/*
 * Fills drafts of several kinds and checks which names the sign-out warning would list, including
 * while one of them is being saved.
 */
import { expect, test } from 'vitest';
import type { DraftName } from '@/core/draft_kinds';
import { Draft } from '@/core/drafts';
import { testWorld } from '@/testing/test_world';
import { unsavedNames } from './unsaved_names';

test('only what is unsaved now and goes with the sign-out is named, each thing once', async () => {
  await testWorld();
  expect(unsavedNames()).toEqual([]);
  const type = (name: DraftName, text = '半句话') => {
    const draft = new Draft(name, { text: '' });
    draft.keep(() => ({ text }));
    return draft;
  };
  type('chat/question', '');
  type('note/1/edit/texts');
  type('note/1/waiting');
  type('writing-answer/1');
  type('writing-answer/2');
  const note = type('new_note');
  // Two answers share one name, the empty question is not unsaved, and a waiting note has null for
  // a name.
  expect(unsavedNames()).toEqual(['AI助手的回答', '新笔记']);
  let wasNamed = true;
  await note.save(
    () => ({ text: '半句话' }),
    async () => {
      // Looked up inside the save, when the draft is no longer offered as unsaved.
      wasNamed = unsavedNames().includes('新笔记');
      return true;
    },
  );
  expect([wasNamed, unsavedNames()]).toEqual([false, ['AI助手的回答']]);
});
