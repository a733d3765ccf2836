import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { Preferences } from '@/platform/preferences';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { Draft, endDrafts } from './drafts';

let world: TestWorld;

beforeEach(async () => {
  world = await testWorld({ expectedErrors: /草稿/ });
  vi.useFakeTimers();
});
afterEach(() => {
  vi.advanceTimersByTime(1000);
});

const stored = { title: '题', text: '' };
const open = (now = stored) => new Draft('note/1/idea', now);
const type = (fields: Partial<typeof stored>) => open().keep(() => ({ ...stored, ...fields }));
const kept = () => world.find(Preferences).keys();

test('what was typed is stored soon, at once when the application is hidden, and found by the next editor', () => {
  type({ text: '一' });
  expect(kept()).toEqual([]);
  vi.advanceTimersByTime(500);
  expect(kept()).toHaveLength(1);
  expect(open()).toMatchObject({ state: 'restored', initial: { title: '题', text: '一' } });

  type({ text: '一二' });
  world.find(MemoryLifecycle).setInForeground(false);
  expect(world.find(Preferences).getString(kept()[0]!)).toContain('一二');
  type({ text: '一二三' });
  expect(open().initial.text, 'an editor that opens at once sees the last letter').toBe('一二三');

  expect(open().switch()).toEqual(stored);
  expect([kept(), open().state]).toEqual([[], null]);

  type({ text: '一' });
  const saved = open();
  saved.end();
  expect([kept(), saved.state]).toEqual([[], null]);
});

test('a text that is what is stored is no draft', () => {
  const draft = open();
  draft.keep(() => ({ ...stored, text: '一' }));
  vi.advanceTimersByTime(500);
  draft.keep(() => ({ ...stored }));
  vi.advanceTimersByTime(500);
  expect(kept()).toEqual([]);

  type({ text: '一' });
  expect(open({ title: '新题', text: '一' }).state).toBeNull();
  expect(kept()).toEqual([]);
});

test('where a typed field was changed since, the draft is only offered, and outlasts other changes', () => {
  type({ text: '我写的' });
  expect(open({ title: '新题', text: '' }).state).toBe('restored');
  const changed = { title: '题', text: '别处写的' };
  const draft = open(changed);
  expect([draft.state, draft.initial]).toEqual(['offered', changed]);
  draft.keep(() => ({ ...changed, title: '改题' }));
  vi.advanceTimersByTime(500);
  expect(open(changed).state).toBe('offered');
  expect(draft.switch()).toEqual({ title: '题', text: '我写的' });
  expect(draft.state).toBe('restored');
});

test('ended drafts stay ended, also those that an open editor is about to store', () => {
  world.find(Preferences).setString('user', '1');
  for (const name of ['note/1/idea', 'note/12/idea', 'new_note'])
    new Draft(name, { text: '' }).keep(() => ({ text: 'x' }));
  endDrafts('note/1/');
  vi.advanceTimersByTime(500);
  expect(kept()).toEqual(['user', 'draft/note/12/idea', 'draft/new_note']);
  endDrafts();
  expect(kept()).toEqual(['user']);
});

test('a draft that can not be read or written hinders no editor', () => {
  world.find(Preferences).setString('draft/note/1/idea', '{"typed"');
  expect(open().initial).toEqual(stored);
  vi.spyOn(world.find(Preferences), 'setString').mockImplementation(() => {
    throw new Error('full');
  });
  type({ text: '一' });
  vi.advanceTimersByTime(500);
});
