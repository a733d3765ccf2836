/*
 * Checks the group page's controller against test stores, and the statistics functions on records
 * made by hand. Each test starts with a new world and an empty group 'a'; `fillGroup` adds notes
 * and `open` puts a controller on them. The controller reads asynchronously and follows later
 * changes, so most expectations on its notes are polled with `vi.waitFor`. Spies on the providers
 * delay or fail single reads to hold the page in states that would otherwise pass too quickly.
 */
import { autorun } from 'mobx';
import { beforeEach, expect, test, vi } from 'vitest';
import { navigator } from '@/core/navigator';
import { NoteGroupProvider } from '@/data/group/note_group_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { ReviewService } from '@/data/review/review_service';
import { MasteryLevel } from '@/models/mastery';
import { MemoryHealth, ReviewStatus } from '@/models/memory_health';
import { NoteGroup } from '@/models/note_group';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { newNote } from '@/testing/records';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { GroupDetailController } from './group_detail_controller';
import { getEnhancedReviewStatistics, getMasteryStatistics, getReviewStatusMessage } from './group_statistics';
import { NoteGroupController } from './note_group_controller';

/**
 * Noon on the first of January, as months count from 0. The review times below are measured from
 * it.
 */
const now = new Date(2027, 0, 1, 12);
let world: TestWorld;
let notes: NoteProvider;
let groups: NoteGroupProvider;
let group: NoteGroup;

// The group must be stored before a test fills it, and the pattern names the errors that tests
// provoke on purpose: the simulated disk failure and the renamed table.
beforeEach(async () => {
  world = await testWorld({ stores: true, now, expectedErrors: /磁盘|no such table/ });
  notes = world.find(NoteProvider);
  groups = world.find(NoteGroupProvider);
  world.put(NoteGroupController, new NoteGroupController({ noteProvider: notes, selectedNotes: [] }, groups));
  group = new NoteGroup('期末', { id: 'a' });
  await groups.createGroup(group);
});

const open = () => world.put(GroupDetailController, new GroupDetailController(group)) as GroupDetailController;
const titles = (page: GroupDetailController) => page.notes.map((note) => note.title);

/**
 * Saves one note after the other, so the ids are given in the order of the names, which the
 * expected titles rely on.
 */
async function fillGroup(...names: string[]): Promise<string[]> {
  const ids: string[] = [];
  for (const title of names) ids.push(String(await notes.saveNote(newNote({ title }))));
  await groups.addNotesToGroup(ids, 'a');
  return ids;
}

/**
 * Polls for the dialog, which opens some time after the call that asks. That call must be started
 * but not awaited before this, since it ends only with the answer.
 */
async function answer(isSure: boolean): Promise<void> {
  const dialog = await vi.waitUntil(() => navigator.entries.find((entry) => entry.kind === 'dialog' && entry.isOpen));
  dialog.close(isSure);
}

test('the page has the notes of its group, whoever adds, changes or deletes them', async () => {
  await fillGroup('1', '2');
  const page = open();
  await vi.waitFor(() => expect(titles(page)).toEqual(['1', '2']));
  const [third] = await fillGroup('3');
  // Neither id has a note behind it: 99 was not saved and 'x' is not a number. The page must still
  // show just the three.
  await groups.addNotesToGroup(['99', 'x'], 'a');
  await vi.waitFor(() => expect(titles(page)).toEqual(['1', '2', '3']));

  // This spy still calls the real method. It is set after the first notes were read, so it records
  // later reads only.
  const read = vi.spyOn(notes, 'getNotesByIds');
  await notes.updateNote(Number(third), (note) => note.copyWith({ title: '三', isFavorite: true }));
  await vi.waitFor(() => expect(page.favoriteCount).toBe(1));
  await groups.removeNoteFromGroup('1', 'a');
  await vi.waitFor(() => expect(titles(page)).toEqual(['2', '三']));
  await notes.deleteNote(page.notes[0]!.id!);
  await vi.waitFor(() => expect(titles(page)).toEqual(['三']));
  // Of hundreds of notes only what has changed is read again.
  expect(read.mock.calls.flat(2)).not.toContain(1);
});

