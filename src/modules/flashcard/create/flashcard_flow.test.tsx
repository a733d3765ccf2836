/*
 * Runs the whole way of a note's flashcards in a browser: asking for them, waiting, preview,
 * saving, deleting and coming back to unsaved ones. The stores are real enough to be queried and
 * even given a trigger, while the model is replaced by a stream that stays silent until the test
 * answers it. So a test decides which request ends when, and can leave a page in between. Results
 * are checked on the screen, in the store and in the count of unsaved cards.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser } from 'vitest/browser';
import { QwenProvider } from '@/ai/qwen_provider';
import { StudentLogin } from '@/ai/student_login';
import { navigator } from '@/core/navigator';
import { NoteProvider } from '@/data/note/note_provider';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { NoteFormat } from '@/models/note_model';
import { newNote } from '@/testing/records';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { storedTags } from '@/testing/test_stores';
import { FlashcardFlow } from './flashcard_flow';
import { FlashcardManagerController } from './flashcard_manager_controller';
import { countUnsavedCards } from './unsaved_cards';

/**
 * One readable card. Question and answer both contain the name, so a test can find either on the
 * screen by it.
 */
const card = (name: string) => `#CARD-QA\n#Q: ${name}是什么？\n#A: ${name}的答案\n\n`;

let world: TestScreen;
let cards: FlashcardProvider;
let noteId: number;
/** Answers the requests in their order, each when its turn has come. */
let answers: ((text: string) => void)[];
const prompts: string[] = [];

beforeEach(async () => {
  world = await testScreen({ stores: true });
  cards = world.find(FlashcardProvider);
  answers = [];
  prompts.length = 0;
  world.put(QwenProvider, {
    // The prompt and its resolver are pushed in one synchronous step, so `answers[n]` belongs to
    // `prompts[n]`. The stream yields one text, the whole answer, and hangs until a test calls the
    // resolver.
    async *generateStream(prompt: string) {
      prompts.push(prompt);
      yield await new Promise<string>((resolve) => answers.push(resolve));
    },
  });
  world.put(StudentLogin, { checkPermission: async () => true });
  const { 物理: physics } = await storedTags();
  // The marks within the sentence must not reach the model: the first test expects the sentence in
  // the prompt without them.
  const content = '物体hp^h-17^没有受到外力作用hs^h-17^。';
  const note = newNote({ content, format: NoteFormat.markdown, tags: [physics!] });
  noteId = (await world.find(NoteProvider).saveNote(note))!;
  // The page under all others. When its text is visible again, the pages that the flow opened
  // above it are out of the way.
  world.show(<p>笔记页</p>);
});

/**
 * Pages and dialogs lie over each other with buttons of the same name; the last one is taken for
 * the topmost. `exact` keeps 保存 from fitting a longer name that contains it.
 */
const button = (name: string) => browser.getByRole('button', { name, exact: true }).last();
const title = (text: string | RegExp) => browser.getByRole('heading', { level: 1, name: text });
/**
 * Sorted, so that comparisons don't depend on the order in which the store lists the cards.
 */
const questions = async () => (await cards.getNoteFlashcards(noteId)).map(({ question }) => question).sort();

/**
 * Returns only when the request has reached the fake model. Without that wait, a test could call
 * `answers[n]` before it exists. It needs the dialog with 生成题卡 to open, so it can't be used where
 * the flow goes straight to a waiting page.
 */
async function generate(passage?: string): Promise<void> {
  const before = answers.length;
  await FlashcardFlow.start(noteId, passage);
  await button('生成题卡').click();
  await expect.poll(() => answers.length).toBe(before + 1);
}

