import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { replacePrint } from '@/base/log';
import { EventService } from '@/core/event_service';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteGroupProvider } from '@/data/group/note_group_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { MemoryHealthProvider } from '@/data/review/memory_health_provider';
import { ReviewService } from '@/data/review/review_service';
import { NoteModel } from '@/models/note_model';
import { ReviewController } from '@/modules/review/review_controller';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { MemoryFiles } from '@/platform/files';
import { memoryPlatform } from '@/platform/memory_platform';
import { NavigatorView } from '@/widgets/navigation/navigator_view';
import { AppTheme } from '@/widgets/theme/app_theme';
import { NoteGroupController } from '../group/note_group_controller';
import { NoteCard } from './note_card';

const time = new Date(2027, 0, 1, 8, 5);
const note = (id: number) => new NoteModel({ id, title: `笔记${id}`, content: '', createTime: time, updateTime: time });
const openNote = vi.fn();
let groups: NoteGroupController;
let groupStore: NoteGroupProvider;

async function openCard() {
  navigator.to({ view: () => <NoteCard note={note(1)} onTap={openNote} onLongPress={openNote} /> });
  const screen = await render(
    <AppTheme mode="light">
      <NavigatorView />
    </AppTheme>,
  );
  const choose = async (name: string) => {
    await screen.getByRole('button', { name: '更多操作' }).click();
    await screen.getByRole('menuitem', { name }).click();
  };
  const tap = (name: string) => screen.getByRole('button', { name, exact: true }).click();
  return { screen, choose, tap };
}

beforeEach(() => {
  replacePrint(() => {});
  for (const [key, ability] of memoryPlatform()) registry.put(key, ability);
  const factory = createMemoryDatabaseFactory();
  registry.put(EventService, new EventService());
  registry.put(ReviewService, new ReviewService(new MemoryHealthProvider(factory)));
  registry.put(ReviewController, new ReviewController());
  groupStore = new NoteGroupProvider(factory);
  const library = { noteProvider: new NoteProvider(factory, new MemoryFiles()), selectedNotes: [note(7), note(8)] };
  groups = registry.put(NoteGroupController, new NoteGroupController(library, groupStore));
});

afterEach(() => {
  navigator.reset();
  registry.reset();
});

test('the menu follows the review plan', async () => {
  const { screen, choose, tap } = await openCard();
  const entries = () => screen.getByRole('menuitem').elements().length;
  await choose('开启复习');
  await expect.element(screen.getByRole('menuitem', { name: /立即复习.*明天/ })).toBeVisible();
  expect(entries()).toBe(8);
  await screen.getByRole('menuitem', { name: '关闭复习' }).click();
  await tap('暂停复习计划');
  await screen.getByRole('button', { name: '更多操作' }).click();
  await expect.element(screen.getByRole('menuitem', { name: '开启复习' })).toBeVisible();
  expect(entries()).toBe(6);
  await navigator.back();
  await expect.element(screen.getByRole('menu')).not.toBeInTheDocument();
  expect(openNote).not.toHaveBeenCalled();
});

test('a review that can not be prepared says so and closes nothing else', async () => {
  const { screen, choose, tap } = await openCard();
  await choose('开启复习');
  vi.spyOn(ReviewController.prototype, 'addNoteToImmediateReviewList').mockRejectedValueOnce(new Error('disk'));
  await screen.getByRole('menuitem', { name: '立即复习' }).click();
  await tap('开始复习');
  await expect.poll(() => navigator.snackbars.map(({ title }) => title)).toContain('准备失败');
  await expect.element(screen.getByRole('heading', { name: '笔记1' })).toBeVisible();
});

test('one note goes into a new group only after "确定", whatever the library has selected', async () => {
  const { screen, choose, tap } = await openCard();
  const createGroup = async (name: string, answer: string) => {
    await tap('创建新分组');
    await screen.getByRole('textbox').fill(name);
    await tap('创建');
    const question = screen.getByRole('dialog', { name: '添加到新分组' });
    await expect.element(question.getByText(`是否将选中的1条笔记添加到「${name}」分组?`)).toBeVisible();
    await question.getByRole('button', { name: answer }).click();
    // The layers that still move out have buttons of the same names.
    await expect.element(question).not.toBeInTheDocument();
  };
  await choose('添加到分组');
  await createGroup('期末', '取消');
  await createGroup('错题', '确定');
  await expect.element(screen.getByText('选择分组')).not.toBeInTheDocument();
  const notesOf = (name: string) =>
    groupStore.getNoteIdsInGroup(groups.groups.find((group) => group.name === name)!.id!);
  expect(await notesOf('期末')).toEqual([]);
  expect(await notesOf('错题')).toEqual(['1']);
  expect(groups.selectedNoteIds).toEqual(['7', '8']);

  await choose('添加到分组');
  await screen.getByRole('button', { name: /期末/ }).click();
  await expect.poll(() => notesOf('期末')).toEqual(['1']);
});
