/*
 * Checks how QwenProvider holds a conversation: what it streams, keeps in its history, stores, and
 * sends along with the next question. The provider runs on a real DashScopeService over a scripted
 * TestModel, whose answers are set before asking and whose received requests are looked at
 * afterwards. Summaries of long talks are requests to the same model, made in the background after
 * an answer, so they use up a scripted answer too. Tests therefore list answers in the order of
 * the requests and wait with settled() before they look at background work.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { EventService, StudentLeftEvent } from '@/core/event_service';
import { navigator } from '@/core/navigator';
import { TransportError } from '@/core/network/http_client';
import { failureEvent } from '@/core/network/question_failure';
import { DbHistoryProvider } from '@/data/chat/db_history_provider';
import { ChatMessage, ImageFileAttachment, MessageOrigin } from '@/models/chat_message';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { MemoryPreferences } from '@/platform/preferences';
import { collect, TestModel, textEvent } from '@/testing/test_model';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { DashScopeService } from './dash_scope_service';
import { QwenProvider } from './qwen_provider';
import { endSummaryWithStudent } from './stored_summary';

let world: TestWorld;
/**
 * Hands out its answers one per request, in order; the last one serves any further requests as
 * well.
 */
let model: TestModel;
let provider: QwenProvider;
/** What the learning journey has been given, in this order. */
let stored: (string | null)[];

const refusalWith = (status: number) => TransportError.ofStatus({ status, data: null, retryAfter: null });
/**
 * The provider shows this without its prefix: the failure beside the answer reads 超时.
 */
const broken = { error: true, message: '请求失败: 超时' };
const summaryOf = (text: string) => [textEvent(text)];

beforeEach(async () => {
  world = await testWorld({ now: new Date(2027, 2, 7), expectedErrors: /磁盘已满/ });
  stored = [];
  // Saving appends and deleting removes the latest entry, whichever message is named. A message
  // saved twice while it grows therefore shows up as two entries.
  world.put(DbHistoryProvider, {
    saveChatMessage: async ({ text }) => void stored.push(text),
    deleteMessage: async () => void stored.pop(),
  });
  model = new TestModel();
  provider = new QwenProvider(new DashScopeService(model));
});

/** What the last request said, without the instruction that ends each. */
const said = (request = model.asked.at(-1)!) => request.messages.slice(0, -1).map(({ content }) => content);

/** What goes on after an answer has come to its end. */
const settled = () => new Promise((resolve) => setTimeout(resolve));

/** A conversation of this many messages that begins with a question. */
function talk(length: number): ChatMessage[] {
  // Even positions are the student's and odd ones the tutor's: talk(3) gives 问0, 答1, 问2.
  return Array.from({ length }, (_, index) => {
    const message = index % 2 === 0 ? ChatMessage.user('', []) : ChatMessage.llm();
    message.text = `${index % 2 === 0 ? '问' : '答'}${index}`;
    return message;
  });
}

test('a turn shows and stores the answer, and proposes its follow-up questions', async () => {
  // The separator --- is split over two pieces with a [DONE] between them, and a suggestion is
  // split as well. The provider has to hold back the dashes until it knows what they begin, and to
  // drop the marker.
  model.answers = [
    ['惯性。\n\n--', '[DONE]', '-\n### 你可能想继续了解：\n1. 什么是', '质量？\n'].map((text) => textEvent(text)),
  ];
  // The stream still carries the line breaks before the separator, whereas the history and the
  // store get the trimmed text.
  expect((await collect(provider.sendMessageStream('什么是惯性？'))).join('')).toBe('惯性。\n\n');
  expect(provider.history.map(({ text }) => text)).toEqual(['什么是惯性？', '惯性。']);
  expect(stored).toEqual(['什么是惯性？', '惯性。']);
  expect(provider.nextQuestionSuggestions).toEqual(['什么是质量？']);
  expect(said()).toEqual(['什么是惯性？']);
  expect(model.asked[0]!.messages.at(-1)).toMatchObject({
    role: 'system',
    content: expect.stringContaining('后续问题建议'),
  });
});

