/*
 * Runs the note store against a real schema and checks what its callers rely on: one subject for
 * each note, changes that are stored whole or not at all, the order and filters of lists,
 * searches, counts and announcements. Before every test the store, its open database and the
 * stored tags are set up anew. Tests write through the store where they can, and straight into the
 * database where they need damaged rows or rows of other stores; then they read back through the
 * store or count rows.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { type NoteFields, NoteFormat, type NoteModel } from '@/models/note_model';
import type { TagModel } from '@/models/tag_model';
import type { Database } from '@/platform/database/database';
import { SqliteFile } from '@/platform/database/sqlite_file';
import { newNote } from '@/testing/records';
import { storedTags } from '@/testing/test_stores';
import { testWorld } from '@/testing/test_world';
import { NoteProvider } from './note_provider';

let store: NoteProvider;
let database: Database;
let tags: Record<string, TagModel>;

beforeEach(async () => {
  const world = await testWorld({ stores: true, expectedErrors: /笔记不存在|ISO time|无法读取的一项/ });
  store = world.find(NoteProvider);
  database = await store.ready;
  tags = await storedTags();
});

/**
 * Numbers beyond the month roll over, so day(32) is the first of February. The test with 600 notes
 * needs this for its distinct times.
 */
const day = (number: number) => new Date(2027, 0, number);

/**
 * Without an id this adds a note. With one it saves a whole note over the stored one, so fields
 * that are not given fall back to these defaults instead of staying as they were.
 */
const save = (fields: Partial<NoteFields> = {}) => store.saveNote(newNote({ title: 'a', content: 'b', ...fields }));
const titles = (notes: readonly NoteModel[]) => notes.map((note) => note.title).join(' ');
const tagNames = async (id: number) => (await store.getNote(id))!.tags.map((tag) => tag.name);

test('a note has one subject, whatever is given', async () => {
  const { 数学: maths, 物理: physics, 不懂: unclear, 其它: other } = tags as Record<string, TagModel>;
  // A finished note without tags is given the default subject; a draft is left without one.
  expect(await tagNames(await save())).toEqual(['其它']);
  expect(await tagNames(await save({ isDraft: true }))).toEqual([]);

  // Two subjects, another tag and a repeated one: the first subject wins, the second is dropped,
  // and the repetition adds nothing.
  const id = await save({ tags: [maths!, physics!, unclear!, maths!] });
  expect(await tagNames(id)).toEqual(['数学', '不懂']);
  // A save that brings no tags keeps a chosen subject but drops the other tags.
  await save({ id });
  expect(await tagNames(id)).toEqual(['数学']);

  // The default subject doesn't survive such a save as a chosen one does. It goes with the first
  // save and comes back with the next, when the note has no subject at all.
  const defaulted = await save({ tags: [other!] });
  await save({ id: defaulted });
  expect(await tagNames(defaulted)).toEqual([]);
  await save({ id: defaulted });
  expect(await tagNames(defaulted)).toEqual(['其它']);
});

test('saving a deleted note fails and leaves nothing behind', async () => {
  const id = await save();
  expect(await store.deleteNote(id)).toBe(true);
  // The tag matters: a save that wrote its links before it missed the note would leave a row in
  // `NoteTag`, which is checked below.
  await expect(save({ id, tags: [tags.数学!] })).rejects.toThrow('笔记不存在');
  await expect(store.updateNoteContent(id, 'x')).rejects.toThrow('笔记不存在');
  expect(await database.query('NoteTag')).toEqual([]);
  // Unlike the two calls above, a change by function gives null for a missing note and doesn't
  // fail.
  expect(await store.updateNote(id, (note) => note)).toBeNull();
});

test('changes made side by side keep each other', async () => {
  const id = await save({ tags: [tags.数学!] });
  // All five start before any has finished. Each function gets the note as stored at its turn, not
  // a copy read earlier, so the new summary doesn't bring the old content back. The last one gives
  // null and changes nothing.
  await Promise.all([
    store.updateNote(id, (note) => note.copyWith({ isFavorite: true })),
    store.updateNoteContent(id, 'marked'),
    store.updateNote(id, (note) => note.copyWith({ summary: '摘要', tags: [tags.物理!] })),
    store.updateNotePinned(id, true),
    store.updateNote(id, () => null),
  ]);
  expect(await store.getNote(id)).toMatchObject({
    content: 'marked',
    summary: '摘要',
    isFavorite: true,
    isPinned: true,
  });
  expect(await tagNames(id)).toEqual(['物理']);
});

