/*
 * Runs the conversation against a scripted model and a journey in a test database, and compares
 * what is shown, what stands in the input field and what is stored. `beforeEach` replaces
 * animation frames by a list that `draw` works off by hand. `ask` plays a turn to its end, while
 * `slowAnswer` keeps one open and hands out its pieces, so that a test can stop, delete or leave
 * between two of them.
 */
import { reaction } from 'mobx';
import { beforeEach, expect, test, vi } from 'vitest';
import { DashScopeService } from '@/ai/dash_scope_service';
import { signInFailure } from '@/ai/failure_texts';
import { QwenProvider } from '@/ai/qwen_provider';
import { StudentLogin } from '@/ai/student_login';
import { AccountSession } from '@/core/account_session';
import { EventService, StudentLeftEvent } from '@/core/event_service';
import { navigator } from '@/core/navigator';
import { signInRefused } from '@/core/network/event_stream';
import { registry } from '@/core/registry';
import { DbHistoryProvider } from '@/data/chat/db_history_provider';
import { SynonymService } from '@/data/synonym/synonym_service';
import { ImageFileAttachment } from '@/models/chat_message';
import type { ValueMap } from '@/models/map_values';
import { DatabaseFactory } from '@/platform/database/database';
import { AppFiles } from '@/platform/files';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { TestModel, textEvent } from '@/testing/test_model';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { ComposedMessage } from '../input/composed_message';
import { LearningJourneyController } from '../journey/learning_journey_controller';
import { ChatConversation } from './chat_conversation';

let world: TestWorld;
let model: TestModel;
let journey: DbHistoryProvider;
let composed: ComposedMessage;
let conversation: ChatConversation;
let frames: (() => void)[];

/**
 * The failure shown for this is "超时" alone, without what stands before the colon.
 */
const broken = { error: true, message: '请求失败: 超时' };
const photo = new ImageFileAttachment({ name: 'a.png', mimeType: 'image/png', data: new Uint8Array([1, 2]) });

beforeEach(async () => {
  world = await testWorld({ stores: true, now: new Date(2027, 2, 7), expectedErrors: /连接服务器超时/ });
  frames = [];
  vi.stubGlobal('requestAnimationFrame', (run: () => void) => frames.push(run));
  // `push` returns the new length, so the first frame gets handle 1 and lies at index 0. `delete`
  // leaves a hole instead of moving the others, whose handles stay right.
  vi.stubGlobal('cancelAnimationFrame', (frame: number) => delete frames[frame - 1]);
  journey = new DbHistoryProvider(world.find(DatabaseFactory), world.find(AppFiles));
  world.put(DbHistoryProvider, journey);
  // Each question passes this check before it is asked; the last test replaces it to turn the
  // student away.
  world.put(StudentLogin, { checkPermission: async () => true });
  model = new TestModel();
  composed = new ComposedMessage();
  const provider = registry.put(QwenProvider, new QwenProvider(new DashScopeService(model)), { permanent: true });
  conversation = world.put(ChatConversation, new ChatConversation(provider, composed));
});

/** An answer that comes piece by piece, as the test hands them out, whether or not anybody still wants it. */
function slowAnswer() {
  // Holds the resolver of the event the model is waiting for. Before the model waits, a call has
  // no effect and its piece would be lost.
  let hand = (_event: ValueMap | null) => {};
  const next = () =>
    new Promise<ValueMap | null>((resolve) => {
      hand = resolve;
    });
  model.answers = [
    async function* () {
      // A null event ends the loop and with it the answer.
      for (let event = await next(); event; event = await next()) yield event;
    },
  ];
  // A timeout runs after all pending promise steps: before a piece is handed out the model has
  // come to wait for it, and afterwards the piece has reached the conversation.
  const settle = () => new Promise((resolve) => setTimeout(resolve));
  return {
    give: (text: string) =>
      settle()
        .then(() => hand(textEvent(text)))
        .then(settle),
    end: () =>
      settle()
        .then(() => hand(null))
        .then(settle),
  };
}

const draw = () => {
  // `splice` empties the list first, so a frame requested by one of these callbacks waits for the
  // next `draw`. Cancelled frames come out as undefined, hence the optional call.
  for (const run of frames.splice(0)) run?.();
};
const shown = () => conversation.messages.map((message) => conversation.textOf(message));
/**
 * Sorted by character code, not by time: "再问" stands before "问" in the expected lists although it
 * was asked later.
 */
const stored = async () => (await journey.searchMessagesByDateRangeAndKeyword({})).map(({ text }) => text).sort();
const snackbars = () => navigator.snackbars.map(({ message }) => message);

/** Asks and waits for the whole answer. */
async function ask(text: string, ...events: ValueMap[]) {
  model.answers = [events];
  // `send` resolves once the turn has begun, because the reading is not awaited; only `answering`
  // tells of its end.
  await conversation.send(text, []);
  await vi.waitFor(() => expect(conversation.answering).toBeNull());
}