// Three messages and a new turn make five, which go along whole. Four make six, of which the last
// four go along. The summary covers the first four, so 问2 and 答3 are in both.
test.each([
  { length: 3, request: ['问0', '答1', '问2', '继续', '好'] },
  { length: 4, request: ['问2', '答3', '继续', '好'], summarized: '用户: 问0\n助手: 答1\n用户: 问2\n助手: 答3' },
])('after $length messages and an answer, the next question brings the last ones and a summary', async (given) => {
  const { length, request, summarized } = given;
  // With a summary the middle answer belongs to it, because it is requested between the two
  // questions.
  model.answers = summarized ? [[textEvent('好')], summaryOf('谈过惯性'), [textEvent('好')]] : [[textEvent('好')]];
  provider.history = talk(length);
  await collect(provider.sendMessageStream('继续'));
  await settled();
  expect(model.asked).toHaveLength(summarized ? 2 : 1);
  // The conversation is the second paragraph of the summary prompt.
  if (summarized) expect(String(model.asked[1]!.messages[0]!.content).split('\n\n')[1]).toBe(summarized);
  await collect(provider.sendMessageStream('还有呢'));
  // Without a summary, an instruction that mentions Markdown stands in its place.
  const first = length > 3 ? '以下是之前对话的摘要: 谈过惯性' : expect.stringContaining('Markdown');
  expect(said(model.asked[summarized ? 2 : 1])).toEqual([first, ...request, '还有呢']);
});

test('a summary outlives the process and failures, and is renewed after ten minutes', async () => {
  // A new provider over the same world stands for a new process: what it knows of the earlier
  // summary must come from storage.
  const restart = () => {
    provider = new QwenProvider(new DashScopeService(model));
    provider.history = talk(8);
  };
  /** That of the question after this one. */
  const summaryAfter = async (...answers: typeof model.answers) => {
    // The given answers are meant for the summary request that follows the first question. With
    // none given, no such request is expected.
    model.answers = [[textEvent('好')], ...answers, [textEvent('好')]];
    await collect(provider.sendMessageStream('继续'));
    await settled();
    model.answers = [[textEvent('好')]];
    await collect(provider.sendMessageStream('继续'));
    return String(said()[0]).replace('以下是之前对话的摘要: ', '');
  };
  restart();
  // With no earlier summary to fall back on, a failed request leaves a general sentence.
  expect(await summaryAfter([broken])).toBe('对话中讨论了多个学习相关话题。');
  world.passTime(601_000);
  expect(await summaryAfter(summaryOf('谈过惯性'))).toBe('谈过惯性');
  restart();
  // Exactly ten minutes is still fresh, so the two questions are the sole requests. The further
  // second below makes the summary stale.
  world.passTime(600_000);
  const asked = model.asked.length;
  expect(await summaryAfter()).toBe('谈过惯性');
  expect(model.asked).toHaveLength(asked + 2);
  world.passTime(1000);
  // The half-written 半 is thrown away and the old summary stays in use.
  expect(await summaryAfter([textEvent('半'), broken])).toBe('谈过惯性');
  // The last request is the second question, so the one before it asked for the summary. It hands
  // the model the old summary to build on.
  expect(model.asked.at(-2)!.messages[0]!.content).toMatch(/^已有对话摘要: 谈过惯性\n/);
  provider.clearCurrentChat();
  expect(world.find(MemoryPreferences).keys()).toEqual(['current_conversation_id']);
});

test('a student who leaves takes the summary along, also when the tutor was not asked since the start', async () => {
  provider.history = talk(8);
  model.answers = [[textEvent('好')], summaryOf('谈过惯性')];
  await collect(provider.sendMessageStream('继续'));
  await settled();
  const preferences = world.find(MemoryPreferences);
  // Three entries exist once a summary is there. Clearing a chat keeps the conversation id, as the
  // test above shows, but a student's leaving removes that too.
  expect(preferences.keys()).toHaveLength(3);
  endSummaryWithStudent();
  world.find(EventService).emit(new StudentLeftEvent());
  await settled();
  expect(preferences.keys()).toEqual([]);
});