test('hundreds of notes change in a few statements, all or none, and are announced once', async () => {
  const ids: number[] = [];
  for (let number = 0; number < 600; number++) ids.push(await save({ title: `${number}` }));
  // The fourth note loses its subject here; the check of one tag for each note below shows that
  // the change gave it one again.
  await database.delete('NoteTag', { where: 'note_id = ?', whereArgs: [ids[3]!] });
  let reads = 0;
  const heard: number[] = [];
  // It reads once on subscribing and once after the write, hence the 2 below; a read for each note
  // would give hundreds.
  store.createUpdateStream(async () => reads++).subscribe();
  store.onNotesIncremental().subscribe((notes) => heard.push(notes.length));
  const statements = vi.spyOn(SqliteFile.prototype, 'run');
  // No note has the id 9999. It is passed over without failing the others and is missing from what
  // is returned.
  const changed = await store.updateNotes([...ids, 9999], (note) =>
    note.copyWith({ isFavorite: note.id! % 2 === 0, updateTime: day(note.id! + 1) }),
  );
  expect(statements.mock.calls.length).toBeLessThan(12);
  await expect.poll(() => [reads, heard]).toEqual([2, [600]]);
  expect(changed.map((note) => note.id)).toEqual(ids);
  const stored = await store.getNotesByIds(ids);
  expect(stored.map((note) => [note.title, note.isFavorite, note.updateTime, note.tags.length])).toEqual(
    ids.map((id, index) => [`${index}`, id % 2 === 0, day(id + 1), 1]),
  );

  // Lets the change fail at one note in the midst of the others.
  await database.execute(
    `CREATE TRIGGER one BEFORE UPDATE ON Note WHEN NEW.id = 555 BEGIN SELECT RAISE(ABORT, '笔记不存在'); END`,
  );
  await expect(store.updateNotes(ids, (note) => note.copyWith({ isFavorite: true }))).rejects.toThrow();
  // The 300 are the even ids of the first change. Had any part of the failed one stayed, there
  // would be more.
  expect(await store.getNotes({ isFavorite: true })).toHaveLength(300);
});

test('a note that cannot be read is missing in lists, but it is not gone', async () => {
  const damaged = await save({ title: 'damaged' });
  await save({ title: 'sound' });
  // Written past the store, since a date in this form can't be read back as an ISO time.
  await database.update('Note', { create_time: '2024/1/1' }, { where: 'id = ?', whereArgs: [damaged] });
  // A damaged tag costs the note only that tag: `sound` is still listed, with no tags.
  await database.update('Tag', { updated_at: '2024/1/1' }, { where: "name = '其它'" });
  expect(await store.getNotes()).toMatchObject([{ title: 'sound', tags: [] }]);
  await expect(store.getNote(damaged)).rejects.toThrow('ISO time');
  // Looks only at ids, without reading the notes, so the damaged one counts as present and just 99
  // is lost.
  expect(await store.getLostNoteIds([damaged, 99])).toEqual([99]);
});

