/*
 * Runs the way of a question in a browser: choosing it from a menu, getting the answer, storing
 * it, reading it again, asking on and deleting it. The stores are real enough to run SQL on, while
 * the model is a mock whose stream each test can replace. Most steps go through the buttons that a
 * student would tap, and the results are then read from the store. Questions are stored some time
 * after the tap, so the tests poll for them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser } from 'vitest/browser';
import { AiInteractionService } from '@/ai/ai_interaction_service';
import { questionBuilders } from '@/ai/question_builders';
import { QwenProvider } from '@/ai/qwen_provider';
import { StudentLogin } from '@/ai/student_login';
import { textStream } from '@/ai/text_stream';
import { Draft } from '@/core/drafts';
import { navigator } from '@/core/navigator';
import { NoteProvider } from '@/data/note/note_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { NoteFormat } from '@/models/note_model';
import { QuestionCategory, QuestionModel } from '@/models/question_model';
import { TagCategory, TagModel } from '@/models/tag_model';
import { MemoryClipboard } from '@/platform/memory_platform';
import { newNote } from '@/testing/records';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { storedTags } from '@/testing/test_stores';
import { SupplementContentCard } from '../panel/supplement_content_card';
import { page as detailPage } from '../panel/supplement_detail_view';
import { SupplementCardType, SupplementItem } from '../panel/supplement_item';
import { askAboutNote } from './ask_about_note';
import { readQuestion } from './asked_question';
import { openQuestionPage } from './open_question_page';
import { SubjectQuestionTemplates } from './subject_question_templates';

/**
 * Its last call holds the prompt, with which the tests check what the model was really asked.
 */
const generateStream = vi.fn<(prompt: string) => AsyncIterable<string>>();
let world: TestScreen;
let store: NoteSupplementProvider;
let notes: NoteProvider;

beforeEach(async () => {
  // Some tests provoke these failures on purpose.
  world = await testScreen({ stores: true, expectedErrors: /(保存|删除)问题失败|读取追问失败/ });
  store = world.find(NoteSupplementProvider);
  notes = world.find(NoteProvider);
  // Makes a new stream for each call. A test that needs another answer overrides just the next
  // call, so that a retry gets this one again.
  generateStream.mockImplementation(() => textStream('因为有 **惯性**。'));
  world.put(QwenProvider, { generateStream });
  world.put(AiInteractionService, new AiInteractionService());
  world.put(StudentLogin, { checkPermission: async () => true });
  world.show(<p>笔记</p>);
});

/**
 * The subject is given as a stored tag, and it decides which menu the note offers.
 */
const saveNote = async (subject: string, content = '物体静止。') => {
  const tags = [(await storedTags())[subject]!];
  return (await notes.saveNote(newNote({ content, format: NoteFormat.markdown, tags })))!;
};
/**
 * With exact, '删除' doesn't match '删除问题'. Where several buttons match, the last one in the document
 * is taken.
 */
const button = (name: string | RegExp) => browser.getByRole('button', { name, exact: true }).last();
const ownWords = browser.getByPlaceholder('请输入问题...');
const unsaved = button(/^未保存的解答/);
/**
 * Zero means that no sheet or dialog is open any more, whatever pages are.
 */
const openSheets = () => navigator.entries.filter(({ isOpen, kind }) => isOpen && kind !== 'page').length;
/**
 * Makes SQLite abort the given kind of change, to test a failing write. The trigger has a fixed
 * name, so allow() must drop it before another can be set.
 */
const refuse = async (change: string) =>
  (await store.ready).execute(`CREATE TRIGGER full BEFORE ${change} BEGIN SELECT RAISE(ABORT, 'full'); END`);
const allow = async () => (await store.ready).execute('DROP TRIGGER full');

