/*
 * Drives the idea sheet and the idea page in a browser, from the typed text to the row in the
 * database and the mark in the note. Before each test a new screen, its store and a note reading
 * 惯性与质量 are put into the variables that the helpers share. Failures are made in the database
 * itself and then lifted, so that one test can show both the message and the recovery. Keys go to
 * whatever has the focus, so tests wait for the editor or field to gain it before they type.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page as browser, userEvent } from 'vitest/browser';
import { EmojiService } from '@/core/emoji_service';
import { PreferencesController } from '@/core/preferences_controller';
import { NoteProvider } from '@/data/note/note_provider';
import { StoredDrafts } from '@/data/stored_drafts';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { annotatedLists } from '@/markdown_text/component_lists';
import { parseMarkdown } from '@/markdown_text/parsed_markdown';
import { readSelection } from '@/markdown_text/selected_text';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import { NoteFormat } from '@/models/note_model';
import type { Database } from '@/platform/database/database';
import { newNote } from '@/testing/records';
import { type TestScreen, testScreen } from '@/testing/test_screen';
// Loaded before the tests begin, so that none of them waits for it.
import './idea_detail_page';
import './idea_detail_controller';
import { ideaText } from '../idea_text';
import { openIdeaInput } from './idea_input';
import { openIdeaPage } from './open_idea_page';
import { chooseQuickEmojis } from './quick_emojis';

let world: TestScreen;
let store: NoteSupplementProvider;
let database: Database;
let noteId: number;

beforeEach(async () => {
  // The pattern covers the errors that the tests provoke on purpose, by refused writes and by a
  // table renamed away.
  world = await testScreen({ stores: true, expectedErrors: /(保存|删除)灵感失败|加载想法失败/ });
  store = world.find(NoteSupplementProvider);
  // The very database that the store writes to, so a trigger set here meets the app's own
  // statements.
  database = await store.ready;
  const note = newNote({ content: '惯性与质量', format: NoteFormat.markdown });
  noteId = (await world.find(NoteProvider).saveNote(note))!;
  world.put(EmojiService, new EmojiService(new PreferencesController()));
  world.show(<p>笔记</p>);
});

/**
 * Pages, sheets and dialogs lie over each other, and the last match is the topmost: 搜索 names both
 * a tool and the button of its prompt. The exact match keeps 删除 apart from 删除想法.
 */
const button = (name: string) => browser.getByRole('button', { name, exact: true }).last();
const field = browser.getByRole('textbox', { name: '想法' });
/**
 * Undefined when no editor is in the document, which tests also use to wait until a page is gone.
 */
const text = () => document.querySelector('.ql-editor')?.textContent;
const ideas = () => store.getNoteInspirations(noteId);
/**
 * The trigger aborts the statement, so the write fails and the rows stay as they were. Its name is
 * fixed, so one refusal has to be lifted before the next is set.
 */
const refuse = (change: string) =>
  database.execute(`CREATE TRIGGER full BEFORE ${change} ON Inspiration BEGIN SELECT RAISE(ABORT, 'full'); END`);
const allow = () => database.execute('DROP TRIGGER full');
/**
 * Stores an idea past the interface and gives its id.
 */
const save = (content: string) =>
  store.saveInspiration(new InspirationModel({ noteId, content, category: InspirationCategory.textFragmentIdea }));

/**
 * The range starts at 0 whatever the text. For 惯性, the first word of the note, that gives 0 to 2,
 * the place where its mark is expected.
 */
const about = (text: string) => ({ text, passage: { text, paragraph: 0, range: { start: 0, end: text.length } } });
const inertia = about('惯性');

test('eight emojis are offered at once, the favourites first', () => {
  // A set drops repeats, so a size of 8 proves eight different emojis, here without any
  // favourites.
  expect(new Set(chooseQuickEmojis([])).size).toBe(8);
  const chosen = chooseQuickEmojis(['🎯', '😂', '👍']);
  expect(chosen.slice(0, 3)).toEqual(['🎯', '😂', '👍']);
  expect(new Set(chosen).size).toBe(8);
  // Nine favourites are more than the row holds, and the ninth is dropped.
  expect(chooseQuickEmojis([...'一二三四五六七八九'])).toEqual([...'一二三四五六七八']);
});