test('each card is stored once, and what is removed is gone everywhere', async () => {
  await generate();
  expect(prompts[0]).toContain('物体没有受到外力作用。');
  answers[0]!(card('惯性') + card('质量') + card('速度'));
  await title('题卡预览').click();
  // The last card's button, that of 速度, opens the question; the second click hits the button of
  // the same name in the dialog.
  await button('删除').click();
  await button('删除').click();
  await expect.element(browser.getByText('速度的答案')).not.toBeInTheDocument();

  const save = button('保存').element() as HTMLElement;
  save.click();
  // Both clicks fall into one turn, before the first save can end. Two stored cards, not four,
  // show that the second click adds nothing.
  save.click();
  await expect.element(title('我的题卡 (2 道题)')).toBeVisible();
  expect(await questions()).toEqual(['惯性是什么？', '质量是什么？']);
  const { 物理: physics } = await storedTags();
  expect((await cards.getNoteFlashcards(noteId))[0]!.subjectTagId).toBe(physics!.id);

  await navigator.back();
  await expect.element(title('题卡预览')).toBeVisible();
  // The preview still lies below the list, and its cards are stored by now. Deleting here has to
  // reach the store, and saving once more must not add 惯性 a second time.
  await button('删除').click();
  await button('删除').click();
  await expect.poll(questions).toEqual(['惯性是什么？']);
  await button('保存').click();
  await expect.element(title('我的题卡 (1 道题)')).toBeVisible();
  expect(await questions()).toEqual(['惯性是什么？']);

  // The preview below shows no card that was deleted above it.
  await expect.element(button('解题思路')).toBeVisible();
  await button('删除').click();
  await button('删除').click();
  await expect.poll(questions).toEqual([]);
  await navigator.back();
  await expect.element(browser.getByText('没有生成任何题卡')).toBeVisible();
});

// Requests overlap here, and pages are left while something is still running. A late end may show
// a message, but must neither open a page over the student's present one nor close it.
test('what ends late opens and closes nothing', async () => {
  await generate();
  await expect.element(title('题卡生成中')).toBeVisible();
  await navigator.back();
  await generate('只有这一段');
  expect(prompts[1]).toMatch(/"""\n只有这一段\n"""/);
  // The first request is refused while the second is still awaited, so the message appears and the
  // waiting page stays.
  answers[0]!('抱歉，我做不到。');
  await expect.element(browser.getByText('无法生成题卡，请稍后再试')).toBeVisible();
  await expect.element(title('题卡生成中')).toBeVisible();
  answers[1]!(card('惯性') + card('质量'));
  await expect.element(title('题卡预览')).toBeVisible();

  // Who doesn't wait finds the new cards in place of the refused ones.
  await button('重新生成').click();
  await expect.element(browser.getByRole('dialog', { name: 'AI将按照如下内容生成题卡' })).toBeVisible();
  await button('生成题卡').click();
  await expect.element(title('题卡生成中')).toBeVisible();
  await expect.poll(() => answers.length).toBe(3);
  await navigator.back();
  const reading = Promise.withResolvers<number[]>();
  // Holds back one read of the notes. The count below has to reach 3 while that read is still
  // pending, so the cards must be kept before it ends. It is 3 and not 5, because the two refused
  // cards have given way.
  vi.spyOn(world.find(NoteProvider), 'getLostNoteIds').mockReturnValueOnce(reading.promise);
  answers[2]!(card('力') + card('功') + card('能'));
  await expect.poll(() => countUnsavedCards(noteId), { message: 'the application may end here' }).toBe(3);
  reading.resolve([]);
  await expect.element(browser.getByText('笔记页')).toBeVisible();

  await FlashcardFlow.viewUnsavedCards(noteId);
  await title('未保存的题卡').click();
  const store = cards.saveFlashcards.bind(cards);
  const slowly = Promise.withResolvers<void>();
  // Saving starts only when `slowly` resolves, which is after the student has gone back.
  vi.spyOn(cards, 'saveFlashcards').mockImplementation((saved) => slowly.promise.then(() => store(saved)));
  await button('保存').click();
  await navigator.back();
  slowly.resolve();
  await expect.poll(questions).toHaveLength(3);
  await expect.element(browser.getByText('笔记页')).toBeVisible();
  // Only the notes page is open: the late save has not brought up the list of saved cards.
  expect(navigator.entries.filter(({ isOpen }) => isOpen)).toHaveLength(1);
});

