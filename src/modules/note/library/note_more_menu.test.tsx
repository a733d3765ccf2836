/*
 * Tests the menu of a single note by opening it from a card, with real stores and a clock set to
 * 09:00. It covers switching reviews on and off, a review that fails to start, and filing the note
 * into groups. The library is given two other selected notes, so that an action on the card's note
 * can be told apart from one on the selection.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as screen } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { NoteGroupProvider } from '@/data/group/note_group_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { ReviewController } from '@/modules/review/review_controller';
import { newNote } from '@/testing/records';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { NoteGroupController } from '../group/note_group_controller';
import { NoteCard } from './note_card';

const note = (id: number) => newNote({ id, title: `笔记${id}` });
/**
 * Serves as both tap and long press of the card, so a click that leaks from the menu to the card
 * is noticed.
 */
const openNote = vi.fn();
let groups: NoteGroupController;
let groupStore: NoteGroupProvider;

let world: TestScreen;

function openCard() {
  world.show(<NoteCard note={note(1)} onTap={openNote} onLongPress={openNote} />);
  const choose = async (name: string) => {
    await screen.getByRole('button', { name: '更多操作' }).click();
    await screen.getByRole('menuitem', { name }).click();
  };
  const tap = (name: string) => screen.getByRole('button', { name, exact: true }).click();
  return { choose, tap };
}

beforeEach(async () => {
  world = await testScreen({ stores: true, now: new Date(2027, 2, 1, 9), expectedErrors: /磁盘/ });
  world.put(ReviewController, new ReviewController());
  groupStore = world.find(NoteGroupProvider);
  // Notes 7 and 8 are selected while the card shows note 1.
  const library = { noteProvider: world.find(NoteProvider), selectedNotes: [note(7), note(8)] };
  groups = world.put(NoteGroupController, new NoteGroupController(library, groupStore));
});

test('the menu follows the review plan', async () => {
  const { choose, tap } = openCard();
  const entries = () => screen.getByRole('menuitem').elements().length;
  // This entry leaves the menu open, so its new entries can be read without opening it again.
  await choose('开启复习');
  await expect.element(screen.getByRole('menuitem', { name: /立即复习.*今天 09:05/ })).toBeVisible();
  // Four entries for the note, three for reviews and one for deletion.
  expect(entries()).toBe(8);
  await screen.getByRole('menuitem', { name: '关闭复习' }).click();
  await tap('暂停复习计划');
  await screen.getByRole('button', { name: '更多操作' }).click();
  await expect.element(screen.getByRole('menuitem', { name: '开启复习' })).toBeVisible();
  // Without a plan the three review entries shrink to one: 4 + 1 + 1.
  expect(entries()).toBe(6);
  await navigator.back();
  await expect.element(screen.getByRole('menu')).not.toBeInTheDocument();
  expect(openNote).not.toHaveBeenCalled();
});

test('a review that can not be prepared says so and closes nothing else', async () => {
  const { choose, tap } = openCard();
  await choose('开启复习');
  // Set on the prototype, the failure also reaches the controller that was registered before the
  // test.
  vi.spyOn(ReviewController.prototype, 'addNoteToImmediateReviewList').mockRejectedValueOnce(new Error('磁盘'));
  await screen.getByRole('menuitem', { name: '立即复习' }).click();
  await tap('开始复习');
  await expect.poll(() => navigator.snackbars.map(({ title }) => title)).toContain('准备失败');
  await expect.element(screen.getByRole('heading', { name: '笔记1' })).toBeVisible();
});

test('one note goes into a new group only after "确定", whatever the library has selected', async () => {
  const { choose, tap } = openCard();
  // Cancels the name dialog once and opens it again to show that the typed name is kept, then
  // creates the group and gives the answer to the question about filing.
  const createGroup = async (name: string, answer: string) => {
    await tap('创建新分组');
    await screen.getByRole('textbox').fill(name);
    await tap('取消');
    await expect.element(screen.getByRole('textbox')).not.toBeInTheDocument();
    await tap('创建新分组');
    await expect.element(screen.getByRole('textbox')).toHaveValue(name);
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
  // Refusing the question leaves the new group in place, but empty.
  expect(await notesOf('期末')).toEqual([]);
  expect(await notesOf('错题')).toEqual(['1']);
  // The library's own selection has come through untouched.
  expect(groups.selectedNoteIds).toEqual(['7', '8']);

  // An existing group takes the note on a tap, with no question in between.
  await choose('添加到分组');
  await screen.getByRole('button', { name: /期末/ }).click();
  await expect.poll(() => notesOf('期末')).toEqual(['1']);
});
