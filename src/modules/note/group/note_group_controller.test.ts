import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import { beforeEach, expect, test, vi } from 'vitest';
import { navigator } from '@/core/navigator';
import { NoteGroupProvider } from '@/data/group/note_group_provider';
import { NoteProvider } from '@/data/note/note_provider';
import type { NoteGroup } from '@/models/note_group';
import type { NoteModel } from '@/models/note_model';
import { newNote } from '@/testing/records';
import { testWorld } from '@/testing/test_world';
import { NoteGroupController } from './note_group_controller';

/** What the group controller needs of the note library. */
class Library {
  selectedNotes: readonly NoteModel[] = [];
  constructor(readonly noteProvider: NoteProvider) {
    makeAutoObservable(this, { noteProvider: false, selectedNotes: observableRef });
  }
}

const blue = 0xff2196f3;
let library: Library;
let store: NoteGroupProvider;
let controller: NoteGroupController;

// The expected error is there for the test that renames a table. The tests also rely on put
// running onInit: without its subscription to writtenIds, the counts would not follow the writes.
beforeEach(async () => {
  const world = await testWorld({ stores: true, expectedErrors: /no such table/ });
  library = new Library(world.find(NoteProvider));
  store = world.find(NoteGroupProvider);
  controller = world.put(NoteGroupController, new NoteGroupController(library, store));
});

/**
 * The saves are awaited one by one, so that ids rise with the titles; the tests count on the notes
 * 1, 2 and 3 coming back in that order.
 */
async function addNotes(count: number): Promise<NoteModel[]> {
  for (let number = 1; number <= count; number++) await library.noteProvider.saveNote(newNote({ title: `${number}` }));
  return library.noteProvider.getNotes({ orderBy: 'title', ascending: true });
}

const select = (notes: readonly NoteModel[]) =>
  runInAction(() => {
    library.selectedNotes = notes;
  });
const messages = () => navigator.snackbars.map(({ title, message }) => `${title}: ${message}`);
/**
 * Does not settle before the dialog is answered when notes are selected. Awaiting it ahead of
 * answer would hang the test.
 */
const create = async (name: string, addNotes?: (group: NoteGroup) => unknown) => {
  const group = (await controller.createGroup(name, blue))!;
  await controller.fillNewGroup(group, addNotes);
  return group;
};
/**
 * The dialog opens some time after create is called, since the group is stored first. The check of
 * isOpen keeps a second answer from landing on a dialog that is already closed.
 */
const answer = async (isWanted: boolean) => {
  const dialog = await vi.waitUntil(() => navigator.entries.find((entry) => entry.kind === 'dialog' && entry.isOpen));
  dialog.close(isWanted);
};

test('a new group takes the selected notes only when the student wants it', async () => {
  select(await addNotes(3));
  const refused = create('期末');
  await answer(false);
  const accepted = create('期末');
  await answer(true);
  const [first, second] = [await refused, await accepted];
  expect([first.name, second.name]).toEqual(['期末', '期末 (1)']);
  expect([first, second].map(({ id }) => controller.getGroupStats(id!)?.noteCount)).toEqual([0, 3]);
  expect(messages()).toEqual(['成功: 已创建分组「期末」', '成功: 已创建分组「期末 (1)」']);

  // Chosen notes take the place of the three selected ones. As a function is passed, it runs
  // instead of the default adding and receives the stored group.
  controller.chooseNotes(['2']);
  const file = vi.fn();
  const single = create('错题', file);
  await answer(true);
  expect(file).toHaveBeenCalledWith(await single);
  expect(controller.selectedNoteIds).toEqual(['2']);
  controller.chooseNotes(null);
  expect(controller.selectedNoteIds).toEqual(['1', '2', '3']);
});

test('every write answers whether it succeeded', async () => {
  const group = (await controller.createGroup('a', blue))!;
  expect(await controller.addSelectedNotesToGroup(group.id!)).toBe(false);
  // From here on, statements that use the relation table under its old name fail.
  await (await store.ready).execute('ALTER TABLE NoteGroupRelation RENAME TO gone');
  expect([
    await controller.addSelectedNotesToGroup(group.id!, ['1']),
    await controller.removeNoteFromGroup('1', group.id!),
    await controller.deleteGroup(group.id!),
    await controller.isNoteInGroup('1', group.id!),
  ]).toEqual([false, false, false, false]);
  // One hint and three failed writes make four messages; isNoteInGroup answers false without
  // adding one.
  expect(messages()).toEqual([
    '提示: 请先选择需要添加到分组的笔记',
    '错误: 添加笔记到分组失败: 应用遇到意外问题',
    expect.stringMatching('错误: 从分组中移除笔记失败: '),
    expect.stringMatching('错误: 删除分组失败: '),
  ]);
  // Groups that cannot be read are not lost.
  await controller.loadGroupsWithStats();
  expect(controller.groups).toHaveLength(1);
  expect(controller).toMatchObject({ isLoading: false, hasFailed: true });
});

test('a group counts its notes without those that are deleted, whoever deletes them', async () => {
  select(await addNotes(3));
  const creation = create('a');
  await answer(true);
  const { id } = await creation;
  // Written past the controller, so the count must be waited for. Neither id belongs to a saved
  // note, yet both count: 3 + 2 = 5.
  await store.addNotesToGroup(['x', '99'], id!);
  await vi.waitFor(() => expect(controller.getGroupStats(id!)?.noteCount).toBe(5));

  // Takes 2 and 99 away and leaves 1, 3 and x. The removal after it goes through the controller,
  // which awaits its reading before it answers, so the final count of 1 needs no waiting.
  await store.removeNotesFromAllGroups([2, 99]);
  await vi.waitFor(() => expect(controller.getGroupStats(id!)?.noteCount).toBe(3));
  expect(await controller.removeNotesFromGroup(['1', '3'], id!)).toBe(true);
  expect(messages().at(-1)).toBe('成功: 已从分组中移除 2 条笔记');
  expect(controller.getGroupStats(id!)?.noteCount).toBe(1);
});