test('lists are filtered, ordered and cut as asked, with pinned notes first', async () => {
  const { 数学: maths, 不懂: unclear } = tags as Record<string, TagModel>;
  await save({
    title: 'c',
    updateTime: day(2),
    createTime: day(5),
    tags: [maths!, unclear!],
    keywords: ['函数', '导数'],
  });
  await save({ title: 'a', updateTime: day(3), isPinned: true, tags: [maths!], keywords: ['函数图像'] });
  await save({ title: 'd', updateTime: day(4), keywords: ['\\frac"'], isFavorite: true });
  await save({ title: 'b', updateTime: day(4), keywords: ['100%', 'a_b'], isArchived: true });
  await save({ title: 'draft', isDraft: true });
  const list = async (page: Parameters<typeof store.getNotes>[0]) => titles(await store.getNotes(page));

  // The pinned `a` leads although `b` and `d` are newer. These two share a time, and the later id
  // comes first; ascending order turns that round as well, but leaves `a` in front.
  expect(await list({})).toBe('a b d c');
  expect(await list({ ascending: true })).toBe('a c d b');
  expect(await list({ orderBy: 'createTime' })).toBe('a c b d');
  expect(await list({ orderBy: 'title', ascending: true, limit: 2, offset: 1 })).toBe('b c');
  // Several tags must all be on the note, whereas one of several keywords is enough.
  expect(await list({ tagIds: [maths!.id!] })).toBe('a c');
  expect(await list({ tagIds: [maths!.id!, unclear!.id!] })).toBe('c');
  expect(await list({ isFavorite: true, isArchived: false })).toBe('d');
  // A keyword counts only as a whole, so 函数图像 is not found here.
  expect(await list({ keywords: ['函数'] })).toBe('c');
  expect(await list({ keywords: ['\\frac"', '导数'] })).toBe('d c');
  // Percent sign and underscore stand for themselves. As wildcards, `1%%` would find `100%` and
  // `a%b` would find `a_b`.
  expect(await list({ keywords: ['1%%', 'a%b', 'acb'] })).toBe('');
  // The filter picks notes, not tags: the note still brings its other tag.
  expect((await store.getNotes({ tagIds: [unclear!.id!] }))[0]!.tags.map((tag) => tag.name)).toEqual(['数学', '不懂']);
});

test('titles stand by pinyin, signs aside, from page to page', async () => {
  for (const title of ['📐 圆', '波浪', '第10课', '《红楼梦》', '⭕ 圆', '阿基米德', 'Beta', '第2课', '…'])
    await save({ title });
  // By its sound this title would stand near the end, so its first place in both directions comes
  // from the pin alone.
  await save({ title: '子', isPinned: true });
  const pages = async (ascending: boolean) => {
    const found: string[] = [];
    // Ten notes in pages of three: the offsets are 0, 3, 6 and 9, and the last page holds one
    // note. An order that left ties open could repeat or skip a note between pages.
    for (let offset = 0; offset < 12; offset += 3) {
      const page = { orderBy: 'title', ascending, offset, limit: 3 };
      const notes = await store.getNotes(page);
      expect(await store.getNoteIds(page)).toEqual(notes.map(({ id }) => id));
      found.push(...notes.map(({ title }) => title));
    }
    return found;
  };
  // Numbers go by value, 2 before 10. The two titles 圆 are equal without their signs and stand in
  // the order in which they were saved.
  const titles = ['…', '阿基米德', '波浪', '第2课', '第10课', '《红楼梦》', '📐 圆', '⭕ 圆', 'Beta'];
  expect(await pages(true)).toEqual(['子', ...titles]);
  expect(await pages(false)).toEqual(['子', ...titles.toReversed()]);
});

