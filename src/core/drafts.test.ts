/*
 * Drives `Draft` and the functions that end drafts in a new test world for each test, mostly under
 * one name, as if several editors opened on the same text. Time stands still until it is advanced,
 * and after 500 ms a waiting text reaches `Preferences`. Opening an editor or listing names writes
 * waiting texts early, so the order of calls decides what is on the disk. Where saving matters,
 * the test's own `store` functions decide when and how it goes on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { Preferences } from '@/platform/preferences';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { Draft, endDrafts, endStudentsDrafts } from './drafts';
import { navigator } from './navigator';

let world: TestWorld;

beforeEach(async () => {
  world = await testWorld({ expectedErrors: /草稿/ });
  vi.useFakeTimers();
});
afterEach(() => {
  // Longer than the 500 ms wait, so a text still waiting is written into its own world and leaves
  // the module's shared set before the next test.
  vi.advanceTimersByTime(1000);
});

const stored = { title: '题', text: '' };
const open = (now = stored) => new Draft('note/1/thought', now);
const type = (fields: Partial<typeof stored>) => open().keep(() => ({ ...stored, ...fields }));
const kept = () => world.find(Preferences).keys();

test('what was typed is stored soon, at once when the application is hidden, and found by the next editor', () => {
  type({ text: '一' });
  expect(kept()).toEqual([]);
  vi.advanceTimersByTime(500);
  expect(kept()).toHaveLength(1);
  expect(open()).toMatchObject({ isRestored: true, initial: { title: '题', text: '一' } });

  type({ text: '一二' });
  world.find(MemoryLifecycle).setInForeground(false);
  expect(world.find(Preferences).getString(kept()[0]!)).toContain('一二');
  type({ text: '一二三' });
  expect(open().initial.text, 'an editor that opens at once sees the last letter').toBe('一二三');

  const unwanted = open();
  expect([unwanted.giveUp(), unwanted.isGivenUp, kept()]).toEqual([stored, true, []]);
  expect([unwanted.takeBack(), unwanted.isRestored]).toEqual([{ ...stored, text: '一二三' }, true]);
  expect(unwanted.giveUp()).toEqual(stored);
  expect([kept(), open().isRestored]).toEqual([[], false]);
  unwanted.keep(() => ({ ...stored, text: '别的' }));
  expect(unwanted.isGivenUp, 'nobody wants it back').toBe(false);
  unwanted.end();

  type({ text: '一' });
  const saved = open();
  saved.end();
  expect([kept(), saved.isRestored]).toEqual([[], false]);
});

test('a text that is what is stored is no draft', () => {
  const draft = open();
  draft.keep(() => ({ ...stored, text: '一' }));
  vi.advanceTimersByTime(500);
  draft.keep(() => ({ ...stored }));
  vi.advanceTimersByTime(500);
  expect(kept()).toEqual([]);

  type({ text: '一' });
  // Opening finds 一 already in the stored text, so nothing of the draft differs any more and its
  // key is removed.
  expect(open({ title: '新题', text: '一' }).isRestored).toBe(false);
  expect(kept()).toEqual([]);
});

test('what was typed is carried over to what is stored now, also while the editor is open', () => {
  // Appends what came in behind the old stored text: own 我写的, before '' and now 别处写的 give 我写的别处写的.
  const joins = { text: (own: string, before: string, now: string) => own + now.slice(before.length) };
  type({ text: '我写的' });
  const changed = { title: '新题', text: '别处写的' };
  const draft = new Draft('note/1/thought', changed, joins);
  expect([draft.isRestored, draft.initial]).toEqual([true, { title: '新题', text: '我写的别处写的' }]);

  draft.keep(() => draft.initial);
  // A text is still waiting, so `follow` swaps it for the shown one as well as the base it is
  // compared with. The title is then equal on both sides, and only the text is kept.
  draft.follow({ title: '别题', text: '别处写的' }, { title: '别题', text: '我写的别处写的' });
  vi.advanceTimersByTime(500);
  const shown = open({ title: '又一题', text: '没有人合并' });
  expect(shown.initial).toEqual({ title: '又一题', text: '我写的别处写的' });
});

test('what an earlier version has left is read', () => {
  const left = '{"typed":{"text":"我写的"},"stored":{"text":""}}';
  world.find(Preferences).setString('draft/note/1/thought', left);
  expect(open({ title: '新题', text: '' })).toMatchObject({
    isRestored: true,
    initial: { title: '新题', text: '我写的' },
  });
});

test('an editor beneath another one of the same text hears that it was overtaken', () => {
  const below = open();
  below.keepNow({ ...stored, text: '一' });
  const above = open();
  // Opening `above` re-read the draft without changing it, so the count that `below` knows still
  // holds until `above` writes.
  expect(below.isOvertaken).toBe(false);
  above.keepNow({ ...stored, text: '一二' });
  expect([below.isOvertaken, above.isOvertaken]).toEqual([true, false]);
});

test('ended drafts stay ended, also those that an open editor is about to store', () => {
  world.find(Preferences).setString('user', '1');
  for (const name of [
    'note/1/thought',
    'note/12/thought',
    'new_note',
    'countdown/new-exam/',
    'countdown/3/',
  ] as const) {
    new Draft(name, { text: '' }).keep(() => ({ text: 'x' }));
  }
  // The closing slash spares note/12/. Of five drafts four are left, which with the `user` key
  // makes five.
  endDrafts('note/1/');
  vi.advanceTimersByTime(500);
  expect(kept()).toHaveLength(5);
  endStudentsDrafts();
  expect(kept(), 'what belongs to a stored thing stays with it').toEqual([
    'user',
    'draft/note/12/thought',
    'draft/countdown/3/',
  ]);
});

test('a draft that can not be read or written hinders no editor', () => {
  world.find(Preferences).setString('draft/note/1/thought', '{"typed"');
  expect(open().initial).toEqual(stored);
  vi.spyOn(world.find(Preferences), 'setString').mockImplementation(() => {
    throw new Error('full');
  });
  type({ text: '一' });
  // An error thrown in the timer would surface here and fail the test; `Draft` catches and logs
  // it.
  vi.advanceTimersByTime(500);
});

test('what is being stored is offered to nobody, and what is typed meanwhile is stored after it', async () => {
  const draft = open();
  let text = '一';
  const type = (typed: string) => {
    text = typed;
    draft.keep(() => ({ ...stored, text }));
  };
  const given: string[] = [];
  const answers: ((isStored: boolean) => void)[] = [];
  const save = () =>
    draft.save(
      () => ({ ...stored, text }),
      ({ text }) => {
        given.push(text);
        return new Promise((resolve) => answers.push(resolve));
      },
    );
  type('一');
  // `save` runs up to the unanswered `store` before it returns, so the name is already marked as
  // being stored on the next line.
  const taps = [save()];
  expect([Draft.names(''), Draft.offered(''), draft.isSaving]).toEqual([['note/1/thought'], [], true]);
  const identified = Draft.identify('note/1/thought');
  type('一二');
  // Writes 一二 with 一 beside it as `given` and the id still last, so the id goes on standing for
  // what was handed over.
  vi.advanceTimersByTime(500);
  taps.push(save());
  expect([...Draft.identified()], 'the application may end here').toEqual([[await identified, 'note/1/thought']]);
  const editor = vi.fn();
  void Draft.stored('note/1/thought')!.then(editor);
  // After this 一 counts as stored, and since 一二 differs from it the loop calls `store` again.
  // Waiting editors are released only when the whole loop has ended.
  answers[0]!(true);
  await vi.waitFor(() => expect(given).toEqual(['一', '一二']));
  expect(editor).not.toHaveBeenCalled();
  answers[1]!(false);
  expect(await Promise.all(taps)).toEqual([false, false]);
  expect(Draft.stored('note/1/thought')).toBeUndefined();
  // A new editor begins with what is stored by now, or with nothing where that was something new.
  expect(open({ title: '题', text: '一' }).initial.text).toBe('一二');

  const last = save();
  answers[2]!(true);
  expect([await last, kept(), given.at(-1)]).toEqual([true, [], '一二']);
});

test('nothing typed comes back when its note is deleted, or its student leaves, while it is being stored', async () => {
  for (const [name, end] of [
    ['note/1/thought', () => endDrafts('note/1/')],
    ['new_note', endStudentsDrafts],
  ] as const) {
    const draft = new Draft(name, stored);
    let text = '一';
    const read = () => ({ ...stored, text });
    draft.keep(read);
    // By now the name is marked as being stored, so `end` can flag it as over. Without the flag
    // `save` would keep 一二 anew and call `store` a second time.
    const store = vi.fn(async () => {
      text = '一二';
      draft.keep(read);
      end();
      return true;
    });
    await draft.save(read, store);
    expect([kept(), store.mock.calls.length]).toEqual([[], 1]);
  }
});

test('a text is stored while a dialog lies above another page, where it may wait for just that', async () => {
  const view = () => null;
  navigator.to({ view });
  const saved = open().save(
    () => ({ ...stored, text: '一' }),
    async () => true,
  );
  // The editor's page was noted when `save` began. The dialog belongs to this second page, so
  // `save` doesn't wait for it to close; above the editor's own page it would.
  navigator.to({ view });
  navigator.dialog(view, { label: '' });
  expect(await saved).toBe(true);
});