test('no question waits for a summary, and one that comes after a new chat has begun stays out of it', async () => {
  let answer = () => {};
  // Holds the summary open until answer() is called, so the test decides when it arrives.
  const late = new Promise<void>((resolve) => {
    answer = resolve;
  });
  async function* lateSummary() {
    await late;
    yield textEvent('旧话题');
  }
  model.answers = [[textEvent('好')], lateSummary, [textEvent('好\n---\n### 你可能想继续了解：\n1. 旧问题')]];
  provider.history = talk(8);
  await collect(provider.sendMessageStream('继续'));
  await collect(provider.sendMessageStream('还有呢'));
  expect(provider.nextQuestionSuggestions).toEqual(['旧问题']);
  // Two questions and one summary: while that summary is pending, the second turn doesn't request
  // another.
  expect(model.asked).toHaveLength(3);
  world.passTime(1);
  provider.clearCurrentChat();
  // The old summary is released only after the chat was cleared. If it were still accepted, 旧话题
  // would turn up in the new conversation.
  answer();
  await settled();
  expect([provider.history, provider.nextQuestionSuggestions]).toEqual([[], []]);
  model.answers = [[textEvent('好')], summaryOf('新话题'), [textEvent('好')]];
  provider.history = talk(8);
  await collect(provider.sendMessageStream('继续'));
  await settled();
  await collect(provider.sendMessageStream('继续'));
  expect(said()[0]).toBe('以下是之前对话的摘要: 新话题');
});

// The first answer breaks off after some text, the second before any.
test('what came of a broken answer is an answer, with the failure beside it', async () => {
  model.answers = [[textEvent('惯性是'), broken], [broken], [textEvent('好')]];
  expect(await collect(provider.sendMessageStream('什么是惯性？'))).toEqual(['惯性是']);
  const reply = provider.history.at(-1)!;
  expect([reply.text, provider.failureOf(reply)]).toEqual(['惯性是', '超时']);
  expect(await collect(provider.sendMessageStream('继续'))).toEqual([]);
  // Null marks a reply without text. It adds nothing to the next request, so 继续 is followed
  // directly by 再说一次, and nothing is stored for it.
  expect(provider.history.at(-1)!.text).toBeNull();
  await collect(provider.sendMessageStream('再说一次'));
  expect(said()).toEqual(['什么是惯性？', '惯性是', '继续', '再说一次']);
  expect(stored).toEqual(['什么是惯性？', '惯性是', '继续', '再说一次', '好']);
});

test('what the model has objected to goes along with no other question, and into no summary', async () => {
  const refused = [{ error: true, errorCode: 'CONTENT_REFUSED', message: '请求失败: 服务器响应异常(400)' }];
  // One question is refused outright, the next answer is cut off by the filter after 半句, and the
  // third turn succeeds.
  model.answers = [refused, [textEvent('半句', 'content_filter')], [textEvent('好')]];
  provider.history = talk(6);
  for (const question of ['被拒绝的', '被打断的', '继续']) await collect(provider.sendMessageStream(question));
  const failure = '很抱歉，您的问题涉及敏感内容。让我们聊聊其他话题吧！';
  const replies = provider.history.filter(({ origin }) => origin === MessageOrigin.llm);
  // talk(6) brought three replies of its own, so the new ones start at index 3.
  expect(replies.slice(3).map((reply) => provider.failureOf(reply))).toEqual([
    failure,
    '回答涉及敏感内容，没有写完',
    null,
  ]);
  await settled();
  // The refused turns asked for no summary: the requests are the three questions and then the
  // summary that follows the successful one.
  const [, , question, summary] = model.asked.map(({ messages }) => JSON.stringify(messages));
  expect(question).toContain('继续');
  expect(summary).toContain('问0');
  expect(question! + summary!).not.toMatch(/被拒绝|被打断|半句|抱歉/);
  // It can be asked again all the same, and stays out without its answer, too.
  model.answers = [refused, [textEvent('好')]];
  await collect(provider.repeatMessageStream(replies[3]!));
  expect(said()).toContain('被拒绝的');
  // Deleting the reply leaves its question in the history, which must stay barred even though the
  // reply that carried the failure is gone.
  await provider.deleteMessage(replies[3]!);
  await collect(provider.sendMessageStream('还有呢'));
  expect(said()).not.toContain('被拒绝的');
});

