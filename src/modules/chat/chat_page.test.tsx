/*
 * Drives the chat page in a real browser, with a scripted `TestModel` under the real
 * `DashScopeService` and `QwenProvider`. A test mostly fills the history with `talk`, opens
 * '/chat', sends questions through the page or `ChatConversation`, and then measures places on the
 * screen or reads what stands there. `growingAnswer` lets it decide when a piece arrives and when
 * the answer ends. The history has to be set before the page opens, and `model.answers` before the
 * question that uses them is sent. World, model and provider are made anew for each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser, userEvent } from 'vitest/browser';
import { DashScopeService } from '@/ai/dash_scope_service';
import { QwenProvider } from '@/ai/qwen_provider';
import { StudentLogin } from '@/ai/student_login';
import { clock } from '@/base/clock';
import { navigator } from '@/core/navigator';
import { ChatMessage, MessageOrigin } from '@/models/chat_message';
import type { ValueMap } from '@/models/map_values';
import { GenerateNoteController } from '@/modules/note/create/generate_note_controller';
import { TestModel, textEvent } from '@/testing/test_model';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { page } from './chat_page';
import { ChatConversation } from './conversation/chat_conversation';
import { MessageSelectionController } from './conversation/message_selection_controller';
import { drawAnew } from './conversation/welcome_suggestions';

let world: TestScreen;
let model: TestModel;
let provider: QwenProvider;

beforeEach(async () => {
  world = await testScreen({ stores: true, pages: { '/chat': page, '/notes': '' } });
  // Sending must not stop at a login, so the permission is granted at once.
  world.put(StudentLogin, { checkPermission: async () => true });
  model = new TestModel();
  provider = world.put(QwenProvider, new QwenProvider(new DashScopeService(model)));
  // The chat opens above this page, so closing it leaves a page to be on.
  navigator.toNamed('/notes');
});

const button = (name: string) => browser.getByRole('button', { name, exact: true });
const message = (text: string) => browser.getByRole('article').filter({ hasText: text });
/**
 * The press lasts 600 ms, long enough to count as a long press, which opens the menu of a message.
 */
const hold = (text: string) => browser.getByText(text).last().click({ delay: 600 });
/** Also fonts that come late move what is on the screen. */
const settle = async () => {
  await new Promise((resolve) => setTimeout(resolve, 300));
  await document.fonts.ready;
};
/**
 * Found by its place in the tree: an article lies in the element with all messages, and that one
 * in the element that scrolls. A further wrapper in the page would break this.
 */
const scroller = () => browser.getByRole('article').first().element().parentElement!.parentElement!;
/**
 * Rounded because `scrollTop` can be a fraction while the two heights are whole numbers.
 */
const toEnd = () => Math.round(scroller().scrollHeight - scroller().clientHeight - scroller().scrollTop);
const topOf = (text: string) => browser.getByText(text).first().element().getBoundingClientRect().top;

/**
 * Blank lines part them, so Markdown makes a paragraph of each, and a test can look for one by its
 * number, such as '惯性的第20段'.
 */
const paragraphs = (name: string, count: number) =>
  Array.from(
    { length: count },
    (_, index) => `${name}的第${index + 1}段，物体保持原来的运动状态，直到有外力迫使它改变。`,
  ).join('\n\n');

/** So many questions with their answers. */
function talk(turns: number): void {
  const answer = (text: string) => new ChatMessage({ ...ChatMessage.llm(), origin: MessageOrigin.llm, text });
  // Turns count from 1: `talk(2)` gives 问题1。, 回答1, 问题2。, 回答2. The full stop after the number keeps
  // a search for '问题1。' from finding '问题12。'.
  provider.history = Array.from({ length: turns }, (_, index) => index + 1).flatMap((turn) => [
    ChatMessage.user(`问题${turn}。`, []),
    answer(paragraphs(`回答${turn}`, 5)),
  ]);
}

/** The next answer in a long conversation, of which the test hands out the pieces. */
function growingAnswer() {
  // The pieces wait here until the model's stream fetches them. `wake` does nothing at first, so a
  // piece written before the stream waits is simply found in the list.
  const waiting: ValueMap[] = [];
  let wake = () => {};
  let isWhole = false;
  model.answers = [
    async function* () {
      // Pieces still waiting when `end` is called are handed out before the stream closes. Nothing
      // can slip in between the look at the list and the setting of `wake`, as no `await` lies
      // between them.
      while (!isWhole || waiting.length > 0) {
        if (waiting.length > 0) yield waiting.shift()!;
        else
          await new Promise<void>((resolve) => {
            wake = resolve;
          });
      }
    },
    [textEvent('到目前为止的摘要')],
  ];
  return {
    write: (text: string) => {
      waiting.push(textEvent(text));
      wake();
    },
    end: () => {
      // The flag comes before the wake-up, and the wake-up is needed: a stream that waits for a
      // piece would otherwise never look at the flag.
      isWhole = true;
      wake();
    },
  };
}