test('each subject has its own questions, others for a passage than for the whole note', () => {
  // The first number is for a passage, the second for the whole note.
  const counts = {
    ...{ 数学: [8, 10], 物理: [9, 8], 化学: [10, 9], 生物: [8, 8], 语文: [8, 7], 英语: [5, 6], 历史: [7, 8] },
    ...{ 地理: [8, 8], 思想政治: [7, 7], 物理复习: [5, 6], 科学: [6, 5] },
  };
  for (const [name, expected] of Object.entries(counts)) {
    const tag = new TagModel({ name, category: TagCategory.subject });
    // Must keep the order of the numbers above.
    const menus = [true, false].map((isPassage) => SubjectQuestionTemplates.getQuestionItemsBySubject(isPassage, tag));
    expect(
      menus.map(({ length }) => length),
      name,
    ).toEqual(expected);
    // The first item that needs input is also the last of the menu, so there is exactly one and it
    // stands at the end.
    for (const items of menus) expect(items.findIndex(({ needsInput }) => needsInput)).toBe(items.length - 1);
  }
  expect(SubjectQuestionTemplates.getQuestionItemsBySubject(true, null)[0]!.title).toBe('整理知识要点');
});

// The rows differ in their quotation marks. In the second, the first '"，' comes after one mark, an
// odd number, so the search goes on to the next, where two marks are paired. The third has an
// unpaired mark, which makes the total even, and the last '"，' is taken. In the fourth the passage
// ends at once, with no mark before it, and the later pairs stay in the student's words.
test.each([
  ['静止', '为什么？'],
  ['所谓"惯性"，是指物体保持原来的状态', '为什么？'],
  ['惯性"，是指物体保持', '为什么？'],
  ['静止', '"惯性"，"质量"，哪个更大？'],
  ['"惯性"，"质量"', '"哪个"，更大？'],
])('a question about %j remembers it', (passage, wish) => {
  expect(readQuestion(questionBuilders.freetalk(passage) + wish)).toMatchObject({ passage, wish });
});

test('a question looks as it was typed, and its passage as in the note', async () => {
  const noteId = await saveNote('物理');
  // Passage and own words both hold a list here, but only the one in the passage may be drawn as a
  // list.
  const question = `${questionBuilders.freetalk('两种：\n- 重力\n- 弹力')}哪个更冷？\n- 5℃\n# 还是0℃`;
  const asked = { noteId, question, answer: '前者', category: QuestionCategory.noteQuestion };
  const stored = new QuestionModel({ ...asked, id: (await store.saveQuestion(new QuestionModel(asked)))! });
  const views = [
    () => openQuestionPage(stored.id!, '重力'),
    () => world.show(<SupplementContentCard item={new SupplementItem(stored)} />),
    () => navigator.to(detailPage, { arguments: { type: SupplementCardType.question, question: stored } }),
  ];
  for (const open of views) {
    open();
    await expect.element(browser.getByText('- 5℃')).toBeVisible();
    await expect.element(browser.getByText('# 还是0℃')).toBeVisible();
    // Its dash has become a list marker, whereas that of the typed line above is still text.
    expect(browser.getByText('- 重力').elements()).toEqual([]);
    navigator.topPage!.close();
  }
});

/** Gives the ids of the questions that were stored. */
function ask(noteId: number, passage: string): number[] {
  // Returned at once, while still empty; the callback fills it when an answer is stored.
  const stored: number[] = [];
  void askAboutNote({ noteId, passage, onStored: (id) => stored.push(id) });
  return stored;
}

// The last column is the template that is stored. It can differ from what the title suggests:
// 反应机理分析 has words of its own for chemistry, but is kept as 'example'.
test.for([
  ['化学', '反应机理分析', '作为化学教师，请对"静止"所涉及的化学反应', 'example'],
  ['化学', '概念辨析', '请将以下内容与相关概念进行对比分析: "静止"', 'compare'],
  ['化学', '生活中的化学', '请详细探讨"静止"这一化学知识在日常生活和工业生产中的应用', 'apply'],
  ['数学', '知识迁移应用', '请分析笔记内容的实际应用场景', 'apply'],
] as const)('%s: "%s" asks for what it promises', async ([subject, title, question, questionTemplate]) => {
  const noteId = await saveNote(subject);
  const asked = ask(noteId, subject === '化学' ? '静止' : '');
  await button(new RegExp(`^${title}`)).click();
  await button('保存回答').click();
  await expect.poll(() => asked).toHaveLength(1);
  const [id] = asked;
  expect(generateStream.mock.lastCall![0]).toContain(question);
  const stored = await store.getQuestion(id!);
  // A question that follows up no other is stored as its own parent.
  expect(stored).toMatchObject({ parentId: id, questionTemplate, category: QuestionCategory.noteQuestion });
  // The prompt may hold more around the question, but what is stored begins with the question
  // itself.
  expect(stored!.question.startsWith(question)).toBe(true);
  const text = subject === '化学' ? `${title}：静止` : title;
  expect(readQuestion(stored!.question)).toEqual({ text, passage: subject === '化学' ? '静止' : '', wish: '' });
});