test('an idea stays in its sheet until it is stored, and what was left unsaved comes back', async () => {
  await refuse('INSERT');
  const first = openIdeaInput({ noteId });
  await field.fill('  刹车时前倾 ');
  await button('添加').click();
  await expect.element(browser.getByText('保存想法时发生错误')).toBeVisible();
  await button('关闭').click();
  // Closed without storing, the sheet answers false, although the text lives on in its draft.
  expect(await first).toBe(false);

  await allow();
  const second = openIdeaInput({ noteId });
  await expect.element(browser.getByText('已恢复未保存的内容')).toBeVisible();
  await expect.element(field).toHaveFocus();
  // Typed without placing the cursor first: the character has to land after the restored text,
  // whose spaces are kept too.
  await userEvent.keyboard('了');
  await expect.element(field).toHaveValue('  刹车时前倾 了');
  // One character over the limit of 300.
  await field.fill('长'.repeat(301));
  await button('添加').click();
  await expect.element(browser.getByText('内容超出300字限制')).toBeVisible();
  // 302 characters as typed, but 300 once trimmed, and the trimmed length is what counts.
  await field.fill(`${'长'.repeat(300)}  `);
  await button('添加').click();
  expect(await second).toBe(true);
  expect(await ideas()).toMatchObject([{ content: '长'.repeat(300), category: 'noteIdea' }]);
  // Storing used up the draft, so the next sheet for the same note begins empty.
  void openIdeaInput({ noteId });
  await expect.element(field).toHaveValue('');
});

test('an emoji goes where the cursor is, from the row and from the full picker, and can be taken back', async () => {
  // Makes this emoji a favourite, so that it stands in the quick row as well as in the picker.
  world.find(EmojiService).recordEmojiUsed('🎯');
  const id = (await save('惯性质量'))!;
  const done = openIdeaInput({ noteId, idea: (await store.getInspiration(id))! });
  const area = () => field.element() as HTMLTextAreaElement;
  await expect.element(field).toHaveFocus();
  // Between 惯性 and 质量, so an emoji put at the end would be noticed.
  area().setSelectionRange(2, 2);
  await button('更多').click();
  // The field keeps its focus under the picker, but asks for no on-screen keyboard.
  expect(area().inputMode).toBe('none');
  await button('🎯').click();
  await expect.element(field).toHaveValue('惯性🎯质量');
  // Undo and redo are the browser's own here. They work because the emoji was inserted as an edit
  // of the browser's.
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(field).toHaveValue('惯性质量');
  await userEvent.keyboard('{Control>}y{/Control}');
  await expect.element(field).toHaveValue('惯性🎯质量');
  // One key removes the whole emoji, though it is two units long in a string: the count goes from
  // 6 to 4.
  await userEvent.keyboard('{Backspace}');
  await expect.element(browser.getByText('4/300')).toBeVisible();
  // Closes the picker, so the next emoji comes from the quick row.
  await button('表情').click();
  await button('🎯').click();
  // No click into the field comes before this, so the cursor must still stand right behind the
  // emoji.
  await userEvent.keyboard('与');
  await button('添加').click();
  await done;
  await expect.element(browser.getByText('想法已成功更新')).toBeVisible();
  // One row with the same id: the idea was changed, not stored a second time.
  expect(await ideas()).toMatchObject([{ id, content: '惯性🎯与质量' }]);
});

test('on a turned phone, what is being written stays in sight above the emojis', async () => {
  await browser.viewport(844, 390);
  // Later tests expect the upright size, also when this one fails.
  onTestFinished(() => browser.viewport(390, 844));
  openIdeaInput({ noteId });
  await button('更多').click();
  await expect.element(browser.getByRole('region', { name: '常用' })).toBeVisible();
  // While the sheet is still moving, the measured place of the field would be wrong a moment
  // later.
  await Promise.all(document.getAnimations().map(({ finished }) => finished));
  const { left, top } = field.element().getBoundingClientRect();
  // The topmost element at a point inside the field must be the field itself, so nothing may cover
  // it there.
  expect(document.elementFromPoint(left + 20, top + 40)).toBe(field.element());
});

test('a new idea about a passage is told of once it is stored, also to a student who has gone back', async () => {
  await refuse('INSERT');
  const first = openIdeaPage({ noteId, selected: inertia });
  await expect.element(browser.getByText('标注文本')).toBeVisible();
  await vi.waitFor(() => expect(document.activeElement).toHaveClass('ql-editor'));
  await button('保存').click();
  await expect.element(browser.getByText('想法内容不能为空')).toBeVisible();
  await userEvent.keyboard('刹车');
  await button('保存').click();
  await expect.element(browser.getByText('保存想法时发生错误')).toBeVisible();
  first.close();

  await allow();
  const second = openIdeaPage({ noteId, selected: inertia });
  await expect.element(browser.getByText('已恢复未保存的内容')).toBeVisible();
  expect(text()).toBe('刹车');
  await userEvent.keyboard('!');
  // A plain DOM click returns at once, so the page is closed while the save is still under way.
  (button('保存').element() as HTMLElement).click();
  second.close();
  // The page is gone and shows nothing to wait for, so the store is asked until the idea arrives.
  await expect.poll(ideas).toMatchObject([{ content: '[{"insert":"刹车!\\n"}]', category: 'textFragmentIdea' }]);
  // The mark carries the id of the stored idea, which leads from the words in the note to it.
  expect((await world.find(NoteProvider).getNote(noteId))!.content).toContain(
    `惯性|||idea-${(await ideas())[0]!.id}==`,
  );
});