// With 25 notes, the first read brings 20 and the second the other 5.
test('the first notes of a large group are there before the others, and all are counted', async () => {
  await fillGroup(...Array.from({ length: 25 }, (_, index) => `${index}`));
  // Bound before the spy replaces the method, so the mocks can still reach the real read.
  const read = notes.getNotesByIds.bind(notes);
  let readOthers = () => {};
  const others = new Promise<void>((resolve) => {
    readOthers = resolve;
  });
  // The first read passes at once; the second waits for `readOthers()`, which keeps the half-read
  // state in place long enough to be checked.
  vi.spyOn(notes, 'getNotesByIds')
    .mockImplementationOnce(read)
    .mockImplementationOnce((ids) => others.then(() => read(ids)));
  const page = open();
  await vi.waitFor(() => expect(page.notes).toHaveLength(20));
  // The count is 25 already while 20 notes are shown, since until the list is complete it comes
  // from the members of the group.
  expect([page.noteCount, page.isComplete]).toEqual([25, false]);
  readOthers();
  await vi.waitFor(() => expect(titles(page).at(-1)).toBe('24'));
  expect([page.noteCount, page.isComplete]).toEqual([25, true]);
});

test('a note that changes while the group is read is shown as it is now', async () => {
  const [first] = await fillGroup('1');
  const read = notes.getNotesByIds.bind(notes);
  // The title changes after the records were fetched but before they are handed over, so the page
  // receives a stale '1' and must still end up with '一'.
  vi.spyOn(notes, 'getNotesByIds').mockImplementationOnce(async (ids) => {
    const found = await read(ids);
    await notes.updateNote(Number(first), (note) => note.copyWith({ title: '一' }));
    return found;
  });
  const page = open();
  await vi.waitFor(() => expect(titles(page)).toEqual(['一']));
});

test('a selected note stays selected when it changes, and none that has left', async () => {
  await fillGroup('1', '2', '3');
  const page = open();
  await vi.waitFor(() => expect(page.notes).toHaveLength(3));
  const [first, second] = page.notes;
  page.toggleNoteSelection(first!);
  // A tap selects here instead of opening the note, because the line before has started the
  // selection.
  page.handleNoteTap(second!);
  // Pinning changes the first note and the removal takes the second away; one selected note must
  // remain, in its new version.
  await notes.updateNotePinned(first!.id!, true);
  await groups.removeNoteFromGroup(String(second!.id), 'a');
  await vi.waitFor(() => expect(page.notes).toHaveLength(2));
  expect(page.notes.filter((note) => page.isSelected(note))).toEqual([
    expect.objectContaining({ title: '1', isPinned: true }),
  ]);
  expect(page.selectedNotes).toHaveLength(1);

  // Only the next removal fails. The three rounds are thus a refusal, a confirmed removal that
  // fails, and one that succeeds; only the last ends the selection, and the refusal leaves no
  // message.
  vi.spyOn(groups, 'removeNotesFromGroup').mockRejectedValueOnce(new Error('磁盘'));
  for (const [isSure, isSelecting] of [
    [false, true],
    [true, true],
    [true, false],
  ] as const) {
    const removal = page.confirmRemoveSelectedNotes();
    await answer(isSure);
    await removal;
    expect(page.isSelectionMode).toBe(isSelecting);
  }
  await vi.waitFor(() => expect(titles(page)).toEqual(['3']));
  expect(navigator.snackbars.map(({ message }) => message)).toEqual([
    '从分组中移除笔记失败: 磁盘',
    '已从分组中移除 1 条笔记',
  ]);
});