test('who has left cards that are being written comes back to them, and hears when they are there', async () => {
  await generate();
  await navigator.back();
  await FlashcardFlow.start(noteId);
  await expect.element(title('题卡生成中')).toBeVisible();
  // Covers the waiting page with another one; asking again must bring the waiting page to the top.
  const other = navigator.to({ view: () => <p>上面的页</p> });
  await FlashcardFlow.start(noteId);
  expect(navigator.topPage?.name).toBe('FlashcardWaitingPage');
  other.close();
  await navigator.back();
  await FlashcardFlow.start(noteId);
  // The second call must not open another waiting page, since a single step back has to reach the
  // notes page.
  await FlashcardFlow.start(noteId);
  await navigator.back();
  await expect.element(browser.getByText('笔记页')).toBeVisible();
  expect(navigator.entries.filter(({ isOpen }) => isOpen)).toHaveLength(1);
  answers[0]!(card('惯性') + card('质量'));
  await expect.element(browser.getByText('2 道题卡已生成')).toBeVisible();
  // All those starts came back to the one request that was running.
  expect(prompts).toHaveLength(1);
  await button('查看').click();
  await expect.element(title('未保存的题卡')).toBeVisible();
  await expect.element(browser.getByText('共 2 道题')).toBeVisible();

  // Those that are asked for now are others.
  await navigator.back();
  await generate();
  answers[1]!(card('速度'));
  await expect.element(title('题卡预览')).toBeVisible();
});

test('cards that were left unsaved wait for the student, until they are saved, given up or replaced', async () => {
  const leave = async () => {
    await navigator.back();
    await expect.element(browser.getByText('笔记页')).toBeVisible();
  };
  await generate();
  answers[0]!(card('惯性') + card('质量'));
  await title('题卡预览').click();
  await leave();

  // The next cards are about what was asked for, and those that are refused last until there are others.
  await generate('只有这一段');
  // The preview shows this one card alone, although two from the first request are still unsaved.
  answers[1]!(card('速度'));
  await expect.element(browser.getByText('共 1 道题')).toBeVisible();
  await button('重新生成').click();
  await button('生成题卡').click();
  await expect.poll(() => answers.length).toBe(3);
  // Two of the first request and the refused 速度, which counts until its replacement arrives.
  expect(countUnsavedCards(noteId)).toBe(3);
  answers[2]!(card('力'));
  await expect.element(browser.getByText('力的答案')).toBeVisible();
  await leave();

  await FlashcardFlow.viewUnsavedCards(noteId);
  // 惯性, 质量 and 力: the new card took the place of 速度 only, and left those of the other request
  // alone.
  await expect.element(browser.getByText('共 3 道题')).toBeVisible();
  expect(browser.getByText('速度的答案').elements()).toEqual([]);
  await button('保存').click();
  await expect.element(title('我的题卡 (3 道题)')).toBeVisible();
  await navigator.back();
  // The second step back: one leaves the saved cards, the other the page below them.
  await leave();
  expect(countUnsavedCards(noteId)).toBe(0);

  await generate();
  answers[3]!(card('功'));
  await title('题卡预览').click();
  await leave();
  await FlashcardFlow.viewUnsavedCards(noteId);
  await button('放弃').click();
  await expect.element(browser.getByText('笔记页')).toBeVisible();
  expect(countUnsavedCards(noteId)).toBe(0);
});