test('an idea begun about other words is offered with them, and goes back to them', async () => {
  const first = openIdeaPage({ noteId, selected: inertia });
  await vi.waitFor(() => expect(document.activeElement).toHaveClass('ql-editor'));
  await userEvent.keyboard('刹车');
  first.close();
  // The passage differs from that of the draft, so the draft is offered and not restored by
  // itself.
  openIdeaPage({ noteId, selected: about('惯性与质量') });
  await expect.element(browser.getByText('关于“惯性”的想法尚未保存')).toBeVisible();
  await button('恢复').click();
  await expect.element(browser.getByText('已恢复未保存的内容')).toBeVisible();
  expect(text()).toBe('刹车');
  await button('保存').click();
  await expect.poll(ideas).toHaveLength(1);
  openIdeaPage({ noteId, selected: about('质量') });
  await expect.element(browser.getByText('新建想法').last()).toBeVisible();
  // This looks once and doesn't wait, so the line before it first makes sure that the page is
  // there.
  expect(browser.getByText(/尚未保存/).elements()).toEqual([]);
});

test('another unsaved idea waits until this one is stored', async () => {
  const other = openIdeaPage({ noteId, selected: inertia });
  await vi.waitFor(() => expect(document.activeElement).toHaveClass('ql-editor'));
  await userEvent.keyboard('刹车');
  other.close();
  const page = openIdeaPage({ noteId, selected: about('质量') });
  await expect.element(browser.getByText('关于“惯性”的想法尚未保存')).toBeVisible();
  await vi.waitFor(() => expect(document.activeElement).toHaveClass('ql-editor'));
  await userEvent.keyboard('重');
  // An open transaction keeps the database busy until `disk` is resolved, which holds the save in
  // the middle.
  const disk = Promise.withResolvers<void>();
  void database.transaction(() => disk.promise);
  await button('保存').click();
  // Typed during the save, and it must be stored too: 重 was there at the tap, 重量 is expected in
  // the end.
  await userEvent.keyboard('量');
  // A tap on the other draft during the save must not lose this idea. The page still closes once
  // it is stored, and the other draft is found again below.
  await button('恢复').click();
  disk.resolve();
  await page.result;
  expect((await ideas()).map(({ content }) => ideaText(content))).toEqual(['重量']);
  // As at the next start.
  await world.find(StoredDrafts).end();
  openIdeaPage({ noteId, selected: inertia });
  await expect.poll(text).toBe('刹车');
});

test('all ideas that were not saved are offered', async () => {
  for (const passage of ['惯性', '质量']) {
    const page = openIdeaPage({ noteId, selected: about(passage) });
    await vi.waitFor(() => expect(document.activeElement).toHaveClass('ql-editor'));
    await userEvent.keyboard(`关于${passage}`);
    page.close();
    // The old editor has to be gone, or the wait for the focus in the next round could be met by
    // it.
    await expect.poll(text).toBeUndefined();
  }
  openIdeaPage({ noteId, selected: about('与') });
  await expect.element(browser.getByText('另有 2 个想法尚未保存')).toBeVisible();
  await button('查看').click();
  // The name of an entry also holds the beginning of its text, so a pattern is matched here, not
  // the exact name.
  await browser.getByRole('button', { name: /关于“质量”/ }).click();
  await expect.poll(text).toBe('关于质量');
});

test('where no mark can stand, an idea begins with the words that it is about', async () => {
  // `passage` is null where the selection has no place in the note that could take a mark.
  const page = openIdeaPage({ noteId, selected: { text: '动能 $E_k$', passage: null } });
  await vi.waitFor(() => expect(document.activeElement).toHaveClass('ql-editor'));
  // The quoted words alone don't count as an idea, so this save is refused.
  await button('保存').click();
  await expect.element(browser.getByText('想法内容不能为空')).toBeVisible();
  await userEvent.keyboard('与速度有关');
  await button('保存').click();
  await page.result;
  const [idea] = await ideas();
  expect(ideaText(idea!.content)).toBe('“动能 $E_k$”\n与速度有关');
});