test('the end of the conversation stays in sight until the student scrolls up, and again after the next question', async () => {
  talk(30);
  navigator.toNamed('/chat');
  await expect.element(message('回答30')).toBeVisible();
  await vi.waitFor(() => expect(toEnd()).toBe(0));
  await settle();
  const answer = growingAnswer();
  const conversation = world.find(ChatConversation);
  await conversation.send('什么是惯性？', []);
  await expect.element(browser.getByRole('progressbar')).toBeInViewport();
  answer.write(paragraphs('惯性', 30));
  await expect.element(browser.getByText('惯性的第30段')).toBeInViewport();
  await vi.waitFor(() => expect(toEnd()).toBe(0));

  // Far enough from the end that the page has to stop following it.
  scroller().scrollBy({ top: -300 });
  await settle();
  const place = topOf('惯性的第20段');
  // The blank line in front begins a new paragraph, so the text being watched does not change and
  // only what is below it grows.
  answer.write(`\n\n${paragraphs('力', 30)}`);
  await expect.element(browser.getByText('力的第30段')).toBeInTheDocument();
  await settle();
  expect(topOf('惯性的第20段')).toBe(place);

  // The answer goes on while the chat is closed.
  navigator.topPage!.close();
  await expect.element(message('什么是惯性')).not.toBeInTheDocument();
  answer.write('\n\n还有一段');
  navigator.toNamed('/chat');
  // The stop button shows that the same answer is still running after the page was opened anew.
  await expect.element(button('停止')).toBeVisible();
  await expect.element(browser.getByText('还有一段')).toBeInViewport();
  // Scrolled up once more, so that the next question has to bring the end back into sight by
  // itself.
  scroller().scrollBy({ top: -300 });
  answer.end();
  await expect.element(button('清空对话')).toBeInTheDocument();
  // A stream whose first piece never comes keeps the progress sign on the screen for as long as
  // the test looks. Only `stop` below ends the waiting.
  model.answers = [() => ({ [Symbol.asyncIterator]: () => ({ next: () => new Promise(() => {}) }) })];
  await conversation.send('还有呢？', []);
  await expect.element(browser.getByRole('progressbar')).toBeInViewport();
  conversation.stop();
});

test('a screen reader hears a finished answer once and whole, and a stopped one not at all', async () => {
  talk(1);
  navigator.toNamed('/chat');
  await expect.element(message('回答1')).toBeVisible();
  const spoken: string[] = [];
  const status = scroller().parentElement!.querySelector('[role=status]')!;
  const observer = new MutationObserver(() => spoken.push(status.textContent!));
  // Watched only after the page is drawn, so the messages of the history don't count. Each
  // recorded change adds an entry, so an answer announced piece by piece would show up as several.
  observer.observe(status, { childList: true, characterData: true, subtree: true });
  const conversation = world.find(ChatConversation);

  const stopped = growingAnswer();
  await conversation.send('什么是力？', []);
  stopped.write('力是');
  await expect.element(message('力是')).toBeVisible();
  conversation.stop();

  const answer = growingAnswer();
  await conversation.send('面积？', []);
  answer.write('**三角形**的面积');
  await expect.element(message('三角形的面积')).toBeVisible();
  answer.write('是 $S=\\frac{1}{2}ah$。');
  answer.end();
  await expect.element(button('清空对话')).toBeVisible();
  // Expected without Markdown signs and with the formula as plain text. '力是' is missing because
  // that answer was stopped.
  expect(spoken).toEqual(['三角形的面积是 S=1/2ah。']);
  observer.disconnect();
});

