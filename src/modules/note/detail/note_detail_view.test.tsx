/*
 * Runs the note page in a browser, from the stored note to what the student sees. A test typically
 * saves a note straight into the store, opens its page through the navigator, works it by its
 * visible labels, and then checks the screen or the store. The test screen and the store are built
 * anew before each test, so notes and drafts of one test are not meant to reach the next.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser, userEvent } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { NoteProvider } from '@/data/note/note_provider';
import { TagController } from '@/data/tag_controller';
import { PassageQuestions } from '@/markdown/marks/note_screens';
import { type NoteFields, NoteFormat } from '@/models/note_model';
import { newNote } from '@/testing/records';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { scrollToPlace } from '@/widgets/screen_places';
import { NoteController } from '../shared/note_controller';
import { NoteDetailController } from './note_detail_controller';
import { page } from './note_detail_view';

let world: TestScreen;
let store: NoteProvider;

beforeEach(async () => {
  // The disk message is raised on purpose by one test. The search page is a bare word, enough to
  // tell that a keyword led there.
  world = await testScreen({
    stores: true,
    expectedErrors: /磁盘已满/,
    pages: { '/note': page, '/note/search': '搜索' },
  });
  // The page's controller gets the same store that the tests write to. A change made through it
  // therefore reaches an open page as a change from elsewhere would.
  store = world.find(NoteProvider);
  world.put(NoteController, new NoteController(store, world.find(TagController)));
});

/**
 * Gives the id of the stored note. The title is 题 unless the fields name another, since they are
 * spread last.
 */
const save = (fields: Partial<NoteFields>) => store.saveNote(newNote({ title: '题', ...fields }));
const open = (noteId: number, isGeneratingMetadata = false) =>
  navigator.toNamed('/note', { arguments: { noteId, isGeneratingMetadata } });
/**
 * While one page lies over another, both can have a button of this name, such as 保存. The last one
 * in the document is taken.
 */
const button = (name: string) => browser.getByRole('button', { name, exact: true }).last();
const heading = (name: string) => browser.getByRole('heading', { name, exact: true });

test('a new note shows its text at once, and the outline of the rest until it is finished', async () => {
  // It has to be a draft: the controller ends the placeholder as soon as it holds a note that is
  // none.
  const noteId = await save({ title: '解题分析笔记', content: '由此得证', format: NoteFormat.markdown, isDraft: true });
  open(noteId, true);
  await expect.element(browser.getByText('由此得证')).toBeVisible();
  await expect.element(browser.getByLabelText('加载中')).toBeVisible();
  // The stored title is only provisional, so the outline stands in its place.
  expect(heading('解题分析笔记').elements()).toEqual([]);
  // Nothing is reopened here. The page's subscription delivers the update, and isDraft being false
  // ends the placeholder.
  await store.updateNote(noteId, (note) => note.copyWith({ title: '圆', keywords: ['面积'], isDraft: false }));
  await expect.element(heading('圆')).toBeVisible();
  await button('面积').click();
  await expect.element(browser.getByText('搜索')).toBeVisible();
  expect(navigator.topPage!.arguments).toEqual({ searchKeyword: '面积' });
});

test('the page can lead to where the text ends', async () => {
  // Paragraphs out of sight count as four lines, these have thirty.
  const content = `${'长文'.repeat(300)}\n\n`.repeat(99);
  // The handle is kept because its scope leads to the controller of just this page.
  const opened = open(await save({ content, format: NoteFormat.markdown }));
  await expect.element(browser.getByText('长文').first()).toBeVisible();
  // The method works when taken off the controller, because its actions are bound to it.
  const { contentEnd, scrollToContentBottom } = opened.scope.find(NoteDetailController);
  scrollToContentBottom();
  // The scroll glides, so the places are measured until they fit. In a window 900 high the last
  // paragraph must end above 900 and the marker must lie below 300, which shows the end of the
  // text with some of it still above.
  await vi.waitFor(() => {
    const text = browser.getByText('长文').elements().at(-1)!.getBoundingClientRect();
    expect(text.bottom).toBeLessThan(innerHeight);
    expect(contentEnd.current!.getBoundingClientRect().top).toBeGreaterThan(innerHeight / 3);
  });
});

test('two open pages each have their own note, and the one beneath keeps what is being edited', async () => {
  const first = open(await save({ title: '甲' }));
  await button('编辑笔记').click();
  await browser.getByRole('textbox', { name: '标题' }).fill('甲乙');
  // The second page opens over the first while that one is in edit mode with an unsaved title.
  const second = open(await save({ title: '丙' }));
  await expect.element(heading('丙')).toBeVisible();
  second.close();
  // This is the button of the first page. Had the two shared a controller, 甲乙 would be lost by
  // now.
  await button('保存').click();
  await expect.element(heading('甲乙')).toBeVisible();
  first.close();
});