test('an answer grows once a frame, and no second question disturbs it', async () => {
  const answer = slowAnswer();
  composed.write('什么是惯性？');
  // Both calls find no growing answer at first and wait for the permission. The second look at
  // `answering` after that wait lets only one of them begin.
  await Promise.all([conversation.send('什么是惯性？', []), conversation.send('什么是惯性？', [])]);
  expect([composed.text, shown()]).toEqual(['', ['什么是惯性？', '']]);
  const seen: string[] = [];
  const reply = conversation.answering!;
  reaction(
    () => conversation.textOf(reply),
    (text) => seen.push(text),
  );
  await answer.give('惯性');
  await answer.give('是');
  draw();
  await answer.give('物体');
  // Two pieces before the frame make one change, and "物体" is still waiting for the next.
  expect(seen).toEqual(['惯性是']);
  composed.write('还有');
  await conversation.send('还有', []);
  expect(composed.text).toBe('还有');
  await answer.end();
  await vi.waitFor(() => expect(conversation.answering).toBeNull());
  // No second `draw` was needed: at the end the message's own text replaces the growing one.
  expect(seen).toEqual(['惯性是', '惯性是物体']);
  expect(await stored()).toEqual(['什么是惯性？', '惯性是物体']);
});

test('nothing is added to a stopped answer, and it is not stored', async () => {
  const answer = slowAnswer();
  await conversation.send('问', []);
  conversation.stop();
  await answer.give('迟到');
  // The notice exists only in `textOf`, for an answer stopped before its first piece.
  expect(shown()).toEqual(['问', '已取消']);
  expect(snackbars()).toEqual(['阿墨输出已取消']);

  const second = slowAnswer();
  await conversation.send('再问', []);
  await second.give('一半');
  // No frame has shown "一半" yet, but it is in the message's own text, which counts from here on.
  conversation.stop();
  await second.give('迟到');
  await second.end();
  draw();
  expect(shown()).toEqual(['问', '已取消', '再问', '一半']);
  expect(await stored()).toEqual(['再问', '问']);
});

test('a deleted answer never comes back', async () => {
  const answer = slowAnswer();
  await conversation.send('问', []);
  await answer.give('一半');
  // The answer is still growing, so its reading must end before it is deleted; the later deletion
  // meets a finished one.
  await conversation.delete(conversation.answering!);
  await answer.give('另一半');
  await answer.end();
  expect(conversation.answering).toBeNull();
  await ask('再问', textEvent('答'));
  await conversation.delete(conversation.messages.at(-1)!);
  expect(shown()).toEqual(['问', '再问']);
  expect(await stored()).toEqual(['再问', '问']);
});

test('an answer that is deleted from the journey while it grows is not stored there again', async () => {
  world.put(SynonymService, {});
  const list = world.put(LearningJourneyController, new LearningJourneyController());
  const answer = slowAnswer();
  await conversation.send('问', []);
  await answer.give('一半');
  world.find(MemoryLifecycle).setInForeground(false);
  // Going to the background stores the half answer early, so there is something in the journey to
  // delete.
  await vi.waitFor(async () => expect(await stored()).toEqual(['一半', '问']));
  await list.deleteSearchedMessage(conversation.answering!);
  await answer.give('另一半');
  await answer.end();
  await vi.waitFor(() => expect(conversation.answering).toBeNull());
  await ask('再问', textEvent('答'));
  // "答" belongs to the second question; the half answer has not returned.
  expect(await stored()).toEqual(['再问', '答', '问']);
});

test('an edit takes back the chosen question, and its end restores all as it was', async () => {
  await ask('甲', textEvent('答甲'));
  await ask('乙', textEvent('答乙'));
  // Leaves "乙" as the last message, so the edit takes out this question alone.
  await conversation.delete(conversation.messages.at(-1)!);
  composed.write('半句');
  composed.addAttachments([photo]);
  conversation.edit(conversation.messages.at(-1)!);
  expect([composed.text, composed.attachments, shown()]).toEqual(['乙', [], ['甲', '答甲']]);
  composed.write('丙');
  conversation.cancelEdit();
  expect([composed.text, composed.attachments, shown()]).toEqual(['半句', [photo], ['甲', '答甲', '乙']]);

  conversation.edit(conversation.messages[0]!);
  await ask('甲甲', textEvent('答'));
  // Sending has already ended the edit and put "半句" back, so this call finds none and cannot
  // return the old turns.
  conversation.cancelEdit();
  expect([conversation.isEditing, composed.text, shown()]).toEqual([false, '半句', ['甲甲', '答']]);
  // The journey keeps the turns that the edit replaced; "答乙" is missing because it was deleted
  // above.
  expect(await stored()).toEqual(['乙', '甲', '甲甲', '答', '答甲']);

  conversation.edit(conversation.messages[0]!);
  // Clearing ends the edit and restores the draft with its photo, which leaves `cancelEdit`
  // without effect.
  conversation.clear();
  conversation.cancelEdit();
  expect([composed.text, composed.attachments, shown()]).toEqual(['半句', [photo], []]);
  composed.clear();
  await ask('丁', textEvent('答'));
  conversation.edit(conversation.messages[0]!);
  conversation.clear();
  // The input field was empty before this edit, so there is no draft to restore and the question
  // stays in it.
  expect([composed.text, shown()]).toEqual(['丁', []]);
});