test('cards that can not be read are counted, also where there are no others and where nobody waited', async () => {
  // A card without an answer, which is what makes it unreadable.
  const unreadable = '#CARD-QA\n#Q: 只有问题？\n\n';
  await generate();
  answers[0]!(unreadable + card('惯性') + card('质量') + card('速度'));
  await expect.element(browser.getByText('4 道题中有 1 道未能识别')).toBeVisible();
  await expect.element(browser.getByText('共 3 道题')).toBeVisible();

  // The refused cards last until there are others.
  await button('重新生成').click();
  await button('生成题卡').click();
  await expect.poll(() => answers.length).toBe(2);
  answers[1]!(unreadable + unreadable);
  await expect.element(browser.getByText('2 道题中有 2 道未能识别')).toBeVisible();
  await expect.element(button('保存')).toBeDisabled();
  // An answer without a single readable card replaces nothing, so the three from before remain.
  expect(countUnsavedCards(noteId)).toBe(3);
  await button('重新生成').click();
  await button('生成题卡').click();
  await expect.poll(() => answers.length).toBe(3);
  await navigator.back();
  answers[2]!(unreadable + card('力'));
  // One readable card is enough to replace the three. The number of unreadable ones is kept with
  // it, as the message below appears only when the cards are opened later.
  await expect.poll(() => countUnsavedCards(noteId)).toBe(1);
  await FlashcardFlow.viewUnsavedCards(noteId);
  await expect.element(browser.getByText('2 道题中有 1 道未能识别')).toBeVisible();
});

test('cards that are saved together are listed in their order', async () => {
  const made = ['一', '二', '三'].map((question, second) => {
    const updateTime = new Date(2027, 0, 1, 0, 0, second);
    const type = FlashcardType.questionAnswer;
    return new FlashcardModel({ noteId, type, question, answer: '答', isAutoGenerated: true, updateTime });
  });
  await new FlashcardManagerController(noteId).saveCards(made);
  // Reads the store directly, because `questions` sorts: it would give 一, 三, 二 and hide the real
  // order.
  expect((await cards.getNoteFlashcards(noteId)).map(({ question }) => question)).toEqual(['一', '二', '三']);
});

test('cards that can not be stored stay in the preview, and saved ones that can not be read are not called missing', async () => {
  world.expectedErrors = /保存闪卡失败|加载题卡失败/;
  await generate();
  answers[0]!(card('惯性') + card('质量'));
  await title('题卡预览').click();
  const database = await cards.ready;
  // Refuses only the second card, while 惯性 could be stored. The empty list expected after the
  // click shows that a save keeps all of its cards or none.
  await database.execute(
    "CREATE TRIGGER full BEFORE INSERT ON Flashcard WHEN NEW.question LIKE '质量%' BEGIN SELECT RAISE(ABORT, 'full'); END",
  );
  await button('保存').click();
  await expect.element(browser.getByText('题卡保存失败，请重试')).toBeVisible();
  expect(await questions()).toEqual([]);
  await database.execute('DROP TRIGGER full');
  await button('保存').click();
  await expect.element(title('我的题卡 (2 道题)')).toBeVisible();

  // One read fails although two cards are stored. The student must hear of the failure, and not
  // that there are no cards yet.
  vi.spyOn(cards, 'getNoteFlashcards').mockRejectedValueOnce(new Error('磁盘'));
  await FlashcardFlow.viewCards(noteId);
  await expect.element(browser.getByText(/加载题卡失败/)).toBeVisible();
  expect(browser.getByText(/尚未为这个笔记生成题卡/).query()).toBeNull();
});

test('only the wrong cards, or none of them, are shown as such; without cards, some can be made', async () => {
  await FlashcardFlow.viewMistakeCards(noteId);
  await expect.element(browser.getByText('当前笔记暂无错题记录')).toBeVisible();
  await FlashcardFlow.viewCards(noteId);
  await expect.element(browser.getByRole('dialog', { name: 'AI将按照笔记内容生成题卡' })).toBeVisible();
  // With no kind chosen there is nothing to ask for, so the button is disabled until 问答题 is
  // picked.
  await button('取消全选').click();
  await expect.element(button('生成题卡')).toBeDisabled();
  await browser.getByText('问答题').click();
  await button('生成题卡').click();
  // The full stop right after `qa` shows that no other kind follows in the list.
  await expect.poll(() => prompts[0]).toContain('包含以下题型：qa.');
});