test('a rich text is stored before its editor closes; until then everything is still there', async () => {
  const document = [{ insert: '设 ' }, { insert: { 'latex-inline': 'x^2' } }, { insert: '\n' }];
  const noteId = await save({ content: JSON.stringify(document), format: NoteFormat.richText });
  open(noteId);
  await button('编辑笔记').click();
  await button('点击编辑富文本内容').click();
  // Looked up at each call, because the editor appears late and its element may be replaced.
  const field = () => globalThis.document.querySelector<HTMLElement>('[contenteditable=true]')!;
  await vi.waitFor(() => expect(field()?.textContent).toContain('设'));
  field().focus();
  await userEvent.keyboard('令');
  // Only the first write fails. The spy passes later ones on to the real method, so the second
  // attempt truly stores.
  const write = vi.spyOn(store, 'updateNotes').mockRejectedValueOnce(new Error('磁盘已满'));
  await button('保存').click();
  await expect.element(browser.getByText('保存笔记失败：磁盘已满')).toBeVisible();
  // The failed save must leave the editor open with the typed text in it.
  expect(field().textContent).toContain('令');
  await button('保存').click();
  // This button belongs to reading mode, so one save has both closed the editor and ended edit
  // mode.
  await expect.element(button('编辑笔记')).toBeVisible();
  expect(write).toHaveBeenCalledTimes(2);
  // The formula comes back untouched, and the typed character sits before the closing line break,
  // which turned from a lone break into 令 and a break.
  expect(JSON.parse((await store.getNote(noteId))!.content)).toEqual([...document.slice(0, 2), { insert: '令\n' }]);
});

test('a long rich text is written where it was tapped', async () => {
  // Each paragraph is split in three by the bold word, so the tapped place has to be found across
  // several pieces of text.
  const lines = Array.from({ length: 60 }, (_, n) => [
    { insert: `第${n}段，` },
    { insert: '功率', attributes: { bold: true } },
  ]);
  const document = lines.flatMap((line) => [...line, { insert: '的定义\n' }]);
  open(await save({ content: JSON.stringify(document), format: NoteFormat.richText }));
  await button('编辑笔记').click();
  const line = browser.getByText('第30段，功率的定义');
  await vi.waitFor(() => expect(line.element()).toBeInTheDocument());
  await scrollToPlace(line.element());
  // A finger waits for nothing to rest. Without force, a card that still moves would be scrolled away from the place.
  await line.click({ force: true, position: { x: 1, y: 12 } });
  // Typing has to wait for the focus, or the keys would go nowhere. The tap was at the left edge,
  // so the text lands before 第30段.
  await vi.waitFor(() => expect(globalThis.document.activeElement).toHaveClass('ql-editor'));
  await userEvent.keyboard('在此');
  await expect.element(browser.getByText('在此第30段，功率的定义')).toBeInViewport();
});

test('what was typed and not saved stands in the editors again, until it is thrown away', async () => {
  const noteId = await save({ title: '甲', summary: '旧', format: NoteFormat.markdown });
  const first = open(noteId);
  await button('编辑笔记').click();
  await browser.getByRole('textbox', { name: '标题' }).fill('甲乙');
  await browser.getByLabelText('摘要').fill('新');
  // Closing ends edit mode without saving. The draft outlives the page and the note stays as it
  // was.
  first.close();
  open(noteId);
  // Reading shows the stored title; the draft comes back when edit mode opens.
  await expect.element(heading('甲')).toBeVisible();
  await button('编辑笔记').click();
  await expect.element(browser.getByText('已恢复未保存的内容')).toBeVisible();
  await expect.element(browser.getByRole('textbox', { name: '标题' })).toHaveValue('甲乙');
  await expect.element(browser.getByLabelText('摘要')).toHaveValue('新');
  await button('放弃').click();
  await expect.element(browser.getByRole('textbox', { name: '标题' })).toHaveValue('甲');
  await browser.getByLabelText('摘要').fill('再写');
  // Cancelling ends the draft too, so the next edit mode begins from the stored 旧 and not from 再写.
  await button('取消编辑').click();
  await button('编辑笔记').click();
  await expect.element(browser.getByLabelText('摘要')).toHaveValue('旧');
});

test('a selection in a rich text goes to the model with its formulas', async () => {
  const ask = vi.fn();
  // Records the question instead of asking it, so no model is needed.
  world.put(PassageQuestions, { ask });
  const document = [{ insert: '设 ' }, { insert: { 'latex-inline': 'x^2' } }, { insert: '\n' }];
  const noteId = await save({ content: JSON.stringify(document), format: NoteFormat.richText });
  open(noteId);
  await expect.element(browser.getByText('设')).toBeVisible();
  getSelection()!.selectAllChildren(browser.getByText('设').element());
  await button('与AI对话').click();
  // The formula is drawn on the page, yet its source must reach the model between dollar signs.
  expect(ask).toHaveBeenCalledWith(noteId, { text: expect.stringContaining('设 $x^2$'), passage: null });
});
