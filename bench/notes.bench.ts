// 10,000 notes of 2 KB with 50,000 tag links: each operation against the fastest plain SQL for the same result.
import { replacePrint } from '@/base/log';
import { randomNumbers } from '@/base/random_numbers';
import { fullWidth } from '@/base/text';
import { NoteProvider } from '@/data/note/note_provider';
import { NoteModel } from '@/models/note_model';
import type { DatabaseExecutor, Row, SqlValue } from '@/platform/database/database';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { MemoryFiles } from '@/platform/files';
import { compare } from './compare';

const characters =
  '函数导数积分方程几何概率向量力学电磁热光声原子化学反应酸碱盐细胞遗传生态历史朝代地理气候诗词文言阅读作文';
const notes = 10_000;

const chance = randomNumbers(1);
const random = (below: number) => Math.floor(chance() * below);

const randomText = (length: number) => Array.from({ length }, () => characters[random(characters.length)]!).join('');

/**
 * Words of two, three and four characters in turn.
 */
const vocabulary = Array.from({ length: 4000 }, (_, index) => randomText(2 + (index % 3)));

/**
 * The notes are linked to tags by number, so the sixteen tags added first have to get the ids 15
 * to 30, and the notes the ids 1 to 10,000 in the order of their insertion.
 */
async function fill(database: DatabaseExecutor): Promise<void> {
  for (let tag = 15; tag <= 30; tag++) await database.insert('Tag', { name: `标签${tag}`, category: 0 });
  for (let id = 1; id <= notes; id++) {
    // The times spread over 6e10 ms, about 694 days, and end before 1.9e12, where the times of the
    // saved notes begin.
    const time = new Date(1.8e12 + random(1e9) * 60);
    const note = new NoteModel({
      title: randomText(12),
      content: randomText(680),
      keywords: [0, 1, 2].map(() => vocabulary[random(vocabulary.length)]!),
      createTime: time,
      updateTime: time,
      isPinned: id % 2000 === 0,
      isFavorite: id % 5 === 0,
    });
    await database.insert('Note', note.toMap());
    await database.insert('NoteText', { note_id: id, text: note.content });
    // The ranges 1–11, 12–14, 15–19, 20–24 and 25–30 don't overlap, so no note gets a tag twice.
    // Five links for each of 10,000 notes make the 50,000.
    const links = [1 + random(11), 12 + random(3), 15 + random(5), 20 + random(5), 25 + random(6)];
    const values = links.map(() => '(?, ?)').join(', ');
    const ids = links.flatMap((tag) => [id, tag]);
    await database.rawInsert(`INSERT INTO NoteTag (note_id, tag_id) VALUES ${values}`, ids);
  }
}

replacePrint(() => {});
const store = new NoteProvider(createMemoryDatabaseFactory(), new MemoryFiles());
const database = await store.ready;
// One transaction for all rows, as a commit for each insert would slow down the filling.
await database.transaction(fill);

const tagsOf = (rows: Row[]) =>
  database.rawQuery(
    `SELECT note_id, Tag.* FROM NoteTag JOIN Tag ON Tag.id = tag_id WHERE note_id IN (${rows.map(() => '?').join()})`,
    rows.map((row) => row.id as SqlValue),
  );
/**
 * Gives a function, so that nothing is read before it is called. The tags come from a second query
 * for just the rows that the first one found.
 */
const withTags = (sql: string, args: SqlValue[]) => async () => tagsOf(await database.rawQuery(sql, args));

const notesWithText = 'Note JOIN NoteText ON note_id = id';
const order = 'ORDER BY is_pinned DESC, update_time DESC';
const filter = `is_draft = 0 AND is_favorite = 1 AND id IN (SELECT note_id FROM NoteTag WHERE tag_id = ?)`;
// The first plain query sorts notes together with their text. The second picks the twenty ids
// without it and reads the text of these alone; it has to sort again outside, as `IN` keeps no
// order.
await compare(
  'page 3 of the note list with a tag and favourites',
  1.5,
  301,
  () => store.getNotes({ tagIds: [3], isFavorite: true, limit: 20, offset: 40 }),
  [
    withTags(`SELECT * FROM ${notesWithText} WHERE ${filter} ${order} LIMIT 20 OFFSET 40`, [3]),
    withTags(
      `SELECT * FROM ${notesWithText} WHERE id IN (SELECT id FROM Note WHERE ${filter} ${order} LIMIT 20 OFFSET 40) ${order}`,
      [3],
    ),
  ],
);