test('a failed turn is asked again in its own place, with its photos, also in the journey', async () => {
  model.answers = [[textEvent('惯性'), broken]];
  await conversation.send('看图', [photo]);
  await vi.waitFor(() => expect(conversation.answering).toBeNull());
  const reply = conversation.messages.at(-1)!;
  expect([conversation.textOf(reply), conversation.failureOf(reply)]).toEqual(['惯性', '超时']);
  await ask('后来', textEvent('好'));

  // What had come stays until there is more.
  const worse = slowAnswer();
  await conversation.retry(reply);
  // One character is not longer than the two of "惯性" from the first try, so the old text stays and
  // the wait goes on.
  await worse.give('惯');
  draw();
  expect([conversation.textOf(reply), conversation.failureOf(reply)]).toEqual(['惯性', null]);
  expect(conversation.isWaiting).toBe(true);
  conversation.stop();
  // Stopping the new try brings back the old failure along with the old text.
  expect([conversation.textOf(reply), conversation.failureOf(reply)]).toEqual(['惯性', '超时']);

  model.answers = [[textEvent('图')]];
  await conversation.retry(reply);
  await vi.waitFor(() => expect(conversation.answering).toBeNull());
  expect(shown()).toEqual(['看图', '图', '后来', '好']);
  expect(conversation.failureOf(reply)).toBeNull();
  // An empty object matches any object, but the lengths count: two messages, the first with two
  // parts.
  expect(model.asked.at(-1)).toMatchObject({ road: 'image', messages: [{ content: [{}, { text: '看图' }] }, {}] });
  expect(await stored()).toEqual(['后来', '图', '好', '看图']);
  const [question] = await journey.searchMessagesByDateRangeAndKeyword({ keyword: '看图' });
  expect(question!.attachments).toHaveLength(1);
});

test('where the backend has ended the sign-in, "重试" leads to the login, and who signs in there is answered', async () => {
  const signIn = async () => {
    // The number tells answers refused under the old sign-in from those refused under the new one.
    account.session++;
    return true;
  };
  // The first call resolves to false, as when the student leaves the login without signing in.
  const account = { session: 1, signInAgain: vi.fn(signIn).mockResolvedValueOnce(false) };
  world.put(AccountSession, account);
  await ask('一', signInRefused);
  await ask('二', signInRefused);
  const [, first, , second] = conversation.messages;
  expect([conversation.textOf(second!), conversation.failureOf(second!)]).toEqual(['', signInFailure]);
  await conversation.retry(second!);
  // The login was opened once, and the model has still been asked only the two original questions.
  expect([account.signInAgain.mock.calls.length, model.asked.length]).toEqual([1, 2]);
  // The second answer goes first: its retry signs in and raises the session to 2. The first was
  // refused under session 1, so its retry asks at once.
  for (const [answer, text] of [
    [second!, '乙'],
    [first!, '甲'],
  ] as const) {
    model.answers = [[textEvent(text)]];
    await conversation.retry(answer);
    await vi.waitFor(() => expect(conversation.answering).toBeNull());
  }
  // What was refused before the new sign-in has not ended it.
  expect(account.signInAgain).toHaveBeenCalledTimes(2);
  expect(shown()).toEqual(['一', '甲', '二', '乙']);
});

test('a silent backend ends the wait, but not while the question is still on its way', async () => {
  // `setTimeout` stays real, since the script below needs it to move the clock while it waits.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  model.answers = [
    async function* () {
      for (let part = 0; part < 3; part++) {
        // Three waits of 50 seconds make 150, yet an upload event after each keeps the turn alive;
        // 60 seconds of silence then end it.
        vi.advanceTimersByTime(50_000);
        yield { type: 'upload' };
      }
      // Moves the clock only after the script has reached the promise below, which never resolves.
      setTimeout(() => vi.advanceTimersByTime(60_000));
      await new Promise(() => {});
    },
  ];
  await conversation.send('看图', [photo]);
  await vi.waitFor(() => expect(conversation.answering).toBeNull());
  const reply = conversation.messages.at(-1)!;
  expect(conversation.textOf(reply)).toBe('');
  expect(conversation.failureOf(reply)).toBe('连接服务器超时，请检查网络连接后重试。');
});

test('the next student finds nothing of the last one', async () => {
  await ask('甲', textEvent('答甲'));
  const answer = slowAnswer();
  await conversation.send('乙', []);
  composed.write('半句');
  composed.addAttachments([photo]);
  // The student leaves while an answer grows and a draft with a photo is waiting: all of it has to
  // go, and the late piece must not return.
  world.find(EventService).emit(new StudentLeftEvent());
  await answer.give('迟到');
  expect([conversation.answering, shown(), composed.text, composed.attachments]).toEqual([null, [], '', []]);

  world.put(StudentLogin, { checkPermission: async () => false });
  composed.write('丙');
  await conversation.send('丙', []);
  // A refused question stays in the input field, because the field is emptied only when a turn
  // begins.
  expect([shown(), composed.text]).toEqual([[], '丙']);
});
