/*
 * Shows the supplements of a stored note in a browser and checks their order, the growing list,
 * deletion and the detail page. Before each test the world, the store and a markdown note are made
 * anew. The tests write to the store directly and wait for the screen to follow, since the panel
 * listens to the store. Failures are made in the database, with triggers or dropped tables.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { NoteProvider } from '@/data/note/note_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import { NoteFormat } from '@/models/note_model';
import { QuestionCategory, QuestionModel } from '@/models/question_model';
import { newNote } from '@/testing/records';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { NoteSupplementSystem } from './note_supplement_system';
import { page } from './supplement_detail_view';
import { SupplementCardType } from './supplement_item';

let world: TestScreen;
let store: NoteSupplementProvider;
let noteId: number;

beforeEach(async () => {
  // The detail page is registered under its route, because the cards and the tests open it by
  // name.
  world = await testScreen({ stores: true, pages: { '/supplement-detail': page } });
  store = world.find(NoteSupplementProvider);
  noteId = await saveNote('物体静止。');
});

const saveNote = async (content: string) =>
  (await world.find(NoteProvider).saveNote(newNote({ content, format: NoteFormat.markdown })))!;

/**
 * The box scrolls and has a fixed height, without which the end of a long list could not move out
 * of view and back in.
 */
const showPanel = () =>
  world.show(
    <main style={{ height: '100%', overflow: 'auto' }}>
      <NoteSupplementSystem noteId={noteId} />
    </main>,
  );

/**
 * Month 0 is January, and days past its end roll over: day 45 is 14 February. So a higher number
 * is a later date, even in the long list.
 */
const day = (date: number) => new Date(2027, 0, date);
const { noteIdea, textFragmentIdea } = InspirationCategory;
const newIdea = (content: string, date = 1, category = noteIdea) =>
  new InspirationModel({ noteId, content, category, createTime: day(date), updateTime: day(date) });
/**
 * Updated on day 28, later than any other date in the order test. A list that placed questions by
 * their update would put them first and fail there.
 */
const newQuestion = (question: string, date: number) =>
  new QuestionModel({
    ...{ noteId, question, answer: '因为有惯性', category: QuestionCategory.noteQuestion },
    ...{ createTime: day(date), updateTime: day(28) },
  });

const cards = () => browser.getByRole('article').elements();
const button = (name: string) => browser.getByRole('button', { name, exact: true });
/**
 * Takes the shortest piece from 第 to 条 out of each card, so that dates and buttons don't matter. A
 * card without one gives undefined.
 */
const texts = () => cards().map((card) => /第.+?条/.exec(card.textContent!)?.[0]);

test('the list follows its store, the newest first', async () => {
  const first = await store.saveInspiration(newIdea('第一条', 2));
  await store.saveQuestion(newQuestion('第二条', 1));
  showPanel();
  // The idea counts with day 2 and the question with the day it was made, 1, although it was
  // updated on day 28.
  await expect.poll(texts).toEqual(['第一条', '第二条']);
  await store.saveQuestion(newQuestion('第三条', 3));
  await expect.poll(texts).toEqual(['第三条', '第一条', '第二条']);
  const idea = (await store.getInspiration(first!))!;
  // The copy replaces the stored idea, and its update on day 4 lifts it above the question of day
  // 3.
  await store.saveInspiration(idea.copyWith({ content: '第四条', updateTime: day(4) }));
  await expect.poll(texts).toEqual(['第四条', '第三条', '第二条']);
});

test('a long list grows while the student reads on', async () => {
  for (let index = 1; index <= 45; index++) await store.saveInspiration(newIdea(`第${index}条`, index));
  showPanel();
  await expect.poll(() => texts()[0]).toBe('第45条');
  // The list starts with 10 cards and grows by 10, so fewer than 30 means that it grew once at
  // most before any scrolling.
  expect(cards().length).toBeLessThan(30);
  // Runs again until nothing in it throws. Each try scrolls to the card that is last by then,
  // which brings the next page, until the oldest of the 45 is reached.
  await vi.waitFor(() => {
    cards().at(-1)!.scrollIntoView();
    expect(texts().at(-1)).toBe('第1条');
  });
  expect(cards()).toHaveLength(45);
});