const objection = (errorCode: string) => [{ error: true, errorCode, errorMessage: '不行' }];

// Failures that may lie in the question itself keep it out of the next request, since it could
// make that fail too. Those of the network or of a busy service let it go along. Status 500 counts
// as the first kind, 503 and 429 as the second.
test.each([
  { name: 'too long', failure: objection('CONTENT_TOO_LONG') },
  { name: 'a photo for a model that takes none', failure: objection('AI_SERVICE_ERROR') },
  { name: 'misshapen', failure: objection('INVALID_CONTENT_FORMAT') },
  { name: 'more than the backend survives', failure: [failureEvent(refusalWith(500))] },
  { name: 'answered by nothing', failure: [textEvent('', 'stop')] },
  { name: 'on its way when the network went', failure: [broken], goesAlong: true },
  { name: 'one too many for a gateway', failure: [failureEvent(refusalWith(503))], goesAlong: true },
  { name: 'asked while the model was busy', failure: [failureEvent(refusalWith(429))], goesAlong: true },
])('of a question that was $name the next one is free', async ({ failure, goesAlong = false }) => {
  model.answers = [[textEvent('答一')], failure, [textEvent('答三')]];
  for (const question of ['问一', '问二', '问三']) await collect(provider.sendMessageStream(question));
  // The failed 问二 appears or not, while the successful first turn goes along in either case.
  expect(said()).toEqual(['问一', '答一', ...(goesAlong ? ['问二'] : []), '问三']);
});

// The repeat leaves out 问一 and 答一, and the question after it doesn't bring them back, or it would
// run into the same limit again.
test('a question that was too long in company is asked again alone, and the talk goes on from there', async () => {
  model.answers = [[textEvent('答一')], objection('CONTENT_TOO_LONG'), [textEvent('答二')], [textEvent('答三')]];
  for (const question of ['问一', '问二']) await collect(provider.sendMessageStream(question));
  await collect(provider.repeatMessageStream(provider.history.at(-1)!));
  expect(said()).toEqual(['问二']);
  await collect(provider.sendMessageStream('问三'));
  expect(said()).toEqual(['问二', '答二', '问三']);
});

test('a summary that the model refuses goes along once', async () => {
  const refused = objection('CONTENT_REFUSED');
  // The refusal is meant for the first question that carries the summary; from then on the last
  // answer repeats.
  model.answers = [[textEvent('好')], summaryOf('谈过禁忌'), refused, [textEvent('好')]];
  provider.history = talk(8);
  await collect(provider.sendMessageStream('继续'));
  await settled();
  // Sent once, refused, and then left out for good rather than on alternate turns, which is why a
  // third round is asked.
  for (const isSent of [true, false, false]) {
    await collect(provider.sendMessageStream('还有呢'));
    expect(JSON.stringify(said()).includes('谈过禁忌')).toBe(isSent);
    await settled();
  }
});

test('the tutor answers also when nothing can be stored, and the student hears of it once', async () => {
  // A turn saves the question and the answer, yet a single message to the student is expected.
  world.put(DbHistoryProvider, { saveChatMessage: () => Promise.reject(new Error('磁盘已满')) });
  model.answers = [[textEvent('好')]];
  expect(await collect(provider.sendMessageStream('你好'))).toEqual(['好']);
  expect(provider.failureOf(provider.history.at(-1)!)).toBeNull();
  expect(navigator.snackbars.map(({ message }) => message)).toEqual(['这条消息未能存入学习足迹']);
});

test('thoughts that end with a lone tag leave the answer', async () => {
  // No opening tag arrives, so everything before </think> counts as thought, including the piece
  // that came before the tag.
  model.answers = [['先想想。', '\n</think>\n\n惯性', '是性质。'].map((text) => textEvent(text))];
  await collect(provider.sendMessageStream('什么是惯性？'));
  expect(provider.history.at(-1)!.text).toBe('惯性是性质。');
});

