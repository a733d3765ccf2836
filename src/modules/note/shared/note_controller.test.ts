/*
 * Runs the note library against the stores of a test world and checks what it shows after paging,
 * filtering, saving, selecting and deleting. The stores and tags are shared variables that are
 * filled anew before each test. A saved note has its number as title and its times at that minute,
 * so the default order reads as falling numbers. The list follows the store a little later, so
 * tests wait for it before they compare. A restart is played by taking the controller out of the
 * registry and opening another on the same stores.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteGroupProvider } from '@/data/group/note_group_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { TagProvider } from '@/data/note/tag_provider';
import { ReviewService } from '@/data/review/review_service';
import { TagController } from '@/data/tag_controller';
import { NoteGroup } from '@/models/note_group';
import type { NoteFields, NoteModel } from '@/models/note_model';
import { TagCategory, TagModel } from '@/models/tag_model';
import { MemoryPreferences } from '@/platform/preferences';
import { newNote } from '@/testing/records';
import { storedTags } from '@/testing/test_stores';
import { testWorld } from '@/testing/test_world';
import { NoteController } from './note_controller';

let store: NoteProvider;
let tagStore: TagProvider;
let prefs: MemoryPreferences;
let groups: NoteGroupProvider;
let reviews: ReviewService;
let tags: Record<string, TagModel>;

beforeEach(async () => {
  const world = await testWorld({
    stores: true,
    expectedErrors: /磁盘|跳过无法读取的一行|未能从本机删除|笔记不存在|获取标签笔记数量失败/,
  });
  store = world.find(NoteProvider);
  tagStore = world.find(TagProvider);
  prefs = world.find(MemoryPreferences);
  groups = world.find(NoteGroupProvider);
  reviews = world.find(ReviewService);
  tags = await storedTags();
});

/**
 * A minute above 59 rolls over into the next hour, so a larger number still gives a later time.
 */
const minute = (number: number) => new Date(2027, 0, 1, 0, number);
/**
 * The given fields come last and so win over the title and times made from the number. The result
 * is the note's id, which the test of tags uses.
 */
const save = (number: number, fields: Partial<NoteFields> = {}) =>
  store.saveNote(newNote({ title: `${number}`, createTime: minute(number), updateTime: minute(number), ...fields }));
const saveMany = async (count: number, fields?: (number: number) => Partial<NoteFields>) => {
  for (let number = 1; number <= count; number++) await save(number, fields?.(number));
};

async function openLibrary(): Promise<NoteController> {
  const library = new NoteController(store, registry.find(TagController));
  registry.put(NoteController, library);
  // The library counts as loading until its first read has succeeded or failed, so this returns
  // after a failed read too. Clearing lost group links comes after that read and may still be
  // running.
  await vi.waitFor(() => expect(library.isLoading).toBe(false));
  return library;
}

const titles = (notes: readonly NoteModel[]) => notes.map((note) => note.title).join(' ');
/**
 * Counts down with both ends included: 45 and 26 give 20 titles, one full page. The first number
 * must not be the smaller one.
 */
const numbers = (from: number, to: number) =>
  Array.from({ length: from - to + 1 }, (_, index) => from - index).join(' ');

const selected = (library: NoteController) => titles(library.selectedNotes);
/**
 * Finds loaded notes only; a title that is not in the list yet makes this throw.
 */
const idOf = (library: NoteController, title: string) => library.notes.find((note) => note.title === title)!.id!;

/** Lets the following page reads wait until they are released. */
function holdReads() {
  // Bound before the spy takes its place, or the replacement would call itself.
  const read = store.getNoteIds.bind(store);
  const held: (() => void)[] = [];
  const reads = vi.spyOn(store, 'getNoteIds').mockImplementation(async (page) => {
    const ids = await read(page);
    // The store has answered by now and just the answer is held back. A released read therefore
    // brings the ids as they stood when it was asked for.
    await new Promise<void>((resolve) => held.push(resolve));
    return ids;
  });
  return { reads, held };
}

test('loads page after page, and an empty page is the last', async () => {
  await saveMany(45);
  const library = await openLibrary();
  expect(titles(library.notes)).toBe(numbers(45, 26));
  await library.loadNotes();
  await library.loadNotes();
  expect(titles(library.notes)).toBe(numbers(45, 1));
  // Pages of 20 bring 20, 20 and 5 notes. The short third page does not end the list; the empty
  // fourth one does.
  expect(library.hasMore).toBe(true);
  await library.loadNotes();
  expect(library.hasMore).toBe(false);
});