test.each([
  ['| 力 | 牛 |\n|---|---|\n| 惯性 | 无 |', 2, '惯性', '表格中的文字暂不支持标记，已保存在补充内容中'],
  ['物体的速度 v=2 不变', 6, 'v=2', '已保存在补充内容中'],
])('of %j, too, an idea says what it is about', async (content, offset, passage, message) => {
  await world.find(NoteProvider).updateNoteContent(noteId, content);
  // Offsets count the text as it is read, without table signs. In 力牛惯性无 the passage 惯性 runs from 2
  // to 4; in the second case v=2 runs from 6 to 9.
  const place = (offset: number) => ({ paragraph: 0, offset });
  const parsed = parseMarkdown(content, annotatedLists);
  const selected = readSelection(parsed, place(offset), place(offset + passage.length))!;
  expect(selected.text).toBe(passage);
  const page = openIdeaPage({ noteId, selected });
  await vi.waitFor(() => expect(document.activeElement).toHaveClass('ql-editor'));
  await userEvent.keyboard('想到了刹车');
  await button('保存').click();
  await page.result;
  // The second message is contained in the first, so without an exact match the wrong one would
  // pass.
  await expect.element(browser.getByText(message, { exact: true })).toBeVisible();
  expect(ideaText((await ideas())[0]!.content)).toBe(`“${passage}”\n想到了刹车`);
  // No mark was set, so the note must be unchanged to the letter.
  expect((await world.find(NoteProvider).getNote(noteId))!.content).toBe(content);
});

test('an idea that could not be read is read again, and is not called missing', async () => {
  const id = (await save('惯性'))!;
  // With the table gone, reading fails with an error, where a missing row would give an empty
  // answer.
  await database.execute('ALTER TABLE Inspiration RENAME TO Away');
  openIdeaPage({ ideaId: id });
  await expect.element(browser.getByText('加载想法数据失败')).toBeVisible();
  expect(browser.getByText(/未找到/).elements()).toEqual([]);
  await database.execute('ALTER TABLE Away RENAME TO Inspiration');
  await button('重试').click();
  await expect.element(browser.getByText('惯性')).toBeVisible();
});

test('an idea is read, written on where it was tapped, and deleted with its mark', async () => {
  const notes = world.find(NoteProvider);
  const id = (await save('第一行\n第二行'))!;
  // The mark is written by hand, since this idea was stored without the page that would set it.
  await notes.updateNote(noteId, (note) => note.copyWith({ content: `==idea|||惯性|||idea-${id}==与质量` }));
  openIdeaPage({ ideaId: id, passage: '惯性' });
  await expect.element(browser.getByText('第二行')).toBeVisible();
  await button('编辑').click();
  await vi.waitFor(() => expect(document.activeElement).toHaveClass('ql-editor'));
  // Editing begins with the cursor at the end of the text.
  await userEvent.keyboard('末');
  // A tap at the left edge of the first line puts the cursor before its first character.
  await browser.getByText('第一行').click({ position: { x: 1, y: 10 } });
  await userEvent.keyboard('首');
  await button('搜索').click();
  await browser.getByPlaceholder('输入要搜索的文字').fill('二行');
  await button('搜索').click();
  // The search selects its hit, and the next tool acts on that selection: 下标 must reach 二行 and
  // nothing else.
  await expect.poll(() => getSelection()!.toString()).toBe('二行');
  await button('下标').click();
  await button('保存').click();
  await expect.element(button('编辑')).toBeVisible();
  const document_ = [{ insert: '首第一行\n第' }, { attributes: { script: 'sub' }, insert: '二行' }, { insert: '末\n' }];
  expect(JSON.parse((await store.getInspiration(id))!.content)).toEqual(document_);

  // Its format would be lost in the sheet.
  void openIdeaInput({ noteId, idea: (await store.getInspiration(id))! });
  await expect.element(button('保存')).toBeVisible();
  await button('返回').click();
  // A refused deletion has to leave the idea on the page, so that it can be tried again.
  await refuse('DELETE');
  await button('删除想法').click();
  await button('删除').click();
  await expect.element(browser.getByText('删除失败，请重试')).toBeVisible();
  await allow();
  await button('删除想法').click();
  await button('删除').click();
  await expect.element(browser.getByText('想法已删除')).toBeVisible();
  // Deleting takes away the mark but leaves the words that it stood around.
  await expect.poll(async () => (await notes.getNote(noteId))!.content).toBe('惯性与质量');

  openIdeaPage({ ideaId: id });
  await expect.element(browser.getByText('未找到想法')).toBeVisible();
});