test('a group that cannot be read is not shown as empty, and can be tried again', async () => {
  await fillGroup('1');
  const database = await groups.ready;
  // Without its table the membership of the group can't be read, which must count as a failure and
  // not as a group without notes.
  await database.execute('ALTER TABLE NoteGroupRelation RENAME TO gone');
  const page = open();
  await vi.waitFor(() => expect(page.hasFailed).toBe(true));
  expect(page.hasLoaded).toBe(false);
  await database.execute('ALTER TABLE gone RENAME TO NoteGroupRelation');
  // Now the table is back but one read of the notes fails, so the second call has to recover from
  // that as well.
  vi.spyOn(notes, 'getNotesByIds').mockRejectedValueOnce(new Error('磁盘'));
  await page.loadGroupNotes();
  await page.loadGroupNotes();
  expect([page.hasFailed, titles(page)]).toEqual([false, ['1']]);

  // Without a group there is nothing to read, so the page counts as loaded from the start.
  const withoutGroup = world.put(GroupDetailController, new GroupDetailController(undefined)) as GroupDetailController;
  expect([withoutGroup.hasLoaded, withoutGroup.group.name]).toEqual([true, '']);
});

test('the figures follow the reviews', async () => {
  const [first] = await fillGroup('1', '2');
  const page = open();
  await vi.waitFor(() => expect(page.notes).toHaveLength(2));
  expect([page.masteryStats.size, page.reviewStats.inReviewCount]).toEqual([0, 0]);
  const reviews = world.find(ReviewService);
  // Only the first of the two notes enters the review plan, so the figures count one.
  await reviews.createOrUpdateMemoryHealth(Number(first));
  expect([...page.masteryStats]).toEqual([['熟悉', 1]]);
  expect(page.reviewStats).toMatchObject({ inReviewCount: 1, upcomingCount: 1, completedCount: 0 });

  let dueCount = 0;
  // The autorun keeps observing the figures, so `dueCount` changes only if they are worked out
  // again without anyone asking. Two days are passed below, with no review in between.
  const stop = autorun(() => {
    dueCount = page.reviewStats.dueCount;
  });
  world.passTime(2 * 86_400_000);
  world.find(MemoryLifecycle).setInForeground(false);
  expect(dueCount).toBe(1);
  stop();

  await reviews.completeReview(Number(first), MasteryLevel.poor);
  expect([...page.masteryStats]).toEqual([['不会', 1]]);
  expect(page.reviewStatusMessage).toBe('今日复习已完成，知识在成长！');
});

// Each case is counted together with `later`, which lies one second beyond the three days and so
// adds to `inReviewCount` alone. That gives 2 there and 1 in the figure under test.
test('each note counts where it stands in the plan', () => {
  const inSeconds = (seconds: number) => new Date(now.getTime() + seconds * 1000);
  const record = (seconds: number, initialStatus = ReviewStatus.pending, initialScore = 95) =>
    new MemoryHealth(1, { nextReviewTime: inSeconds(seconds), initialStatus, initialScore });
  const threeDays = 3 * 86_400;
  const later = record(threeDays + 1, ReviewStatus.pending, 40);
  const reviewed = record(0);
  reviewed.completeReview(MasteryLevel.excellent, 0);
  // The times sit one second from the limits: a second overdue is due even with the status
  // completed, and a second short of three days (259,199 s) is still upcoming.
  const cases = [
    [record(-1, ReviewStatus.completed), 'dueCount', '复习一下增强记忆，让知识更牢固！'],
    [record(1, ReviewStatus.postponed), 'postponedCount', '稍后找个合适时间，为知识充电吧！'],
    [record(threeDays - 1), 'upcomingCount', '提前复习，步步为赢！'],
    [reviewed, 'completedCount', '今日复习已完成，知识在成长！'],
  ] as const;
  const none = { dueCount: 0, upcomingCount: 0, completedCount: 0, postponedCount: 0 };
  for (const [health, figure, message] of cases) {
    const statistics = getEnhancedReviewStatistics([later, health]);
    expect(statistics).toEqual({ ...none, [figure]: 1, inReviewCount: 2 });
    expect(getReviewStatusMessage(statistics)).toBe(message);
  }
  expect(getReviewStatusMessage(getEnhancedReviewStatistics([later]))).toBe('制定复习计划，记忆更持久！');
  // The scores decide here: 40 counts as '模糊' and the default 95 as '精通'.
  expect([...getMasteryStatistics([later, record(0)])]).toEqual([
    ['模糊', 1],
    ['精通', 1],
  ]);
});