test('while an answer grows, messages off the screen are not drawn, and nothing that is being read moves', async () => {
  talk(30);
  navigator.toNamed('/chat');
  await expect.element(message('回答30')).toBeVisible();
  await settle();
  const answer = growingAnswer();
  await world.find(ChatConversation).send('什么是惯性？', []);
  answer.write(paragraphs('惯性', 30));
  await expect.element(browser.getByText('惯性的第30段')).toBeInViewport();
  await settle();
  // With this option `checkVisibility` is also false for an element whose drawing the browser
  // skips through `content-visibility: auto`. Being in the document is not enough.
  const isDrawn = (text: string) =>
    browser.getByText(text).first().element().checkVisibility({ contentVisibilityAuto: true });
  expect(isDrawn('回答26的第1段')).toBe(false);
  // The room held for messages that are not drawn must equal their real height, or the page would
  // jump when they are drawn. Drawing all of them by force therefore may not change the height.
  // Reading `scrollHeight` makes the browser lay out at once, so no waiting is needed.
  const height = scroller().scrollHeight;
  const drawAll = document.head.appendChild(document.createElement('style'));
  drawAll.textContent = 'article { content-visibility: visible !important }';
  expect(scroller().scrollHeight).toBe(height);
  drawAll.remove();

  // Up to messages that are drawn only now, and on to the end of the answer.
  while (browser.getByText('问题18。').elements().length === 0) {
    // In steps of one frame, as earlier messages are only added while the student scrolls up.
    scroller().scrollTop -= 400;
    await new Promise(requestAnimationFrame);
  }
  await settle();
  // The first message whose top lies more than 100 pixels down, so its beginning is on the screen
  // and its place can be compared.
  const read = [...scroller().querySelectorAll('article')].find(
    (article) => article.getBoundingClientRect().top > 100,
  )!;
  const place = read.getBoundingClientRect().top;
  const places = new Set<number>();
  let isReading = true;
  // Notes the place in every frame, not just at the end. A set keeps equal values once, so a jump
  // that lasts a single frame leaves a second value and fails the test.
  const watch = () => {
    places.add(read.getBoundingClientRect().top);
    if (isReading) requestAnimationFrame(watch);
  };
  watch();
  answer.write(`\n\n${paragraphs('力', 30)}`);
  await expect.element(browser.getByText('力的第30段')).toBeInTheDocument();
  answer.end();
  await expect.element(button('清空对话')).toBeInTheDocument();
  await settle();
  isReading = false;
  expect([...places]).toEqual([place]);
  // Drawing is skipped only while an answer grows; afterwards this message is drawn again.
  expect(isDrawn('回答26的第1段')).toBe(true);
});

test('an answer that is stopped shows no half formula and no open signs', async () => {
  const answer = growingAnswer();
  navigator.toNamed('/chat');
  const conversation = world.find(ChatConversation);
  await conversation.send('面积？', []);
  // Breaks off inside bold text and inside a formula, so `**`, `$` and the braces of the fraction
  // are all left open.
  answer.write('设边长，**面积是 $S=\\frac{1}');
  await expect.element(browser.getByText('面积是', { exact: true })).toBeVisible();
  conversation.stop();
  await expect.element(button('清空对话')).toBeVisible();
  // After the words no star, dollar sign or backslash may follow, neither from the bold text nor
  // from the formula.
  expect(message('设边长').element().textContent).toMatch(/设边长，面积是(?!.*[*$\\])/);
});

test('earlier messages come when the student scrolls up, and move nothing that is being read', async () => {
  talk(30);
  navigator.toNamed('/chat');
  await expect.element(message('回答30')).toBeVisible();
  await settle();
  // At first only the newest messages are in the document, though the history has 30 turns.
  expect(browser.getByText('问题12。').elements()).toHaveLength(0);
  while (browser.getByText('人人都应该拥有').elements().length === 0) {
    const read = scroller().querySelector('article')!;
    scroller().scrollTop = 0;
    // Measured after the jump to the top, which moves the message itself, and before the page can
    // react to it. What changes from here on comes from the messages added above.
    const place = read.getBoundingClientRect().top;
    await vi.waitFor(() => expect(scroller().querySelector('article')).not.toBe(read));
    await settle();
    // A small tolerance, since heights can be fractions of a pixel.
    expect(Math.abs(read.getBoundingClientRect().top - place)).toBeLessThan(3);
  }
  // Each question stands there once: none was left out or added twice while the parts came.
  expect(browser.getByText(/^问题/).elements()).toHaveLength(30);
});