test('a search looks where it is told to, in any case and width of Latin letters', async () => {
  await save({ title: 'DNA', updateTime: day(2), content: '细胞', keywords: ['函数图像'], tags: [tags.生物!] });
  await save({ title: '细胞', updateTime: day(3), content: 'dna 100%', tags: [tags.数学!] });
  await save({ title: '细胞', isDraft: true });
  const all = { searchTitle: true, searchContent: true, searchKeywords: true, searchTags: true };
  // The terms are alternatives for a single word, so a note needs only one of them.
  const search = async (terms: string[], scope = {}) => titles(await store.searchNotes({ words: [terms], scope }));

  expect(await search(['Dna'], all)).toBe('细胞 DNA');
  expect(await search(['Dna'], { searchContent: true })).toBe('细胞');
  expect(await search(['ＤＮＡ'], { searchContent: true })).toBe('细胞');
  expect(await search(['细胞'], { searchTitle: true })).toBe('细胞');
  // The empty term is dropped before the search; otherwise it could match everything.
  expect(await search(['函数', ''], all)).toBe('DNA');
  // A keyword is matched from its start: 函数 finds 函数图像 above, 图像 does not.
  expect(await search(['图像'], { searchKeywords: true })).toBe('');
  expect(await search(['数学', '生物'], { searchTags: true })).toBe('细胞 DNA');
  // With no place chosen the term rules nothing out, and both finished notes come back although
  // neither contains it.
  expect(await search(['无'], {})).toBe('细胞 DNA');
  expect(await store.searchNotes({ words: [[''], []], scope: all })).toEqual([]);

  await save({ title: '第３课', content: 'Ｎａ２ＣＯ３', keywords: ['Ｈ２Ｏ'] });
  for (const term of ['第3课', 'Na2CO3', 'h2o']) expect(await search([term], all)).toBe('第３课');

  await save({ title: '质能', content: 'C₂H₅OH，E=mc²，log₂8，10³' });
  for (const term of ['c2h5oh', 'C₂H₅OH', 'mc2', 'log₂8', '10³']) expect(await search([term], all)).toBe('质能');
  // Raised and lowered digits are found by plain ones after a letter, as in `mc2`, but 10³ must
  // not pass for the number 103.
  expect(await search(['103'], all)).toBe('');
  await save({ title: '乙醇', content: 'C2H5OH' });
  expect(await search(['C₂H₅OH'], { searchContent: true })).toContain('乙醇');
});

test('keywords are counted in one read as they are one by one', async () => {
  await save({ keywords: ['DNA', '函数', '函数'] });
  await save({ keywords: ['dna', '\\frac'] });
  await save({ keywords: ['函数图像'], isDraft: true });
  const counts = await store.getNoteStatsByKeywords();
  // 函数 occurs twice in one note and counts once. Both spellings of DNA are listed, each with the 2
  // notes they share, and the draft counts too.
  expect([...counts]).toEqual([
    ['DNA', 2],
    ['函数', 1],
    ['dna', 2],
    ['\\frac', 1],
    ['函数图像', 1],
  ]);
  // The single count is made in SQL and the map in memory, so this holds the two ways of matching
  // together.
  for (const [keyword, count] of counts) expect(await store.getNotesCountWithKeyword(keyword)).toBe(count);
  // Of the three notes the draft was given no default subject, which leaves 2.
  expect((await store.getTagNoteCounts()).get(tags.其它!.id!)).toBe(2);
});

test('a damaged list of keywords hides neither its note nor the keywords of others', async () => {
  // In turn: a list with commas, JSON that breaks off, JSON with a number and a null, a bare
  // number, an empty text, no value, and bytes. Only the first three yield keywords; the last two
  // aren't text and are left out by the query.
  const lists = ['力学, 热学,', '["光学","声', '[1905,null]', '3', '', null, new Uint8Array([0xff])];
  for (const keywords of lists)
    await database.update('Note', { keywords }, { where: 'id = ?', whereArgs: [await save()] });
  await save({ keywords: ['力学'] });
  expect([...(await store.getNoteStatsByKeywords())]).toEqual([
    ['力学', 2],
    ['热学', 1],
    ['光学', 1],
    ['声', 1],
    ['1905', 1],
  ]);
  expect(await store.getNotes()).toHaveLength(lists.length + 1);
});

test('notes of a period are counted by subject', async () => {
  await save({ createTime: day(2), tags: [tags.数学!, tags.不懂!] });
  await save({ createTime: day(3), tags: [tags.数学!] });
  await save({ createTime: day(4), tags: [tags.数学!] });
  const untagged = await save({ createTime: day(3), isPinned: true });
  // Saving gave it the default subject, so the link has to go for the note to count under null.
  await database.delete('NoteTag', { where: 'note_id = ?', whereArgs: [untagged] });
  // Days 2 and 3 are both included and day 4 is not. Null comes first because its note is pinned,
  // and the note with two tags counts once, under its subject.
  expect([...(await store.countNotesBySubject(day(2), day(3)))]).toEqual([
    [null, 1],
    ['数学', 2],
  ]);
});

