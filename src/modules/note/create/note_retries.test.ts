/*
 * Follows new notes that the model said nothing about, from the failed first try to the retry that
 * fills them in. `beforeEach` fakes the clock, makes the model fail and only then brings the
 * retries to life, so that they find the fakes. A test saves notes, changes the reply with
 * `answer`, lets time pass with `askAgain` and compares the number of questions and what is
 * stored. The clock moves only when a test moves it or waits, which makes these numbers exact.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { QwenProvider } from '@/ai/qwen_provider';
import { endStudentsDrafts } from '@/core/drafts';
import { NoteProvider } from '@/data/note/note_provider';
import { TagController } from '@/data/tag_controller';
import { AuthController } from '@/modules/account/auth_controller';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { newNote } from '@/testing/records';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { NoteController } from '../shared/note_controller';
import { keepSubject, letWait } from '../shared/waiting_note';
import { finishNote } from './finish_note';
import { NoteRetries } from './note_retries';

let world: TestWorld;
let notes: NoteProvider;
const model = vi.fn<() => AsyncIterable<string>>();

const minutes = 60_000;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
  // The random delay becomes 0.5 * 60 000 ms, so notes that have failed before are asked about
  // exactly 30 seconds after a trigger.
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  world = await testWorld({ stores: true, expectedErrors: /服务暂不可用|元数据/ });
  notes = world.find(NoteProvider);
  await world.find(TagController).loadTags();
  world.put(QwenProvider, { generateStream: model });
  world.put(AuthController, { isLoggedIn: true });
  answer('服务暂不可用');
  // The result isn't needed: the lookup creates the service. It reads the AuthController as it is
  // built, so the fake one must be put before.
  world.find(NoteRetries);
  await vi.waitFor(() => expect(world.find(NoteController).list.hasLoaded).toBe(true));
});

/**
 * A failure comes as text, too: the generator yields it like a reply and doesn't throw.
 */
const answer = (text: string) =>
  model.mockImplementation(async function* () {
    yield text;
  });
const physics = '{"title": "惯性定律", "keywords": ["惯性"], "subject": "物理"}';

const made = { title: '一切物体', content: '一切物体', isDraft: true };

/** The model can't be asked. */
async function saveNote(): Promise<number> {
  // Stored first, since finishing needs the id. The failed question is over when this returns.
  const id = await notes.saveNote(newNote(made));
  await finishNote(newNote({ ...made, id }), made.content);
  return id;
}
const stored = async (id: number) => {
  const { title, keywords, tags } = (await notes.getNote(id))!;
  return [title, ...keywords, ...tags.map(({ name }) => name)];
};
/** How many questions the model gets in this time. */
async function askAgain(time = 45 * minutes): Promise<number> {
  // Earlier questions are forgotten, so the count covers only the time that passes here.
  model.mockClear();
  await vi.advanceTimersByTimeAsync(time);
  return model.mock.calls.length;
}

test('what the model could not say about new notes it says later, once', async () => {
  const ids = [await saveNote(), await saveNote()];
  expect(await stored(ids[0]!)).toEqual(['一切物体', '其它']);
  const { updateTime } = (await notes.getNote(ids[0]!))!;
  // The interval ends after 10 minutes, but both notes have failed before and wait another 30
  // seconds, which fall into the next minute.
  expect(await askAgain(10 * minutes)).toBe(0);
  expect(await askAgain(1 * minutes), 'the first failure ends the attempt').toBe(1);
  answer(physics);
  // Each answer now succeeds, so the round goes on from the first note to the second.
  expect(await askAgain()).toBe(2);
  for (const id of ids) expect(await stored(id)).toEqual(['惯性定律', '惯性', '物理']);
  // What the model adds later doesn't count as a change of the note.
  expect((await notes.getNote(ids[0]!))!.updateTime).toEqual(updateTime);
  expect(await askAgain()).toBe(0);
});

test('a note that the end of the application left unfinished is asked about, too', async () => {
  // Saved but never finished, as if the application had ended between the two steps.
  const id = await notes.saveNote(newNote(made));
  await world.find(NoteController).onInit();
  answer(physics);
  await askAgain();
  expect(await stored(id)).toEqual(['惯性定律', '惯性', '物理']);
});

test.each(['服务暂不可用', '通义千问API请求失败: 请求失败: 无法连接到服务器，请检查网络设置'])(
  'nothing is asked while hidden, and a class that comes back together asks apart: %s',
  async (failure) => {
    answer(failure);
    await saveNote();
    const id = await notes.saveNote(newNote(made));
    const lifecycle = world.find(MemoryLifecycle);
    lifecycle.setInForeground(false);
    await letWait(newNote({ ...made, id }));
    answer(physics);
    // Rounds still start while hidden, but each ends before its first question.
    expect(await askAgain()).toBe(0);
    lifecycle.setInForeground(true);
    expect(await askAgain(0), 'where nothing has failed, nobody needs to wait').toBe(1);
    expect(await askAgain(29_000)).toBe(0);
    // 29 + 1 seconds reach the 30 of the delay, and the note that failed before has its turn.
    expect(await askAgain(1_000)).toBe(1);
  },
);

// Each row has a name, what happens before the retry, the reply, what is stored in the end and the
// number of questions.
test.each<[string, (id: number) => unknown, string, string[], number]>([
  [
    'a title',
    (id) => notes.updateNote(id, (note) => note.copyWith({ title: '我的' })),
    physics,
    ['我的', '惯性', '物理'],
    1,
  ],
  ['a subject', (id) => keepSubject(id), physics, ['惯性定律', '惯性', '其它'], 1],
  ['an answer that can not be read', () => {}, '我不知道', ['一切物体', '其它'], 1],
  ['"其它" by the model', () => {}, '{"subject": "其它"}', ['一切物体', '其它'], 1],
  ['the sign-out', () => endStudentsDrafts(), physics, ['一切物体', '其它'], 0],
])('%s stays', async (_name, act, text, expected, questions) => {
  const id = await saveNote();
  await act(id);
  answer(text);
  expect(await askAgain()).toBe(questions);
  expect(await stored(id)).toEqual(expected);
  // However the first retry went, the note no longer waits.
  expect(await askAgain()).toBe(0);
});
