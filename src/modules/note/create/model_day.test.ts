/*
 * Plays two days on a fake clock to check how often, and how far apart, the model is asked about
 * notes whose first question failed. The real provider and service run on a scripted model, which
 * recognises a note by its name in the messages and takes anything else for tutor talk. Each note
 * is first finished once; then the application starts anew every three hours, puts one question to
 * the tutor and lets time pass. At the end the recorded times are compared with the number of
 * questions that `notes` allows.
 */
import { expect, test, vi } from 'vitest';
import { DashScopeService } from '@/ai/dash_scope_service';
import { QwenProvider } from '@/ai/qwen_provider';
import { signInRefused } from '@/core/network/event_stream';
import { TransportError } from '@/core/network/http_client';
import { failureEvent } from '@/core/network/question_failure';
import { registry } from '@/core/registry';
import { DbHistoryProvider } from '@/data/chat/db_history_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { TagController } from '@/data/tag_controller';
import type { ValueMap } from '@/models/map_values';
import { AuthController } from '@/modules/account/auth_controller';
import { newNote } from '@/testing/records';
import { collect, TestModel, textEvent } from '@/testing/test_model';
import { testWorld } from '@/testing/test_world';
import { finishNote } from './finish_note';
import { NoteRetries } from './note_retries';

const minute = 60_000;
const hour = 60 * minute;

/**
 * `retryAfter` is given in seconds, as a header would carry it: '7200' is two hours.
 */
const refusedWith = (status: number, retryAfter: string | null = null) => [
  failureEvent(TransportError.ofStatus({ status, data: null, retryAfter })),
];
const unreachable = [failureEvent(new TransportError('connection', '无法连接到服务器，请检查网络设置'))];
/** So says a backend whose model service wants money first, or isn't there. */
const unasked = [{ error: true, errorCode: 'AI_SERVICE_ERROR', errorMessage: 'AI服务暂时不可用', isUnasked: true }];
const description = [textEvent('{"title": "惯性定律", "keywords": ["惯性"]}', 'stop')];

/** The model's answers about each note, the last one for good, and how many questions that may take. */
const notes: { name: string; answers: ValueMap[][]; questions: number }[] = [
  { name: '一次就好', answers: [description], questions: 1 },
  { name: '被拒绝', answers: [refusedWith(400)], questions: 1 },
  { name: '回答被审查', answers: [[textEvent('', 'content_filter')]], questions: 1 },
  { name: '回答太长', answers: [[textEvent('{"title": "惯'), textEvent('', 'length')]], questions: 1 },
  { name: '问题太长', answers: [refusedWith(413)], questions: 1 },
  { name: '总是空的', answers: [[textEvent('', 'stop')]], questions: 8 },
  { name: '总是出错', answers: [refusedWith(500)], questions: 8 },
  { name: '忙一次', answers: [refusedWith(429, '7200'), description], questions: 2 },
  {
    name: '断在半路',
    answers: [[textEvent('{"ti'), { error: true, message: 'SSE流处理异常: 无法连接到服务器' }], description],
    questions: 2,
  },
  // The model hears nothing of the first nine.
  { name: '没有网络', answers: [...Array(9).fill(unreachable), description], questions: 10 },
  { name: '后端没开', answers: [...Array(9).fill(refusedWith(502)), description], questions: 10 },
  { name: '账户空了', answers: [...Array(9).fill(unasked), description], questions: 10 },
  { name: '登录过期', answers: [...Array(9).fill([signInRefused]), description], questions: 10 },
];

test('a day on which much fails, and the next one', async () => {
  // `Date` is faked along with the timers, so recorded times and waiting times follow the same
  // clock.
  vi.useFakeTimers({
    now: new Date(2027, 2, 8, 8),
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'],
  });
  const world = await testWorld({ stores: true, expectedErrors: /元数据/ });
  const model = new TestModel();
  world.put(QwenProvider, new QwenProvider(new DashScopeService(model)));
  world.put(AuthController, { isLoggedIn: true });
  world.put(DbHistoryProvider, { saveChatMessage: async () => {} });
  await world.find(TagController).loadTags();
  const asked = new Map<string, number[]>();
  // Takes the messages that name no note: questions to the tutor and summaries of the
  // conversation.
  const talk: string[] = [];
  model.answers = [
    async function* () {
      const messages = JSON.stringify(model.asked.at(-1)!.messages);
      const note = notes.find(({ name }) => messages.includes(name));
      if (!note) {
        talk.push(messages);
        yield* messages.includes('敏感的问题') ? refusedWith(400) : [textEvent('好', 'stop')];
        return;
      }
      const { name, answers } = note;
      const times = asked.get(name) ?? [];
      asked.set(name, [...times, Date.now()]);
      // `times` still lacks the present question, so its length is the index of the answer. Past
      // the end the last one repeats: 忙一次 gets the refusal at 0 and the description from 1 on.
      yield* answers[Math.min(times.length, answers.length - 1)]!;
    },
  ];
  for (const { name } of notes) {
    // The name is title and content at once, so it is sure to turn up in the prompt, where the
    // model looks for it.
    const made = { title: name, content: name, isDraft: true };
    const id = (await world.find(NoteProvider).saveNote(newNote(made)))!;
    await finishNote(newNote({ ...made, id }), name);
  }
  for (let time = 0; time < 48; time += 3) {
    // The application is started every three hours.
    registry.remove(NoteRetries);
    // With the old instance removed, `find` makes a new one, which has to pick up the waiting
    // notes by itself.
    world.find(NoteRetries);
    await collect(world.find(QwenProvider).sendMessageStream(time === 3 ? '敏感的问题' : `问题${time}`));
    // The async variant lets promises settle between timers, without which a retry could not run
    // through its stream.
    await vi.advanceTimersByTimeAsync(3 * hour);
  }
  // Sixteen questions to the tutor, of which one was refused, and from the fourth answer on a summary after each.
  expect(talk).toHaveLength(16 + 12);
  // The refused question is sent once and goes along with no later question or summary.
  expect(talk.filter((messages) => messages.includes('敏感'))).toHaveLength(1);
  // Failures that the model took part in end after eight questions. The nine that never reached it
  // do not count, or the tenth, which succeeds, would not be asked.
  expect(notes.map(({ name }) => [name, asked.get(name)!.length])).toEqual(
    notes.map(({ name, questions }) => [name, questions]),
  );
  const times = asked.get('总是出错')!;
  const pauses = times.slice(1).map((time, index) => (time - times[index]!) / minute);
  // Eight questions have seven pauses between them, of at least 10, 20, 40 and so on up to 640
  // minutes. These are lower bounds, since a retry may come later than it is due.
  for (const [index, pause] of pauses.entries()) expect(pause).toBeGreaterThanOrEqual(10 * 2 ** index);
  const [busy, again] = asked.get('忙一次')!;
  expect(again! - busy!).toBeGreaterThanOrEqual(2 * hour);
});