test('the content of a note is read by its draft state, and without format', async () => {
  const draft = await save({ isDraft: true });
  const rich = await save({ content: '[{"insert":"甲\\n"}]', format: NoteFormat.richText });
  const broken = await save({ content: '甲', format: NoteFormat.richText });
  // Without options only finished notes are looked at, so a draft gives null just as a missing
  // note would.
  expect(await store.getNoteContent(draft)).toBeNull();
  expect(await store.getNoteContent(draft, { isDraft: true })).toBe('b');
  expect(await store.getNoteContent(draft, { includeAll: true })).toBe('b');
  expect(await store.getNoteContent(rich)).toBe('甲\n');
  // Content that claims to be rich text but can't be parsed as such is given as it stands.
  expect(await store.getNoteContent(broken)).toBe('甲');
  expect(await store.getUnfinishedNotes()).toMatchObject([{ id: draft }]);
  expect((await store.getNotesByIds([broken, 99, draft])).map((note) => note.id)).toEqual([broken, draft]);
});

test('a saved note is announced when its state changed, and watched notes follow every write', async () => {
  const announced: (number | null)[] = [];
  store.onNotesIncremental().subscribe(([note]) => announced.push(note!.id));
  const id = await save({ isDraft: true });
  const seen: unknown[] = [];
  const watch = store.onNote(id).subscribe((note) => seen.push(note?.title ?? null));
  // Same times, draft flag, length and subject as before, so this save is not announced. The next
  // one is, because the note is no longer a draft; a new title alone would not be enough. Deleting
  // announces nothing.
  await save({ id, isDraft: true });
  await save({ id, title: 'new' });
  await store.deleteNote(id);
  // The watcher reads again only after the write, so its last value has to be waited for.
  await expect.poll(() => seen.at(-1)).toBeNull();
  watch.unsubscribe();
  expect(announced).toEqual([id, id]);
  expect(seen).toContain('new');
});

test('a deleted note takes its own rows with it and no others', async () => {
  // Adds a row to nine tables; those in `Note`, `NoteText` and `NoteTag` come from saving the
  // note.
  const fill = async (note_id: number) => {
    const time = { create_time: 't', update_time: 't' };
    const card = await database.insert('Flashcard', { note_id, type: 0, question: 'q', answer: 'a', ...time });
    const health = { score: 1, first_learned_at: 1, next_review_time: 1, review_intervals: '', review_history: '' };
    // This row knows its card only by a text made from the card's id and has no column for the
    // note, so it can be found only while the card's id is still known.
    await database.insert('FlashcardMemoryHealth', { flashcard_id: `flashcard_${card}`, ...health });
    await database.insert('MistakeBook', { flashcard_id: card, added_date: 't' });
    await database.insert('FlashcardAnalysis', { flashcard_id: card, note_id, type: 0, content: 'c', ...time });
    await database.insert('Inspiration', { note_id, content: 'c', ...time });
    await database.insert('Question', { note_id, question: 'q', answer: 'a', ...time });
    await database.insert('ImageContent', { note_id, title: 't', ocr_text: 'o', organized_content: 'o', ...time });
    await database.insert('NoteAttachmentRef', { note_id, message_id: 'm', attachment_index: 0, create_time: 't' });
    await database.insert('NoteAttachment', { noteId: note_id, name: 'n', mimeType: 'm', createTime: 't' });
  };
  const [gone, kept] = [await save(), await save()];
  await fill(gone);
  await fill(kept);
  const tables =
    'FlashcardMemoryHealth MistakeBook FlashcardAnalysis Flashcard Inspiration Question ImageContent NoteText NoteTag ' +
    'NoteAttachmentRef NoteAttachment Note';
  const count = async () => {
    const counts = tables.split(' ').map((table) => database.query(table, { columns: ['COUNT(*) AS count'] }));
    return (await Promise.all(counts)).map(([row]) => row!.count);
  };
  expect(await count()).toEqual(Array(12).fill(2));
  expect(await store.deleteNote(gone)).toBe(true);
  expect(await count()).toEqual(Array(12).fill(1));
  // A count of one doesn't tell whose row stayed. Card 1 belonged to the deleted note and card 2
  // to the kept one.
  expect(await database.query('FlashcardMemoryHealth')).toMatchObject([{ flashcard_id: 'flashcard_2' }]);
});