test('only what is possible with a message stands in its menu', async () => {
  talk(2);
  navigator.toNamed('/chat');
  await expect.element(message('回答2')).toBeVisible();
  await settle();
  // Only the last question can be edited and only answers can be deleted; the greeting, like an
  // earlier question, offers neither.
  const menus: [string, string[]][] = [
    ['问题2。', ['编辑', '添加到笔记', '复制', '多选模式']],
    ['回答2的第5段', ['添加到笔记', '删除', '复制', '多选模式']],
    ['回答1的第5段', ['添加到笔记', '删除', '复制', '多选模式']],
    ['问题1。', ['添加到笔记', '复制', '多选模式']],
    ['人人都应该拥有', ['添加到笔记', '复制', '多选模式']],
  ];
  for (const [text, entries] of menus) {
    await hold(text);
    const items = browser.getByRole('menuitem');
    await expect.element(items.first()).toBeVisible();
    expect(items.elements().map((item) => item.textContent)).toEqual(entries);
    await navigator.back();
    await expect.element(items.first()).not.toBeInTheDocument();
  }

  // The same without a finger.
  await settle();
  // Enter opens the menu with its first entry in focus. One step down leads to '删除', the second
  // entry for an answer, and the button of that name then confirms it.
  (message('回答2').getByRole('button', { name: '消息操作' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(browser.getByRole('menuitem', { name: '添加到笔记' })).toHaveFocus();
  await settle();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await button('删除').click();
  await expect.element(message('回答2')).not.toBeInTheDocument();
  await expect.element(message('问题2。')).toBeVisible();
  await button('清空对话').click();
  await expect.element(message('问题2。')).not.toBeInTheDocument();
});

test('picked messages are counted, and the last one to go ends the picking', async () => {
  talk(1);
  navigator.toNamed('/chat');
  await expect.element(message('回答1')).toBeVisible();
  await settle();
  const place = topOf('问题1。');
  await hold('问题1。');
  await browser.getByRole('menuitem', { name: '多选模式' }).click();
  await expect.element(browser.getByText('已选择 1 项')).toBeVisible();
  // The bar that replaces the text box must not shift the messages.
  expect(topOf('问题1。')).toBe(place);
  await browser.getByText('回答1的第2段').click();
  await expect.element(browser.getByText('已选择 2 项')).toBeVisible();
  // The greeting can't be picked. If it counted, one message would still be picked after the two
  // below are let go, and the text box would not come back.
  await browser.getByText('人人都应该拥有').click();
  for (const text of ['问题1。', '回答1的第2段']) await browser.getByText(text).click();
  await expect.element(browser.getByRole('textbox')).toBeVisible();

  await hold('问题1。');
  await browser.getByRole('menuitem', { name: '多选模式' }).click();
  await expect.element(browser.getByText('已选择 1 项')).toBeVisible();
  // Going back ends the picking first and leaves the chat open.
  await navigator.back();
  await expect.element(browser.getByRole('textbox')).toBeVisible();
});

test('a note of picked messages has them as they were said, though the clock was set back in between', async () => {
  const makeNote = vi.fn<GenerateNoteController['createNoteFromChatMessages']>().mockResolvedValue(true);
  world.put(GenerateNoteController, { createNoteFromChatMessages: makeNote });
  world.now = clock.now();
  talk(1);
  const earlier = provider.history;
  // One day back, so the messages made next are dated before those already there, though they
  // stand after them.
  world.setClock(new Date(world.now.getTime() - 86_400_000));
  talk(1);
  provider.history = [...earlier, ...provider.history.slice(1)];
  navigator.toNamed('/chat');
  const said = world.find(ChatConversation).messages;
  const selection = world.find(MessageSelectionController);
  // Picked from last to first, so neither the order of picking nor the dates give the expected
  // result, only the order in the conversation. The copy is needed because `reverse` changes its
  // array in place.
  for (const message of [...said].reverse()) selection.toggleMessageSelection(message);
  await button('添加到笔记').last().click();
  await vi.waitFor(() => expect(makeNote).toHaveBeenCalledWith(said, { initialTitle: undefined }));
});

test('a failure stands below what came, and a new conversation begins with other proposals', async () => {
  // A fixed draw makes the proposals predictable. They have to be drawn again afterwards, because
  // an earlier draw did not use this value.
  vi.spyOn(Math, 'random').mockReturnValue(0);
  drawAnew();
  navigator.toNamed('/chat');
  await button('如何提高英语口语水平？').click();
  // A tap on a proposal only fills the text box; sending is a step of its own.
  await expect.element(browser.getByRole('textbox')).toHaveValue('如何提高英语口语水平？');
  // The first answer fails after one piece, the second is for '重试'.
  model.answers = [[textEvent('多听'), { error: true, content: '服务暂不可用' }], [textEvent('多听多说')]];
  await button('发送消息').click();
  await expect.element(browser.getByRole('alert')).toBeVisible();
  await expect.element(browser.getByText('多听', { exact: true })).toBeVisible();
  await button('重试').click();
  await expect.element(browser.getByText('多听多说')).toBeVisible();
  expect(browser.getByRole('alert').elements()).toHaveLength(0);
  // Trying again replaces the broken answer and does not repeat the question.
  expect(message('如何提高英语口语水平？').elements()).toHaveLength(1);

  await button('关闭').click();
  await expect.element(browser.getByText('长按消息，更多可选操作')).not.toBeInTheDocument();
  await expect.element(button('添加到笔记')).toBeVisible();
  model.answers = [[{ error: true, content: '服务暂不可用' }]];
  await world.find(ChatConversation).send('还有呢？', []);
  await expect.element(browser.getByRole('alert')).toBeVisible();
  // The search covers the whole page, so the earlier answer, which did have the button, no longer
  // shows it either.
  expect(button('添加到笔记').elements(), 'of nothing no note can be made').toHaveLength(0);
  // A value near the other end of the range, so the draw after clearing can't give the same
  // proposals as 0 did.
  vi.spyOn(Math, 'random').mockReturnValue(0.99);
  await button('清空对话').click();
  await expect.element(button('如何提高学习专注力？')).toBeVisible();
});