test('an answer of nothing but thoughts is none', async () => {
  model.answers = [[textEvent('<think>惯性是'), textEvent('</think>\n\n')]];
  expect((await collect(provider.sendMessageStream('什么是惯性？'))).join('')).toBe('');
  const reply = provider.history.at(-1)!;
  // Thoughts alone count as a failure: the reply has no text, the student gets a reason, and the
  // store holds just the question.
  expect([reply.text, provider.failureOf(reply)]).toEqual([null, '生成内容失败，请重试。']);
  expect(stored).toEqual(['什么是惯性？']);
});

test('a stopped answer keeps what had arrived and is not stored', async () => {
  const stop = new AbortController();
  let isEnded = false;
  model.answers = [
    async function* (signal) {
      yield textEvent('惯性是');
      // Waits for the abort itself. If the provider didn't pass the stop on to the model, isEnded
      // would stay false and the wait below would fail.
      await new Promise((resolve) => signal!.addEventListener('abort', resolve));
      isEnded = true;
    },
  ];
  const chunks: string[] = [];
  for await (const chunk of provider.sendMessageStream('什么是惯性？', { signal: stop.signal })) {
    chunks.push(chunk);
    // The stop comes a moment after the piece was taken, while the model is waiting with nothing
    // more to send.
    setTimeout(() => stop.abort());
  }
  await vi.waitFor(() => expect(isEnded).toBe(true));
  expect(chunks).toEqual(['惯性是']);
  expect(provider.history.at(-1)!.text).toBe('惯性是');
  // Unlike an answer that broke off by itself, a stopped one stays in the history but not in the
  // store.
  expect(stored).toEqual(['什么是惯性？']);
});

test('a growing answer is kept every few seconds and when the application is hidden, but not once it is stopped', async () => {
  // setTimeout stays real because settled() depends on it; with it faked, the test would hang.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const lifecycle = world.find(MemoryLifecycle);
  const kept: (string | null)[][] = [];
  const pieces = async function* () {
    for (const piece of ['惯性', '是', '物体']) {
      yield textEvent(piece);
      // Code after a yield runs when the next piece is asked for, so the provider has already
      // taken this one. The second piece is saved by hiding the application, the others by the
      // interval.
      if (piece === '是') lifecycle.setInForeground(false);
      else vi.advanceTimersByTime(3000);
      await settled();
      // Leaves out the question, which was stored first.
      kept.push(stored.slice(1));
    }
  };
  model.answers = [pieces];
  await collect(provider.sendMessageStream('问'));
  expect(kept).toEqual([['惯性'], ['惯性', '惯性是'], ['惯性', '惯性是', '惯性是物体']]);

  stored = [];
  // Back to the foreground, so that hiding it in the second run is a change again.
  lifecycle.setInForeground(true);
  // Leaving the loop stops the answer at its third piece. By then 惯性 and 惯性是 have been saved, and
  // the deletion takes away the latter.
  for await (const piece of provider.sendMessageStream('问')) if (piece === '物体') break;
  await settled();
  // Each was the same message, which is deleted now.
  expect(stored).toEqual(['问', '惯性']);
});

test('single questions leave the conversation alone', async () => {
  model.answers = [['答', '[DONE]', '案'].map((text) => textEvent(text))];
  const photo = new ImageFileAttachment({ name: 'a.png', mimeType: 'image/png', data: new Uint8Array([1]) });
  expect(await collect(provider.generateStream('问'))).toEqual(['答', '案']);
  expect(await collect(provider.generateStream('问', { attachments: [photo] }))).toEqual(['答', '案']);
  expect(await collect(provider.analyzeAndSolveFromImage(['/9j/'], '读'))).toEqual(['答', '案']);
  // An attachment sends the question down the image road; without one it takes the text road.
  expect(model.asked.map(({ road }) => road)).toEqual(['text', 'image', 'image']);
  // An empty list of images gives an error text as the answer instead of a rejection.
  expect(await collect(provider.analyzeAndSolveFromImage([], '读'))).toEqual([
    '千问OCR API请求失败: base64Images 不能为空',
  ]);
  expect(provider.history).toEqual([]);
  expect(stored).toEqual([]);
});