test('a note that cannot be read is left out, and no other is repeated or skipped for it', async () => {
  await saveMany(45);
  // Written past the provider, since the date has to be one that can't be read back. The first
  // page then covers the ids 45 to 26 but shows 19 notes. An offset counted from the shown notes
  // would be 19 and bring 26 a second time.
  await (await store.ready).execute("UPDATE Note SET create_time = '2024/1/1' WHERE title IN ('40', '20')");
  const library = await openLibrary();
  await library.loadNotes();
  await library.loadNotes();
  expect(titles(library.notes)).toBe([numbers(45, 41), numbers(39, 21), numbers(19, 1)].join(' '));
});

test('notes that an earlier run left unfinished are in the first list', async () => {
  await save(1, { isDraft: true, content: 'typed text' });
  const library = await openLibrary();
  // Unfinished notes are finished before the first read of the list, so no refresh is needed to
  // see this one.
  expect(library.notes[0]).toMatchObject({ title: '1', content: 'typed text', isDraft: false });
});

test('filters tapped faster than the store answers end at the last choice', async () => {
  await saveMany(50, (number) => ({ keywords: [number % 2 ? 'odd' : 'even'], isFavorite: number === 2 }));
  const library = await openLibrary();
  const { reads, held } = holdReads();
  library.toggleKeyword('odd');
  await vi.waitFor(() => expect(held).toHaveLength(1));
  // These three changes fall into the held read for the odd notes. Together they ask for favorites
  // with the keyword even, which fits note 2 alone.
  library.clearKeywordFilter();
  library.toggleFavoriteFilter();
  library.toggleKeyword('even');
  const before = titles(library.notes);
  held.shift()!();
  await vi.waitFor(() => expect(held).toHaveLength(1));
  // The answer for the odd notes has come but is not shown, because the filters have moved on
  // since it was asked for.
  expect(titles(library.notes)).toBe(before);
  held.shift()!();
  await vi.waitFor(() => expect(library.isLoading).toBe(false));
  expect(titles(library.notes)).toBe('2');
  // Four changes cost two reads: the one under way and one for the three made meanwhile.
  expect(reads).toHaveBeenCalledTimes(2);
});

test('a changed order in the store neither repeats nor skips a note', async () => {
  await saveMany(45, (number) => ({ isPinned: number === 1 }));
  const library = await openLibrary();
  // The first page was 1 and 45 to 27. Without its pin, note 1 falls to the end of the store's
  // order but keeps its place in the loaded list, where its record is just replaced.
  await library.toggleNotePinned(library.notes[0]!);
  expect(library.notes[0]).toMatchObject({ title: '1', isPinned: false });
  await library.loadNotes();
  // In the new order 26 stands at index 19, so a plain read from offset 20 would start at 25 and
  // skip it.
  expect(titles(library.notes)).toBe(numbers(45, 6));

  // A mark set on the note's own page goes past the library.
  await store.updateNoteContent(idOf(library, '6'), 'marked');
  await library.loadNotes();
  // The write moves 6 from the fortieth place to the first. The 40 loaded notes remain the same
  // set, and 5 to 1 follow without a gap.
  expect(titles(library.notes)).toBe(`6 ${numbers(45, 7)} ${numbers(5, 1)}`);
});

test('saving keeps what is loaded, and the records of unchanged notes', async () => {
  await saveMany(45);
  const library = await openLibrary();
  await library.loadNotes();
  const [first, second] = library.notes;
  expect(await library.saveNote(second!.copyWith({ title: 'new' }))).toBe(true);
  await library.list.catchUp();
  expect(library.notes).toHaveLength(40);
  // Compares the object itself: a note that did not change keeps its record through the reading.
  expect(library.notes[0]).toBe(first);
  expect(library.notes[1]!.title).toBe('new');
});

test('a failed read keeps the notes and never looks like an empty library', async () => {
  const failure = vi.spyOn(store, 'getNoteIds').mockRejectedValue(new Error('磁盘'));
  const library = await openLibrary();
  expect(library).toMatchObject({ list: { hasFailed: true }, notes: [] });
  failure.mockRestore();
  await save(1);
  await library.refreshNotes();
  vi.spyOn(store, 'getNoteIds').mockRejectedValue(new Error('磁盘'));
  await library.refreshNotes();
  // The failure is reported beside the notes of the last good read, which stay in the list.
  expect(library.list.hasFailed).toBe(true);
  expect(titles(library.notes)).toBe('1');
});

test('the selection holds notes, not records, and loses what is deleted', async () => {
  await saveMany(4);
  const library = await openLibrary();
  library.toggleNoteSelection(library.notes[0]!);
  library.toggleNoteSelection(library.notes[1]!);
  await library.saveNote(library.notes[0]!.copyWith({ content: 'new' }));
  await library.list.catchUp();
  // Saving has put a new record in the list for note 4. It still counts as selected, so the
  // selection does not depend on the object.
  expect(library.selection.has(library.notes[0]!)).toBe(true);
  expect(library.selectedNotes[0]!.content).toBe('new');
  library.toggleNoteSelection(library.notes[0]!);
  expect(selected(library)).toBe('3');

  // Note 3 is the last one selected, so its deletion also ends the selecting.
  await library.deleteNote(library.notes[1]!.id!);
  expect(library.selection.isSelecting).toBe(false);
  library.toggleAllNotes();
  expect(selected(library)).toBe('4 2 1');
  library.toggleAllNotes();
  expect(library.selection.isSelecting).toBe(false);
});

