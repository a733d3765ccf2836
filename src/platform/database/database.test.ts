/*
 * Checks what a caller can rely on when using a database through its connections and transactions,
 * with real SQLite on files in memory. The tests cover values and conflict rules, then the queue
 * that keeps statements of others out of a running transaction, and last the sharing and
 * versioning of one file by several holders. Each test makes its own factory, so the path a.db
 * starts empty every time. Several tests start work without awaiting it at once, because the order
 * of the requests is what they examine.
 */
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import type { Database, DatabaseExecutor, Row, SqlValue } from './database';
import { createMemoryDatabaseFactory } from './node_database';

const schema = 'CREATE TABLE Note (id INTEGER PRIMARY KEY AUTOINCREMENT, title TEXT UNIQUE, data BLOB, score REAL)';
const create = { version: 1, onCreate: (database: DatabaseExecutor) => database.execute(schema) };
const open = () => createMemoryDatabaseFactory().open('a.db', create);

// In most engines the call stack is a text, and only a text.
const { prepareStackTrace } = Error;
beforeAll(() => {
  // The getter hides any hook and the empty setter swallows attempts to install one, so code under
  // test can't get structured call sites. It must stay configurable, or afterAll could not put the
  // old value back.
  Object.defineProperty(Error, 'prepareStackTrace', { get: () => undefined, set: () => {}, configurable: true });
});
afterAll(() => {
  Object.defineProperty(Error, 'prepareStackTrace', { value: prepareStackTrace, writable: true, configurable: true });
});

async function titles(database: DatabaseExecutor) {
  return (await database.query('Note', { orderBy: 'id' })).map(({ title }) => title);
}

test('values come back as they were given, and others are refused', async () => {
  const database = await open();
  // Each value has a trap: the id exceeds a signed 32-bit integer, the text goes on after a NUL
  // character, and the blob begins with a zero byte.
  const row: Row = { id: 4_280_391_411, title: '力\0🙂', data: new Uint8Array([0, 255]), score: -0.5 };
  expect(await database.insert('Note', row)).toBe(row.id);
  expect(await database.query('Note')).toEqual([row]);
  for (const value of [true, new Date(), undefined, {}, 1n]) {
    await expect(database.insert('Note', { title: value as SqlValue })).rejects.toThrow('SQLite stores no value');
  }
  // SQLite itself would take the placeholder without a value as NULL and quietly find less.
  await expect(database.query('Note', { where: 'id = ? OR id = ?', whereArgs: [1] })).rejects.toThrow(
    '2 values expected',
  );
  await expect(database.execute('DELETE FROM Note; DELETE FROM Note')).rejects.toThrow('Only one statement');
  expect(await titles(database)).toHaveLength(1);
});

test('queries, conflict rules and counts', async () => {
  const database = await open();
  for (const title of ['a', 'b', 'c', 'd']) await database.insert('Note', { id: null, title, score: 1 });
  const page = { columns: ['title'], where: 'id > ?', whereArgs: [1], orderBy: 'title DESC' };
  // The matching titles are d, c, b, and skipping one leaves c and b. SQLite's grammar has OFFSET
  // only after a LIMIT, so an offset alone needs care.
  expect(await database.query('Note', { ...page, offset: 1 })).toEqual([{ title: 'c' }, { title: 'b' }]);
  expect(await database.query('Note', { ...page, limit: 1 })).toEqual([{ title: 'd' }]);
  const grouped = { distinct: true, columns: ['score', 'COUNT(*) AS n'], groupBy: 'score', having: 'n > 3' };
  expect(await database.query('Note', grouped)).toEqual([{ score: 1, n: 4 }]);
  expect(await database.rawQuery('SELECT a.id, b.id FROM Note a JOIN Note b ON b.id = a.id + 1 LIMIT 1')).toEqual([
    { id: 2 },
  ]);
  // Replacing deletes row 1 and inserts a new one, and AUTOINCREMENT goes on after 4. That is why
  // the update below finds just the ids 2 and 3 under 4.
  expect(await database.insert('Note', { title: 'a' }, 'replace')).toBe(5);
  await expect(database.insert('Note', { title: 'a' })).rejects.toMatchObject({
    name: 'DatabaseError',
    message: 'UNIQUE constraint failed: Note.title',
  });
  expect(await database.insert('Note', { title: 'a' }, 'ignore')).toBe(0);
  expect(await database.update('Note', { score: 2 }, { where: 'id < ?', whereArgs: [4] })).toBe(2);
  expect(await database.delete('Note', { where: 'score = 2' })).toBe(2);
  expect(await database.delete('Note', { where: 'score = 2' })).toBe(0);
});

test('a transaction keeps the statements of others out and is stored whole or not at all', async () => {
  const database = await open();
  const step = () => new Promise((resolve) => setTimeout(resolve, 1));
  let begin = () => {};
  const hasBegun = new Promise<void>((resolve) => {
    begin = resolve;
  });
  const failing = database.transaction(async (transaction) => {
    await transaction.insert('Note', { title: 'lost' });
    begin();
    await step();
    throw new Error('changed my mind');
  });
  // The rejection can come before the expectation below is attached; without this handler it would
  // count as unhandled.
  failing.catch(() => {});
  await hasBegun;
  // Asked for while the first transaction is open, so it must wait for the rollback. The queue is
  // then: failing, outside, lasting, last; hence "lasting" sees the outside row but not the lost
  // one.
  const outside = database.insert('Note', { title: 'outside' });
  const lasting = database.transaction(async (transaction) => {
    const seen = await titles(transaction);
    await step();
    await transaction.insert('Note', { title: 'kept' });
    // A failed statement ends neither the transaction nor what it did before.
    await expect(transaction.insert('Note', { title: 'kept' })).rejects.toThrow('UNIQUE');
    return [seen, transaction] as const;
  });
  const last = titles(database);
  await expect(failing).rejects.toThrow('changed my mind');
  await outside;
  const [seen, ended] = await lasting;
  expect(seen).toEqual(['outside']);
  expect(await last).toEqual(['outside', 'kept']);
  await expect(ended.insert('Note', { title: 'late' })).rejects.toThrow('has ended');
});