test('a question in own words is there until it is answered, and the answer until it is stored', async () => {
  const noteId = await saveNote('物理');
  // The next answer is just this notice of a failure; the retry below gets the usual one.
  generateStream.mockReturnValueOnce(textStream('服务暂不可用'));
  const first = ask(noteId, '静止');
  await expect.element(browser.getByText('围绕选中内容提问')).toBeVisible();
  await button(/^物理自由讨论/).click();
  await expect.element(browser.getByText('针对所选内容提问')).toBeVisible();
  await expect.element(button('发送')).toBeDisabled();
  await ownWords.fill('为什么？');
  await button('发送').click();
  await expect.element(browser.getByText('服务暂不可用')).toBeVisible();
  await button('关闭').click();
  await expect.poll(openSheets).toBe(0);

  // Changed between the two attempts, to show that the retry sends the note as it is now.
  await notes.updateNoteContent(noteId, '物体匀速运动。');
  await refuse('INSERT ON Question');
  const second = ask(noteId, '静止');
  await button(/^物理自由讨论/).click();
  // The unanswered question is offered as an entry of its own and doesn't fill the field of a new
  // one.
  await expect.element(ownWords).toHaveValue('');
  await button('取消').click();
  await button(/^未保存的解答.*为什么？/).click();
  await button('重试').click();
  await button('保存回答').click();
  await expect.element(browser.getByText('保存失败，请重试')).toBeVisible();
  await allow();
  await button('重试').click();
  await expect.poll(() => second).toHaveLength(1);
  // The id goes to the call whose sheet was used to store the answer, not to the one where the
  // question was typed.
  expect(first).toEqual([]);
  const [id] = second;
  // The s flag lets the dot match line breaks between the note and the question.
  expect(generateStream.mock.lastCall![0]).toMatch(/匀速运动。.*关于以下内容: "静止"，为什么？/s);
  expect(await store.getNoteQuestions(noteId)).toMatchObject([
    { id, question: '关于以下内容: "静止"，为什么？', questionTemplate: 'freetalk', answer: '因为有 **惯性**。\n\n' },
  ]);

  // Once stored, the answer is no longer offered as unsaved.
  ask(noteId, '静止');
  await expect.element(button(/^物理自由讨论/)).toBeVisible();
  expect(unsaved.elements()).toEqual([]);
});

test('a question that was typed about other words is found with them, and its answer has its mark there', async () => {
  const noteId = await saveNote('物理', '物体静止，或匀速运动。');
  // Both words before the selection, 物体, take two characters, so 静止 spans 2 to 4.
  const about = (text: string) => ({
    text,
    passage: { text, paragraph: 0, range: { start: 2, end: 2 + text.length } },
  });
  void askAboutNote({ noteId, passage: '静止', selected: about('静止') });
  await button(/^物理自由讨论/).click();
  await ownWords.fill('为什么？');
  await button('取消').click();
  await button('关闭').click();
  await expect.poll(openSheets).toBe(0);

  // Asked about another part, so the draft shows up under the words that it belongs to.
  ask(noteId, '匀速运动');
  await button(/^关于“静止”的提问.*为什么？/).click();
  await expect.element(ownWords).toHaveValue('为什么？');
  await button('发送').click();
  await button('保存回答').click();
  // The mark carries the id of the question and stands at offset 2, where 静止 was selected,
  // although the sheet was opened for 匀速运动.
  await expect.poll(async () => (await notes.getNote(noteId))!.content).toBe('物体q^1^静止，或匀速运动。');
  expect(await store.getQuestion(1)).toMatchObject({ question: '关于以下内容: "静止"，为什么？' });
  await expect.poll(() => Draft.names('')).toEqual([]);
});

