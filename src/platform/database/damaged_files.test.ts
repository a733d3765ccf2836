/*
 * Checks what survives of a SQLite file after parts of it were overwritten or cut off. The tests
 * build a file of known rows with SQLite itself, spoil its bytes, import them into a factory in
 * memory and open the path with the present table definitions. Text, time and score of a note
 * follow from its id, so a row that comes back can be judged without a copy of the old data. The
 * WebAssembly module has to be loaded before the first file is made.
 */
import sqlite3InitModule, { type Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { beforeAll, expect, test } from 'vitest';
import { type Database, DatabaseError, type DatabaseExecutor, type Row } from './database';
import { createMemoryDatabaseFactory } from './node_database';

const pageSize = 8192;
const count = 600;
const deleted = 100;
/**
 * Ids 101 to 599 remain, 600 - 100 - 1 = 499. The highest id is deleted too, so the numbering
 * (600) is ahead of the largest row (599).
 */
const kept = count - deleted - 1;
/** Every tenth text is longer than a page. */
const textOf = (id: number) => `第${id}篇🙂`.repeat(id % 10 === 0 ? 800 : 20);

const note = `CREATE TABLE IF NOT EXISTS Note
  (id INTEGER PRIMARY KEY AUTOINCREMENT, text TEXT NOT NULL, time INTEGER NOT NULL, score REAL, hint TEXT)`;
const tag = 'CREATE TABLE IF NOT EXISTS Tag (name TEXT PRIMARY KEY, uses INTEGER NOT NULL)';

const options = {
  version: 3,
  onConfigure: (database: DatabaseExecutor) => database.execute(`PRAGMA page_size = ${pageSize}`),
  onCreate: async (database: DatabaseExecutor) => {
    await database.execute(note);
    await database.execute('CREATE INDEX IF NOT EXISTS note_time ON Note (time)');
    await database.execute(tag);
    // After a repair this meets a table that may already hold the row; "ignore" then keeps the
    // restored count instead of failing on the primary key.
    await database.insert('Tag', { name: '数学', uses: 0 }, 'ignore');
  },
};

let sqlite: Sqlite3Static;
beforeAll(async () => {
  sqlite = await sqlite3InitModule();
});

function makeFile(noteDefinition: string): Uint8Array {
  const file = new sqlite.oo1.DB(':memory:');
  // The page size must come before the first table, since it no longer applies once pages are
  // written. The offsets in the tests below rely on it.
  file.exec(`PRAGMA page_size = ${pageSize}; ${noteDefinition}; ${tag}; CREATE INDEX note_time ON Note (time)`);
  file.exec("INSERT INTO Tag VALUES ('数学', 7), ('力学', 1); BEGIN");
  for (let id = 1; id <= count; id++) {
    file.exec({ sql: 'INSERT INTO Note (text, time, score) VALUES (?, ?, ?)', bind: [textOf(id), -id * 1e10, id / 2] });
  }
  file.exec(`DELETE FROM Note WHERE id <= ${deleted} OR id = ${count}; COMMIT; PRAGMA user_version = 2`);
  return sqlite.capi.sqlite3_js_db_export(file);
}

const garbage = (length: number) => Uint8Array.from({ length }, (_, index) => (index * 7919 + (index >> 3)) % 251);
const spoil = (start: number, length: number) => (bytes: Uint8Array) => bytes.set(garbage(length), start);

const everySecondPage = (bytes: Uint8Array) => {
  // Hits the pages at 8192, 24576 and so on. The first page stays whole, and with it the file
  // header.
  for (let start = pageSize; start < bytes.length; start += 2 * pageSize) spoil(start, pageSize)(bytes);
};

test.each([
  { part: 'its header', damage: spoil(0, 100), least: kept },
  { part: 'its first page', damage: spoil(0, pageSize), least: kept },
  { part: 'every second page', damage: everySecondPage, least: kept / 4 },
])('of a file that has lost $part, all is taken over that can be read', async ({ damage, least }) => {
  const factory = createMemoryDatabaseFactory();
  const restored: string[] = [];
  factory.onRestored = (path) => restored.push(path);
  const bytes = makeFile(note);
  damage(bytes);
  await factory.importBytes('a.db', bytes);
  const notes = await readNotes(await factory.open('a.db', options));
  expect(notes.length).toBeGreaterThanOrEqual(least);
  // The bytes of deleted rows can still lie in the file, but a repair must not bring them back.
  expect(notes.filter(({ id }) => (id as number) <= deleted)).toEqual([]);
  expect(restored).toEqual(['a.db']);
});

test.each([
  // The head of a page that leads to others, the first of them behind the end of the file.
  {
    left: 'an entry outside of its page',
    damage: [5, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 255, 255, 255, 255],
    size: 3 * pageSize,
  },
  { left: 'its first twenty bytes', damage: [], size: 20 },
])('a small file with no more than $left opens again', async ({ damage, size }) => {
  const factory = createMemoryDatabaseFactory();
  const bytes = makeFile(note).slice(0, size);
  // Even an empty array can't be set behind the end: offset 8192 in a file of 20 bytes would throw
  // a RangeError.
  if (damage.length > 0) bytes.set(damage, pageSize);
  await factory.importBytes('a.db', bytes);
  const database = await factory.open('a.db', options);
  await readNotes(database);
  // The count is 7 when the old row could be read and 0 when onCreate had to add it.
  expect(await database.query('Tag')).toContainEqual({ name: '数学', uses: expect.any(Number) });
});

test('a restored table has its present form, and goes on numbering where it was', async () => {
  const factory = createMemoryDatabaseFactory();
  // The old table has another column order and one column more. Values must therefore be matched
  // by name, and old_column must not turn up in the rows.
  const bytes = makeFile(note.replace('score REAL, hint TEXT', 'old_column, hint TEXT, score REAL'));
  spoil(0, 100)(bytes);
  await factory.importBytes('a.db', bytes);
  const database = await factory.open('a.db', options);
  expect(await readNotes(database)).toHaveLength(kept);
  expect(await database.query('Tag')).toEqual([
    { name: '数学', uses: 7 },
    { name: '力学', uses: 1 },
  ]);
  // The old numbering had reached 600, so 601 follows; counting on from the largest restored row
  // would give the id 600 a second time.
  expect(await database.insert('Note', { text: '新', time: 0 })).toBe(count + 1);
});

test.each([
  { failure: 'out of memory', code: 7, times: 1, isReplaced: false },
  { failure: 'out of memory', code: 7, times: 2, isReplaced: true },
  { failure: 'disk I/O error', code: 10, times: 2, isReplaced: false, isOpened: false },
])('a file that can not be opened $times time(s) with "$failure"', async (given) => {
  const { failure, code, isReplaced, isOpened = true } = given;
  let { times } = given;
  const factory = createMemoryDatabaseFactory();
  const restored: string[] = [];
  factory.onRestored = (path) => restored.push(path);
  await factory.importBytes('a.db', makeFile(note));
  const onConfigure = async () => {
    // Fails the first calls and then lets them pass: with times = 2, calls one and two throw and a
    // third succeeds. The file itself is sound, so a replacement loses no row.
    if (times-- > 0) throw new DatabaseError(failure, code);
  };
  const opening = factory.open('a.db', { ...options, onConfigure });
  if (isOpened) expect(await readNotes(await opening)).toHaveLength(kept);
  else await expect(opening).rejects.toThrow(failure);
  expect(restored).toEqual(isReplaced ? ['a.db'] : []);
});

test('damage that is met later costs a transaction, but no reading', async () => {
  const factory = createMemoryDatabaseFactory();
  const bytes = makeFile(note);
  everySecondPage(bytes);
  for (const path of ['a.db', 'b.db']) await factory.importBytes(path, bytes);
  const [one, two] = [await factory.open('a.db', options), await factory.open('b.db', options)];
  const readings = await Promise.all([readNotes(one), readNotes(one), readNotes(one)]);
  expect(new Set(readings.map(({ length }) => length)).size).toBe(1);
  // The callback may already have acted on what it read, so the caller learns of the repair by an
  // error and has to start the transaction again.
  await expect(two.transaction((transaction) => transaction.query('Note'))).rejects.toThrow('已恢复能读取的内容');
  expect(await two.transaction((transaction) => transaction.query('Note'))).toEqual(readings[0]);
});

test('a file whose header forbids to write takes new rows again', async () => {
  const factory = createMemoryDatabaseFactory();
  const bytes = makeFile(note);
  // Byte 18 of the header is the write version of the file format. SQLite treats a file with a
  // value above 2 as read-only, so reading works and the first insert fails.
  bytes[18] = 200;
  await factory.importBytes('a.db', bytes);
  const database = await factory.open('a.db', options);
  expect(await database.insert('Note', { text: '新', time: 0 })).toBe(count + 1);
  expect(await database.query('Note')).toHaveLength(kept + 1);
});

test('a statement that is tried again after a repair stays out of the transactions of others', async () => {
  const factory = createMemoryDatabaseFactory();
  const bytes = makeFile(note);
  everySecondPage(bytes);
  await factory.importBytes('a.db', bytes);
  const database = await factory.open('a.db', options);
  const writing = database.rawUpdate('UPDATE Note SET hint = ?', ['新']);
  await Promise.resolve();
  // Asked for while the update is still pending. If the repeated update slipped into this
  // transaction, the rollback would take its hints away and the last check would find null.
  const failing = database.transaction(async (transaction) => {
    await transaction.query('Tag');
    throw new Error('changed my mind');
  });
  await expect(failing).rejects.toThrow('changed my mind');
  await writing;
  expect(new Set((await database.query('Note')).map(({ hint }) => hint))).toEqual(new Set(['新']));
});

test('a row whose length is wrong costs itself alone, and a text that is too long costs nothing', async () => {
  const factory = createMemoryDatabaseFactory();
  const restored: string[] = [];
  factory.onRestored = (path) => restored.push(path);
  const bytes = makeFile(note);
  await factory.importBytes('a.db', bytes);
  const sound = await factory.open('a.db', options);
  // Two billion bytes exceed SQLite's length limit. The error code is one that damage can cause
  // too, but this file is sound and must not be replaced.
  await expect(sound.query('Note', { columns: ['zeroblob(2e9)'] })).rejects.toThrow('too big');
  expect(restored).toEqual([]);

  const view = new DataView(bytes.buffer, bytes.byteOffset);
  const pages = Array.from({ length: bytes.length / pageSize - 1 }, (_, index) => (index + 1) * pageSize);
  const leaf = pages.findLast((start) => view.getUint8(start) === 13)!;
  // Byte 13 marks a table leaf, whose first cell offset stands 8 bytes into the page. The cell
  // starts with its payload length, and these five bytes encode 8 * 2^28 = 2147483648, far more
  // than the file holds.
  bytes.set([0x88, 0x80, 0x80, 0x80, 0], leaf + view.getUint16(leaf + 8));
  await factory.importBytes('b.db', bytes);
  const database = await factory.open('b.db', options);
  for (const notes of await Promise.all([readNotes(database), readNotes(database)])) {
    expect(notes).toHaveLength(kept - 1);
  }
  expect(restored).toEqual(['b.db']);
});

/** Fails when a text is another than it was. */
async function readNotes(database: Database): Promise<Row[]> {
  const notes = await database.query('Note');
  // Built from the ids that were found, so missing rows pass here; callers that care about them
  // check the length.
  const expected = notes.map(({ id }) => {
    const number = id as number;
    return { id, text: textOf(number), time: -number * 1e10, score: number / 2, hint: null };
  });
  expect(notes).toEqual(expected);
  return notes;
}