const isLatin = (word: string) => /[a-z]/i.test(word);
const scope = { searchTitle: true, searchContent: true, searchKeywords: true, searchTags: true };
for (const words of [
  ['函数', '细胞'],
  ['函数函数', '细胞遗传'],
  ['DNA', 'x^2'],
]) {
  // Latin letters are found in both widths and cases.
  const wide = words.filter(isLatin).flatMap((word) => [word.toUpperCase(), word.toLowerCase()].map(fullWidth));
  // 'DNA' and 'x^2' add two wide forms each, so six texts are looked for; the Chinese pairs stay
  // at two.
  const texts = [...words, ...wide];
  // `LIKE` ignores the case of ASCII letters, `instr` doesn't. With `isLatin`, only words with
  // such letters pay for `LIKE`; wide letters don't match its pattern, which is why they are
  // listed in both cases.
  const search = (isLike: (text: string) => boolean) => {
    const holds = (column: string) =>
      texts.map((text) => (isLike(text) ? `${column} LIKE ?` : `instr(${column}, ?)`)).join(' OR ');
    const tagged = `id IN (SELECT note_id FROM NoteTag WHERE tag_id IN (SELECT id FROM Tag WHERE ${holds('name')}))`;
    // The best place counts: a note with a hit in both title and text gets 1. Without any hit the
    // `CASE` gives NULL, and `AND step` below drops the note.
    const step = `CASE WHEN ${holds('title')} THEN 1 WHEN ${holds('keywords')} OR ${tagged} THEN 2 WHEN ${holds('text')} THEN 3 END`;
    const found = `SELECT id, ${step} AS step FROM ${notesWithText} WHERE is_draft = 0 AND step ORDER BY step, update_time DESC LIMIT 50`;
    // The arguments follow the order of the placeholders in `step`: title, keywords, tag name,
    // text. The fifty best are chosen by step, then shown by time alone.
    return withTags(
      `SELECT * FROM ${notesWithText} WHERE id IN (SELECT id FROM (${found})) ORDER BY update_time DESC`,
      ['title', 'keywords', 'name', 'text'].flatMap(() => texts.map((text) => (isLike(text) ? `%${text}%` : text))),
    );
  };
  await compare(`search for ${words.join(' and ')}`, 1.5, 15, () => store.searchNotes({ words: [words], scope }), [
    search(() => true),
    search(isLatin),
  ]);
}

const note = (await store.getNote(77))!;
const tagIds = note.tags.map((tag) => tag.id);
/**
 * Counts on through both ways of saving, so that each save writes a time that the row hasn't had
 * yet.
 */
let minute = 0;
const next = () => note.copyWith({ updateTime: new Date(1.9e12 + ++minute * 60_000) });
await compare('saving a note', 2, 501, () => store.saveNote(next()), [
  () =>
    database.transaction(async (transaction) => {
      // Links are deleted and written again, all in one transaction with the row. The text has a
      // table of its own and is left alone, since just the time changes.
      await transaction.update('Note', next().toMap(), { where: 'id = ?', whereArgs: [77] });
      await transaction.delete('NoteTag', { where: 'note_id = ?', whereArgs: [77] });
      const values = tagIds.map(() => '(77, ?)').join(', ');
      await transaction.rawInsert(`INSERT INTO NoteTag (note_id, tag_id) VALUES ${values}`, tagIds);
    }),
]);

await compare('keyword statistics', 3, 15, () => store.getNoteStatsByKeywords(), [
  async () => {
    // Reads and parses the keywords of each note without counting them: the least that statistics
    // need.
    const rows = await database.rawQuery('SELECT keywords FROM Note');
    return rows.map((row) => JSON.parse(row.keywords as string));
  },
]);