test('a changed filter ends the selection, also one made before its notes come, and starts at the top', async () => {
  await saveMany(3, (number) => ({ isFavorite: number === 1 }));
  const library = await openLibrary();
  library.toggleNoteSelection(library.notes[0]!);
  library.list.place.offset = 900;
  const { held } = holdReads();
  library.toggleFavoriteFilter();
  // Holds without waiting, because the selection is ended before the list starts to load.
  expect(library.selection.isSelecting).toBe(false);
  await vi.waitFor(() => expect(held).toHaveLength(1));
  // The old list is still on screen while the read is held, so 2 and 1 can be selected. When the
  // favorites arrive, 2 is no longer listed and drops out of the selection.
  library.toggleNoteSelection(library.notes[1]!);
  library.toggleNoteSelection(library.notes[2]!);
  held.shift()!();
  await vi.waitFor(() => expect(selected(library)).toBe('1'));
  expect(library.list.place.offset).toBe(0);
});

test('deletes what was selected when the question was asked, or nothing', async () => {
  await saveMany(4);
  const library = await openLibrary();
  const [four, three, two, one] = library.notes;
  for (const note of [four!, three!, two!]) library.toggleNoteSelection(note);
  // The store refuses once. The notes then stay in the list and remain selected, and a second try
  // can follow.
  vi.spyOn(store, 'deleteNotes').mockResolvedValueOnce(false);
  await library.deleteSelectedNotes();
  expect(selected(library)).toBe('4 3 2');
  expect(navigator.snackbars[0]!.title).toBe('删除失败');

  // The notes are taken at the moment of the call. Note 1, selected while the deletion runs, is
  // not part of it and stays.
  const deletion = library.deleteSelectedNotes();
  library.toggleNoteSelection(one!);
  await deletion;
  expect(titles(library.notes)).toBe('1');
  expect(selected(library)).toBe('1');
});

test('a deleted note leaves groups and review plan, and what fails there does not bring it back', async () => {
  await saveMany(2);
  const library = await openLibrary();
  const [second, first] = library.notes;
  const groupId = await groups.createGroup(new NoteGroup('期末'));
  await groups.addNotesToGroup(
    [second!, first!].map(({ id }) => String(id)),
    groupId,
  );
  await reviews.createOrUpdateMemoryHealth(second!.id!);

  await library.deleteNote(second!.id!);
  expect(await groups.getNoteIdsInGroup(groupId)).toEqual([String(first!.id)]);
  expect(reviews.getMemoryHealth(second!.id!)).toBeNull();

  // By the time the groups fail, the note is gone from the store. The failure is logged and the
  // call does not throw, but the link stays behind.
  vi.spyOn(groups, 'removeNotesFromAllGroups').mockRejectedValue(new Error('磁盘'));
  await library.deleteNote(first!.id!);
  expect(library.notes).toEqual([]);

  // The next start finds the link that stayed, once the notes can be read.
  vi.restoreAllMocks();
  registry.remove(NoteController);
  const failure = vi.spyOn(store, 'getLostNoteIds').mockRejectedValue(new Error('磁盘'));
  await openLibrary();
  await vi.waitFor(() => expect(failure).toHaveBeenCalled());
  // Since the read of lost notes failed, no link is removed, not even one whose note is really
  // gone.
  expect(await groups.getNoteIdsInGroup(groupId)).toEqual([String(first!.id)]);
  failure.mockRestore();
  registry.remove(NoteController);
  await openLibrary();
  await vi.waitFor(async () => expect(await groups.getNoteIdsInGroup(groupId)).toEqual([]));
});

test('a flag changes on the stored note, and a failure is no success', async () => {
  await save(1);
  const library = await openLibrary();
  const shown = library.notes[0]!;
  // The record in hand is now older than the stored note. Writing it back whole would lose this
  // content; the toggle changes the flag on the stored note instead.
  await store.updateNoteContent(shown.id!, 'marked');
  expect(await library.toggleNoteFavorite(shown)).toBe(true);
  expect(await store.getNote(shown.id!)).toMatchObject({ content: 'marked', isFavorite: true });
  await store.deleteNote(shown.id!);
  expect(await library.toggleNoteFavorite(shown)).toBe(false);
  expect(await library.saveNote(shown)).toBe(false);
  expect(navigator.snackbars.map(({ title }) => title)).toEqual(['错误', '错误']);
});