test('when SQLite gives a transaction up by itself, nothing of it is kept', async () => {
  const database = await open();
  await database.insert('Note', { title: 'a' });
  const transaction = database.transaction(async (transaction) => {
    await transaction.insert('Note', { title: 'b' });
    // On a conflict, OR ROLLBACK ends the whole transaction inside SQLite. The callback swallows
    // the error and goes on, yet "c" must not be stored as a statement of its own.
    await transaction.execute("INSERT OR ROLLBACK INTO Note (title) VALUES ('a')").catch(() => {});
    await transaction.insert('Note', { title: 'c' }).catch(() => {});
  });
  await expect(transaction).rejects.toThrow('rolled back');
  await database.execute('PRAGMA max_page_count = 10');
  const tooMuch = database.transaction(async (transaction) => {
    // At SQLite's default page size of 4096 bytes, ten pages hold 40,960 bytes, less than one of
    // these blobs.
    for (const title of ['d', 'e']) await transaction.insert('Note', { title, data: new Uint8Array(50_000) });
  });
  await expect(tooMuch).rejects.toThrow('disk is full');
  expect(await titles(database)).toEqual(['a']);
});

test('a transaction that waits for itself fails with words, and everybody else goes on', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const factory = createMemoryDatabaseFactory();
  const database = await factory.open('a.db', create);
  const sameFile = await factory.open('a.db');
  // Each of these waits for the very transaction it is called from: by the same object, by a
  // second holder of the file, and by a nested transaction.
  const misuses: (() => Promise<unknown>)[] = [
    () => database.query('Note'),
    () => Promise.all([sameFile.query('Note')]),
    () => database.transaction(async () => {}),
  ];
  for (const misuse of misuses) {
    const stuck = database.transaction(async (transaction) => {
      await transaction.insert('Note', { title: 'lost' });
      await misuse();
    });
    // Attached before the clock moves, so the rejection finds a handler. The 11 seconds below pass
    // the limit of ten.
    const failure = expect(stuck).rejects.toThrow('waits for something else than its own executor');
    const others = titles(database);
    await vi.advanceTimersByTimeAsync(11_000);
    await failure;
    expect(await others).toEqual([]);
  }
  // As long as nobody waits for it, a transaction may take its time.
  const patient = database.transaction(async (transaction) => {
    await new Promise((resolve) => setTimeout(resolve, 60_000));
    await transaction.insert('Note', { title: 'kept' });
  });
  await vi.advanceTimersByTimeAsync(60_000);
  await patient;
  expect(await titles(database)).toEqual(['kept']);
});

test('the first to open a file brings it to its version, and the last to close it closes it', async () => {
  const factory = createMemoryDatabaseFactory();
  const calls: string[] = [];
  const options = (version: number) => ({
    version,
    onConfigure: (database: DatabaseExecutor) => database.execute('PRAGMA page_size = 8192'),
    onCreate: async (database: DatabaseExecutor) => {
      calls.push('create');
      await database.execute(schema);
    },
    onUpgrade: async (database: DatabaseExecutor, from: number, to: number) => {
      calls.push(`upgrade ${from} ${to}`);
      await database.insert('Note', { title: `${to}` });
      if (to === 3) throw new Error('upgrade failed');
    },
    onOpen: async (database: Database) => void calls.push(`open ${(await titles(database)).length}`),
  });
  const pragma = async (database: Database, name: string) => (await database.rawQuery(`PRAGMA ${name}`))[0]![name];

  const [one, two] = await Promise.all([factory.open('a.db', options(1)), factory.open('a.db', options(2))]);
  // Both opens share one connection and the first decides, so the version 2 of the second causes
  // no upgrade. Taking the calls out with splice leaves the list empty for the next check.
  expect(calls.splice(0)).toEqual(['create', 'open 0']);
  expect(await pragma(one, 'page_size')).toBe(8192);
  await one.close();
  // A second close by the same holder must not count again, or it would take away the share that
  // "two" still needs.
  await one.close();
  await expect(one.query('Note')).rejects.toThrow('is closed');
  expect(await titles(two)).toEqual([]);
  await two.close();

  // The upgrade has already inserted "3" when it throws. The next open starts from version 1 again
  // and finds just "2", so row and version were rolled back together.
  await expect(factory.open('a.db', options(3))).rejects.toThrow('upgrade failed');
  expect(calls.splice(0)).toEqual(['upgrade 1 3']);
  const upgraded = await factory.open('a.db', options(2));
  expect(calls.splice(0)).toEqual(['upgrade 1 2', 'open 1']);
  expect(await titles(upgraded)).toEqual(['2']);
  await upgraded.close();

  // A lower version runs neither callback but is written to the file, which is why the last open,
  // without a version, still reads 1.
  const older = await factory.open('a.db', options(1));
  expect(calls.splice(0)).toEqual(['open 1']);
  expect(await pragma(older, 'user_version')).toBe(1);
  await older.close();
  expect(await pragma(await factory.open('a.db'), 'user_version')).toBe(1);
});