test('what had arrived of an answer is found from the whole note, too, and stored though the student goes back', async () => {
  const noteId = await saveNote('物理');
  // A part of the answer arrives before the failure notice, so there is something to keep.
  generateStream.mockImplementationOnce(async function* () {
    yield '因为';
    yield '服务暂不可用';
  });
  const ofPassage = ask(noteId, '静止');
  await button(/^概念解析/).click();
  await expect.element(browser.getByText('回答不完整，已保留收到的部分')).toBeVisible();
  await navigator.back();
  await expect.element(browser.getByText('回答尚未保存')).toBeVisible();

  const ofNote = ask(noteId, '');
  await unsaved.click();
  await expect.element(browser.getByText('因为')).toBeVisible();
  await button('重试').click();
  await expect.element(browser.getByText('回答完成')).toBeVisible();
  // Taken before the spy replaces the method, so that the real one can still be called.
  const save = store.saveQuestion.bind(store);
  vi.spyOn(store, 'saveQuestion').mockImplementationOnce(async (...question) => {
    // Goes back after the tap on save but before the write, which has to be completed all the
    // same.
    await navigator.back();
    return save(...question);
  });
  await button('保存回答').click();
  const stored = () => store.getNoteQuestions(noteId);
  // The question is still about 静止, though it was taken up again from the whole note.
  await expect.poll(stored).toMatchObject([{ questionTemplate: 'explain', question: expect.stringContaining('静止') }]);
  expect(browser.getByText('回答尚未保存').elements()).toEqual([]);
  expect([ofPassage, ofNote]).toEqual([[], [1]]);
});

test('a ready-made question that was not answered leaves nothing behind', async () => {
  const noteId = await saveNote('物理');
  generateStream.mockReturnValueOnce(textStream('服务暂不可用'));
  ask(noteId, '');
  await button(/^概念解析/).click();
  await expect.element(browser.getByText('服务暂不可用')).toBeVisible();
  await button('关闭').click();
  // Unlike typed words or a partial answer, a ready-made question can simply be chosen again, and
  // no draft is kept.
  await expect.poll(() => Draft.names('')).toEqual([]);
});

test('an answer is offered until its note is deleted', async () => {
  const noteId = await saveNote('物理');
  ask(noteId, '');
  await button(/^概念解析/).click();
  await expect.element(button('保存回答')).toBeVisible();
  await navigator.back();
  const offer = browser.getByText('回答尚未保存');
  await expect.element(offer).toBeVisible();
  // The offer is still open at this point and has to vanish by itself.
  await notes.deleteNote(noteId);
  await expect.element(offer).not.toBeInTheDocument();
});

test('the words of a kept answer can be selected, and its code is copied with a tap', async () => {
  const noteId = await saveNote('物理');
  const answer = '用这段代码：\n\n```python\nprint("F = ma")\n```\n\n- 力\n  - 重力\n    - 方向';
  const asked = { noteId, question: '怎样算力？', answer, category: QuestionCategory.noteQuestion };
  openQuestionPage((await store.saveQuestion(new QuestionModel(asked)))!, '力');
  // The position lies within the first characters; the middle of the element might hold no word.
  await browser.getByText('用这段代码').dblClick({ position: { x: 12, y: 12 } });
  // Every string contains the empty one, so without the substitute an empty selection would pass.
  expect('用这段代码').toContain(getSelection()!.toString().trim() || 'nothing');
  await button('Copy code').click();
  await expect.poll(() => world.find(MemoryClipboard).text).toBe('print("F = ma")');
});

test('a ready-made question shows all items of the list that it is about', async () => {
  const question = questionBuilders.explain('- 重力\n- 弹力');
  const asked = { noteId: 1, question, answer: '都是力', category: QuestionCategory.noteQuestion };
  world.show(<SupplementContentCard item={new SupplementItem(new QuestionModel(asked))} />);
  await expect.element(browser.getByText('弹力')).toBeVisible();
  // An exact match needs the first item to stand by itself; it would fail if the item were joined
  // to the title before it.
  await expect.element(browser.getByText('重力', { exact: true })).toBeVisible();
});

test('a kept answer can be read though its follow-ups cannot', async () => {
  const asked = { noteId: await saveNote('物理'), question: '为什么？', category: QuestionCategory.noteQuestion };
  const id = (await store.saveQuestion(new QuestionModel({ ...asked, answer: '惯性' })))!;
  // The controller catches this and keeps the follow-ups that it had, here none, so the question
  // is shown regardless.
  vi.spyOn(store, 'getFollowUpQuestions').mockRejectedValue(new Error('读取追问失败'));
  openQuestionPage(id, '静止');
  await expect.element(browser.getByText('惯性')).toBeVisible();
});