test('tags filter together; a subject, a mastery level and a deleted tag each leave alone', async () => {
  const own = await tagStore.saveTag(new TagModel({ name: '期末', category: TagCategory.custom }));
  const { 数学: maths, 物理: physics, 不懂: unclear } = tags as Record<string, TagModel>;
  await save(1, { tags: [maths!, own] });
  await save(2, { tags: [maths!, unclear!] });
  const third = await save(3, { tags: [physics!] });
  const library = await openLibrary();
  await vi.waitFor(() => expect(library.getSubjectNoteCount('数学')).toBe(2));
  await store.updateNote(third, (note) => note.copyWith({ tags: [maths!] }));
  await library.list.catchUp();
  await vi.waitFor(() => expect(library.getSubjectNoteCount('数学')).toBe(3));
  vi.spyOn(store, 'getTagNoteCounts').mockRejectedValueOnce(new Error('busy'));
  await library.refreshNotes();
  // A count that fails leaves the former numbers standing.
  expect(library.getSubjectNoteCount('数学')).toBe(3);
  await store.updateNote(third, (note) => note.copyWith({ tags: [physics!] }));
  const shown = async () => {
    await library.refreshNotes();
    return titles(library.notes);
  };
  // A custom tag with a subject's name is exchanged for that subject, so note 3 is found although
  // it does not carry this tag.
  library.filterBySubject(new TagModel({ name: '物理', category: TagCategory.custom }));
  expect(await shown()).toBe('3');
  // Maths takes the place of physics. With both chosen the list would be empty, as a note must
  // have every chosen tag.
  library.filterBySubject(maths!);
  expect(await shown()).toBe('2 1');
  library.toggleTag(own);
  expect(await shown()).toBe('1');
  library.filterByMastery(unclear!);
  expect(await shown()).toBe('');
  await tagStore.deleteTag(own.id!);
  // The deleted tag leaves the filter by itself. Maths and the mastery level remain, which note 2
  // has.
  await vi.waitFor(() => expect(library.selectedTags).toEqual([maths, unclear]));
  expect(await shown()).toBe('2');
  // A second tap on the chosen subject takes it away again.
  library.filterBySubject(maths!);
  library.filterByMastery(null);
  expect(library.selectedTags).toEqual([]);

  expect(await shown()).toBe('3 2 1');
  await tagStore.deleteTag(maths!.id!);
  await vi.waitFor(() => expect(library.subjectTags).toHaveLength(10));
  await library.list.catchUp();
  // Note 3 keeps physics and note 2 its mastery level; note 1 has lost both of its tags.
  expect(library.notes.map((note) => note.tags.length)).toEqual([1, 1, 0]);
});

test('a group shows its own notes, whatever the other filters say', async () => {
  await saveMany(3);
  const library = await openLibrary();
  const groupId = await groups.createGroup(new NoteGroup('期末'));
  await groups.addNotesToGroup([String(idOf(library, '2'))], groupId);
  library.toggleFavoriteFilter();
  // No note is a favorite, so note 2 can appear only because the group sets that filter aside.
  library.filterByGroup(new NoteGroup('期末', { id: groupId }));
  await vi.waitFor(() => expect(titles(library.notes)).toBe('2'));
  library.clearAllFilters();
  await vi.waitFor(() => expect(titles(library.notes)).toBe('3 2 1'));
});

test('the order of subjects, the sorting and the form outlive the process', async () => {
  const library = await openLibrary();
  await vi.waitFor(() => expect(library.subjectTags).toHaveLength(11));
  const order = (target: NoteController) => target.subjectTags.slice(0, 4).map(({ name }) => name);
  // The target is counted before the subject is taken out, so 0 to 3 puts 语文 behind 英语 and not
  // behind 科学. The next move brings 科学 from index 3 to the front.
  library.reorderSubjectTags(0, 3);
  library.reorderSubjectTags(3, 0);
  expect(order(library)).toEqual(['科学', '数学', '英语', '语文']);
  library.sortBy('title');
  library.toggleSortDirection();
  library.toggleViewMode();

  registry.remove(NoteController);
  const [third, , first] = ['语文', '英语', '数学'].map((name) => tags[name]!.id);
  const next = await openLibrary();
  await vi.waitFor(() => expect(order(next)).toEqual(['科学', '数学', '英语', '语文']));
  expect(next).toMatchObject({ sortOrder: 'title', sortAscending: true, isGridView: true });
  // Entries that match no subject are passed over. Subjects that are not named, here 英语 and 科学,
  // follow the named ones in their usual order.
  prefs.setString('subject_tags_order', `${first},x,0,999,${third}`);
  await next.loadTags();
  expect(order(next)).toEqual(['数学', '语文', '英语', '科学']);
});
