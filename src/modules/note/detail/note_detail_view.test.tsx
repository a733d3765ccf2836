import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page as browser, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { replacePrint } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { TagProvider } from '@/data/note/tag_provider';
import { PassageQuestions } from '@/markdown/marks/note_screens';
import { type NoteFields, NoteFormat, NoteModel } from '@/models/note_model';
import { MemoryBackStack } from '@/platform/back_stack';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { AppFiles } from '@/platform/files';
import { memoryPlatform } from '@/platform/memory_platform';
import { NavigatorView } from '@/widgets/navigation/navigator_view';
import { AppTheme } from '@/widgets/theme/app_theme';
import { NoteController } from '../store/note_controller';
import { NoteDetailController } from './note_detail_controller';
import { page } from './note_detail_view';

let store: NoteProvider;

beforeEach(async () => {
  replacePrint(() => {});
  for (const [key, ability] of memoryPlatform()) registry.put(key, ability);
  const factory = createMemoryDatabaseFactory();
  store = registry.put(NoteProvider, new NoteProvider(factory, registry.find(AppFiles)));
  await store.ready;
  registry.put(NoteController, new NoteController(store, new TagProvider(factory)));
  const search = { name: '/note/search', load: async () => ({ view: () => <p>搜索</p> }) };
  navigator.attach([{ name: '/note', load: async () => page }, search], new MemoryBackStack());
  await render(
    <AppTheme mode="light">
      <NavigatorView />
    </AppTheme>,
  );
});

afterEach(() => {
  navigator.reset();
  registry.reset();
});

const time = new Date(2027, 0, 1);
const save = (fields: Partial<NoteFields>) =>
  store.saveNote(new NoteModel({ title: '题', content: '', createTime: time, updateTime: time, ...fields }));
const open = (noteId: number, isGeneratingMetadata = false) =>
  navigator.toNamed('/note', { arguments: { noteId, isGeneratingMetadata } });
const button = (name: string) => browser.getByRole('button', { name, exact: true }).last();
const heading = (name: string) => browser.getByRole('heading', { name, exact: true });

test('a new note shows its outline until it is finished, and its text on request', async () => {
  const noteId = await save({ title: '解题分析笔记', content: '由此得证', format: NoteFormat.markdown, isDraft: true });
  open(noteId, true);
  await expect.element(browser.getByLabelText('加载中')).toBeVisible();
  await button('全屏显示内容').click();
  await expect.element(browser.getByText('由此得证')).toBeVisible();
  await button('退出全屏').click();
  await store.updateNote(noteId, (note) => note.copyWith({ title: '圆', keywords: ['面积'], isDraft: false }));
  await expect.element(heading('圆')).toBeVisible();
  await button('面积').click();
  await expect.element(browser.getByText('搜索')).toBeVisible();
  expect(navigator.topPage!.arguments).toEqual({ searchKeyword: '面积' });
});

test('the page can lead to where the text ends', async () => {
  const opened = open(await save({ content: '长文\n\n'.repeat(99), format: NoteFormat.markdown }));
  await expect.element(browser.getByText('长文').first()).toBeVisible();
  const { contentEnd, scrollToContentBottom } = opened.scope.find(NoteDetailController);
  scrollToContentBottom();
  await vi.waitFor(() => expect(contentEnd.current!.getBoundingClientRect().top).toBeLessThan(innerHeight));
});

test('two open pages each have their own note, and the one beneath keeps what is being edited', async () => {
  const first = open(await save({ title: '甲' }));
  await button('编辑笔记').click();
  await browser.getByRole('textbox', { name: '标题' }).fill('甲乙');
  const second = open(await save({ title: '丙' }));
  await expect.element(heading('丙')).toBeVisible();
  second.close();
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
  const field = () => globalThis.document.querySelector<HTMLElement>('[contenteditable=true]')!;
  await vi.waitFor(() => expect(field()?.textContent).toContain('设'));
  field().focus();
  await userEvent.keyboard('令');
  const write = vi.spyOn(store, 'updateNotes').mockRejectedValueOnce(new Error('磁盘已满'));
  await button('保存').click();
  await expect.element(browser.getByText('保存笔记失败：磁盘已满')).toBeVisible();
  expect(field().textContent).toContain('令');
  await button('保存').click();
  await expect.element(button('编辑笔记')).toBeVisible();
  expect(write).toHaveBeenCalledTimes(2);
  expect(JSON.parse((await store.getNote(noteId))!.content)).toEqual([{ insert: '令设 ' }, ...document.slice(1)]);
});

test('a selection in a rich text goes to the model with its formulas', async () => {
  const ask = vi.fn();
  registry.put(PassageQuestions, { ask });
  const document = [{ insert: '设 ' }, { insert: { 'latex-inline': 'x^2' } }, { insert: '\n' }];
  const noteId = await save({ content: JSON.stringify(document), format: NoteFormat.richText });
  open(noteId);
  await expect.element(browser.getByText('设')).toBeVisible();
  getSelection()!.selectAllChildren(browser.getByText('设').element());
  await button('与AI对话').click();
  expect(ask).toHaveBeenCalledWith(noteId, expect.stringContaining('设 $x^2$'));
});