test('a question that could not be read is read again, and is not called missing', async () => {
  world.expectedErrors = /读取数据库 .* 的更新失败|读取追问失败/;
  const asked = { noteId: await saveNote('物理'), question: '为什么？', category: QuestionCategory.noteQuestion };
  const id = (await store.saveQuestion(new QuestionModel({ ...asked, answer: '惯性' })))!;
  const database = await store.ready;
  // Both reads fail without the table. The failed follow-ups are caught, but the failed question
  // reaches the page as an error.
  await database.execute('ALTER TABLE Question RENAME TO Away');
  openQuestionPage(id, '静止');
  await expect.element(browser.getByText('问题没有读取成功')).toBeVisible();
  await database.execute('ALTER TABLE Away RENAME TO Question');
  await button('重试').click();
  await expect.element(browser.getByText('惯性')).toBeVisible();
});

test('a marked question can be asked on, and goes with its thread and its mark', async () => {
  const noteId = await saveNote('物理', '物体q^1^静止。');
  const question = new QuestionModel({
    noteId,
    question: '关于以下内容: "静止"，为什么？',
    answer: '惯性',
    category: QuestionCategory.noteQuestion,
  });
  const id = (await store.saveQuestion(question))!;
  // The mark in the note's text above names question 1, so the test depends on this id.
  expect(id).toBe(1);
  // The text handed over is longer than the passage in the question, and the page must prefer the
  // passage.
  const page = openQuestionPage(id, '静止。');
  await expect.element(browser.getByText('标注文本')).toBeVisible();
  // Not the rest of the line.
  await expect.element(browser.getByText('静止', { exact: true })).toBeVisible();
  expect(browser.getByText('问AI历史').elements()).toEqual([]);

  const askOn = async (title: RegExp) => {
    // Two clicks on the element itself follow each other without a pause, and the second must not
    // open another sheet.
    const tap = button('继续追问AI').element() as HTMLElement;
    tap.click();
    tap.click();
    await expect.poll(openSheets).toBe(1);
    await button(title).click();
    await button('保存回答').click();
    await expect.poll(openSheets).toBe(0);
  };
  await askOn(/^概念解析/);
  // The group of the new follow-up is chosen as soon as the store has delivered it: place 0 here,
  // place 1 after the next one.
  await expect.element(button('解释概念 1')).toHaveAttribute('aria-pressed', 'true');
  await askOn(/^典型例题/);
  await expect.element(button('举例说明 1')).toHaveAttribute('aria-pressed', 'true');
  const followUps = await store.getFollowUpQuestions(id);
  expect(followUps).toMatchObject([
    { questionTemplate: 'explain', category: QuestionCategory.textFragmentQuestion },
    { questionTemplate: 'example' },
  ]);
  await button('删除追问').click();
  await button('删除').click();
  await expect.element(button('举例说明 1')).not.toBeInTheDocument();
  // The chosen place stays 1 while only one group is left, so nothing is selected.
  expect(button('删除追问').elements(), 'no other group is chosen by itself').toEqual([]);

  // Refuses to delete the question itself but not its follow-up, so that the deletion fails
  // partway.
  await refuse(`DELETE ON Question WHEN OLD.id = ${id}`);
  const remove = async () => {
    await button('删除问题').click();
    await expect.element(browser.getByText(/关联的 1 个子问题/)).toBeVisible();
    await button('删除').click();
  };
  await remove();
  await expect.element(browser.getByText('删除失败，请重试')).toBeVisible();
  // Both are still there: a failed deletion takes nothing of the thread away.
  expect(await store.getNoteQuestions(noteId)).toHaveLength(2);
  await allow();
  await remove();
  // The page closes itself once the deletion has succeeded.
  await page.result;
  expect(await store.getNoteQuestions(noteId)).toEqual([]);
  await expect.poll(async () => (await notes.getNote(noteId))!.content).toBe('物体静止。');

  // Reading a deleted question succeeds with null, which is shown as missing and not as a failure.
  openQuestionPage(id, '静止');
  await expect.element(browser.getByText('未找到问题数据')).toBeVisible();
});