test('a deleted idea takes its mark out of the note; one that can not be deleted stays', async () => {
  world.expectedErrors = /删除灵感失败/;
  // Saved before the note is marked, because the mark carries the id of the idea.
  const id = await store.saveInspiration(newIdea('第一条', 1, textFragmentIdea));
  const notes = world.find(NoteProvider);
  const marked = `物体==idea|||静止|||idea-${id}==。`;
  await notes.updateNote(noteId, (note) => note.copyWith({ content: marked }));
  showPanel();
  const database = await store.ready;
  await database.execute("CREATE TRIGGER kept BEFORE DELETE ON Inspiration BEGIN SELECT RAISE(ABORT, '磁盘'); END");
  await button('删除').click();
  // The question whether to delete has a 删除 button too, later in the document than the one on the
  // card.
  await button('删除').last().click();
  await expect.element(browser.getByText('删除内容失败，请重试')).toBeVisible();
  // The mark must outlast a failed deletion, or the idea would remain with nothing in the text
  // that leads to it.
  expect((await notes.getNote(noteId))!.content).toBe(marked);

  await database.execute('DROP TRIGGER kept');
  await button('查看详情').click();
  // This one is on the detail page, which lies over the card with its own 删除; the next tap
  // confirms.
  await button('删除').last().click();
  await button('删除').last().click();
  await expect.element(browser.getByText('想法已删除')).toBeVisible();
  await expect.poll(cards).toEqual([]);
  // Removing the mark keeps the words inside it: 物体==idea|||静止|||idea-1==。 becomes 物体静止。 again.
  await expect.poll(async () => (await notes.getNote(noteId))!.content).toBe('物体静止。');
});

test('an idea that was written as a document is shown as what it says', async () => {
  const document = [{ insert: '惯性', attributes: { bold: true } }, { insert: '与质量\n' }];
  await store.saveInspiration(newIdea(JSON.stringify(document), 1, textFragmentIdea));
  // Valid JSON, but no document of inserts, so it has to appear just as it was written.
  await store.saveInspiration(newIdea('[1, 2]', 2));
  showPanel();
  await expect.element(browser.getByText('惯性与质量')).toBeVisible();
  await expect.element(browser.getByText('[1, 2]')).toBeVisible();
  // The document is from day 1 and the other idea from day 2, so the last card is the document.
  await button('查看详情').last().click();
  await expect.element(browser.getByText('惯性', { exact: true })).toHaveStyle({ fontWeight: '700' });
  // 惯性 and 与质量 make 2 + 3 = 5 characters; the line break at the end isn't counted.
  await expect.element(browser.getByText(/ · 5 字/)).toBeVisible();
});

test('a supplement is found by its id, and one that is gone closes its page', async () => {
  // A plain page without the panel, so that the supplement texts found below come from the detail
  // pages.
  world.show(<p>笔记</p>);
  const id = (await store.saveQuestion(newQuestion('为什么？', 1)))!;
  const type = SupplementCardType.question;
  navigator.toNamed('/supplement-detail', { arguments: { type, id } });
  await expect.element(browser.getByText(/ · 10 字/)).toBeVisible();
  navigator.toNamed('/supplement-detail', { arguments: { type, id: id + 1 } });
  await expect.element(browser.getByText('找不到指定的问题')).toBeVisible();
  // The first detail page is still there: only the page that found nothing has closed.
  await expect.element(browser.getByText('因为有惯性')).toBeVisible();
  // The cast lets a type through that the code doesn't know, as a route's arguments are not
  // checked when it runs.
  navigator.toNamed('/supplement-detail', { arguments: { type: 'video' as SupplementCardType } });
  await expect.element(browser.getByText('未知的内容类型')).toBeVisible();
});

test.each([
  ['Inspiration', SupplementCardType.inspiration],
  ['Question', SupplementCardType.question],
  ['Flashcard', SupplementCardType.flashcard],
  ['ImageContent', SupplementCardType.imageContent],
])('what could not be read of %s is not called missing', async (table, type) => {
  world.expectedErrors = /加载内容详情失败|更正数据库/;
  world.show(<p>笔记</p>);
  // Without its table the read throws instead of finding no row, and the page must tell these two
  // cases apart.
  await (await store.ready).execute(`DROP TABLE ${table}`);
  navigator.toNamed('/supplement-detail', { arguments: { type, id: 1 } });
  await expect.element(browser.getByText('无法加载内容详情')).toBeVisible();
});
