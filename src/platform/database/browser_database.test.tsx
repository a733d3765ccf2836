/*
 * Runs the database factory against the browser's real storage, with iframes in the place of tabs.
 * Each frame loads its own copy of the module, so it has its own claim to the lock and its own
 * worker, while the stored files are common to all. The tests therefore write in one frame, remove
 * it without closing the database, and read in another what was left. Only one frame can own the
 * databases, so the former one must go before the next can open anything.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type * as BrowserDatabase from './browser_database';
import type { DatabaseExecutor } from './database';

/**
 * A page of its own inside the test's page: with its own lock and its own worker, and both die with it at once,
 * whatever they are doing, as those of a closed tab do.
 */
async function openTab(worker?: URL) {
  const frame = document.createElement('iframe');
  const module = new URL('./browser_database.ts', import.meta.url).pathname;
  const loaded = new Promise<typeof BrowserDatabase>((resolve) => {
    // Listens before the frame is attached, so that the event can't be missed.
    addEventListener('tab', (event) => resolve((event as CustomEvent).detail), { once: true });
  });
  // Without a `worker` the text reads `const worker = undefined`, and the frame keeps its own
  // `Worker`. Replacing it after the import is early enough, because the worker starts only when a
  // factory is constructed.
  frame.srcdoc = `<script type="module">
    import * as detail from '${module}';
    const { Worker } = window;
    const worker = ${JSON.stringify(worker)};
    if (worker) window.Worker = function (_, options) { return new Worker(worker, options); };
    parent.dispatchEvent(new CustomEvent('tab', { detail }));
  </script>`;
  document.body.append(frame);
  const { BrowserDatabaseFactory } = await loaded;
  return { factory: new BrowserDatabaseFactory(), close: () => frame.remove() };
}

// A frame left behind by a failed test would keep the lock and make the next test's claim fail.
afterEach(() => {
  for (const frame of document.querySelectorAll('iframe')) frame.remove();
});

/**
 * Each title has 500 characters, nearly all of three bytes, so it takes about 1500 bytes and only
 * five rows fit into a page of 8192.
 */
const titles = (count: number) => Array.from({ length: count }, (_, index) => `笔记${index}`.padEnd(500, '。'));
/** In one statement: each is a way to the worker and back, which a busy machine makes long. */
const insertTitles = (database: DatabaseExecutor, count: number) =>
  database.rawInsert('INSERT INTO Note (title) SELECT value FROM json_each(?)', [JSON.stringify(titles(count))]);

const notes = {
  version: 1,
  onCreate: (database: DatabaseExecutor) =>
    database.execute('CREATE TABLE IF NOT EXISTS Note (id INTEGER PRIMARY KEY, title TEXT NOT NULL)'),
};

test('a tab that is closed in the middle of a transaction leaves nothing of it', async () => {
  const options = {
    version: 1,
    onConfigure: async (database: { execute(sql: string): Promise<void> }) => {
      // So small a cache that the transaction writes into the file long before its end.
      await database.execute('PRAGMA cache_size = 5');
    },
    onCreate: (database: { execute(sql: string): Promise<void> }) =>
      database.execute('CREATE TABLE Note (id INTEGER PRIMARY KEY, title TEXT)'),
  };
  const first = await openTab();
  const database = await first.factory.open('killed.db', options);
  await insertTitles(database, 100);
  // Resolves from inside the transaction, whose endless loop then keeps it open, so that closing
  // the tab is sure to interrupt it.
  await new Promise<void>((resolve) => {
    void database.transaction(async (transaction) => {
      await transaction.rawUpdate("UPDATE Note SET title = 'x' || title");
      await insertTitles(transaction, 40);
      resolve();
      for (;;) await transaction.rawUpdate("UPDATE Note SET title = 'y' || title");
    });
  });
  first.close();

  const second = await openTab();
  const reopened = await second.factory.open('killed.db', options);
  expect(await reopened.rawQuery('PRAGMA integrity_check')).toEqual([{ integrity_check: 'ok' }]);
  // Neither the "x" and "y" in front nor the 40 further rows may be seen.
  expect((await reopened.query('Note')).map(({ title }) => title)).toEqual(titles(100));
});

test('what is stored stays stored when the phone goes off in the next moment', async () => {
  const first = await openTab(new URL('../../testing/fragile_disk.ts', import.meta.url));
  const database = await first.factory.open('switched_off.db', notes);
  await database.execute('PRAGMA synchronous = NORMAL');
  for (const title of ['甲', '乙']) await database.transaction((transaction) => transaction.insert('Note', { title }));
  const power = new BroadcastChannel('power');
  // A channel doesn't hear its own messages, so this waits for an answer from outside this page.
  // The handler is set first, or the answer could be missed.
  await new Promise((resolve) => {
    power.onmessage = resolve;
    power.postMessage('off');
  });
  power.close();
  first.close();
  const reopened = await (await openTab()).factory.open('switched_off.db', notes);
  expect((await reopened.query('Note')).map(({ title }) => title)).toEqual(['甲', '乙']);
});

test('a second tab is refused, and takes over when the first is closed', async () => {
  const first = await openTab();
  const database = await first.factory.open('shared.db');
  await database.execute('CREATE TABLE IF NOT EXISTS Note (title TEXT UNIQUE)');
  await database.insert('Note', { title: '力' }, 'replace');

  const second = await openTab();
  await expect(second.factory.open('shared.db')).rejects.toMatchObject({ name: 'DatabasesInUseError' });
  expect(await second.factory.claim()).toBe(false);
  // Not awaited yet, since it can't resolve before the first tab is gone.
  const free = second.factory.claimWhenFree();
  first.close();
  await free;
  const taken = await second.factory.open('shared.db');
  expect(await taken.query('Note')).toEqual([{ title: '力' }]);
  // Compared by name, because the frame's error class is not the one this page would import.
  await expect(taken.insert('Note', { title: '力' })).rejects.toMatchObject({
    name: 'DatabaseError',
    message: 'UNIQUE constraint failed: Note.title',
  });
});

test('a complete file can be put in place, also over an older one', async () => {
  const { factory } = await openTab();
  // The smallest database: one page that holds the header and an empty schema.
  const { default: sqlite3InitModule } = await import('@sqlite.org/sqlite-wasm');
  const sqlite = await sqlite3InitModule();
  const source = new sqlite.oo1.DB(':memory:');
  // The second round writes over the file of the first, so finding the second word proves that it
  // was replaced.
  for (const word of ['力', '能量']) {
    source.exec({ sql: 'DROP TABLE IF EXISTS Word; CREATE TABLE Word AS SELECT ? AS word', bind: [word] });
    await factory.importBytes('imported.db', sqlite.capi.sqlite3_js_db_export(source));
    expect(await factory.exists('imported.db')).toBe(true);
    const database = await factory.open('imported.db');
    expect(await database.query('Word')).toEqual([{ word }]);
    await expect(factory.delete('imported.db')).rejects.toThrow('is open');
    await database.close();
  }
  await expect(factory.importBytes('imported.db', new Uint8Array(700))).rejects.toThrow();
  await factory.delete('imported.db');
  expect(await factory.exists('imported.db')).toBe(false);
});

/** The file in which the browser keeps a database, behind a head of 4096 bytes. */
async function storedFile(path: string): Promise<FileSystemFileHandle> {
  let folder = await navigator.storage.getDirectory();
  for (const name of ['.databases', '.opaque']) folder = await folder.getDirectoryHandle(name);
  for await (const handle of folder.values()) {
    if (!(handle instanceof FileSystemFileHandle)) continue;
    const head = await (await handle.getFile()).slice(0, 512).text();
    // The zero character ends the path, so a journal whose name merely begins with it doesn't
    // match.
    if (head.startsWith(`/${path}\0`)) return handle;
  }
  throw new Error(`No file holds ${path}`);
}

const contents = 4096;
/**
 * The same bytes at each run, beginning 13, 151, 38.
 */
const garbage = (length: number) => Uint8Array.from({ length }, (_, index) => (index * 7919 + 13) % 251);
type Damage = (writer: FileSystemWritableFileStream, size: number) => Promise<void>;

/**
 * `least` is how many of the 500 rows must survive. The head and the header hold no rows, so
 * nothing may be lost there. Cutting at 0.66 leaves at most about 330.
 */
const damages: { part: string; damage: Damage; least: number }[] = [
  { part: 'the head', damage: (writer) => writer.write(garbage(contents)), least: 500 },
  { part: 'the head, now empty,', damage: (writer) => writer.write(new Uint8Array(contents)), least: 500 },
  {
    part: 'the header',
    damage: (writer) => writer.write({ type: 'write', position: contents, data: garbage(100) }),
    least: 500,
  },
  { part: 'the last third', damage: (writer, size) => writer.truncate(Math.round(size * 0.66)), least: 250 },
  {
    part: 'half of the pages',
    damage: async (writer, size) => {
      // Skips the head and the first page, then spoils every other page: the second, the fourth
      // and so on.
      for (let position = contents + 8192; position < size; position += 2 * 8192) {
        await writer.write({ type: 'write', position, data: garbage(8192) });
      }
    },
    least: 200,
  },
];

test.each(damages)('without $part of its file a database still has what can be read', async ({ damage, least }) => {
  const path = `${crypto.randomUUID()}.db`;
  const first = await openTab();
  const database = await first.factory.open(path, notes);
  await insertTitles(database, 500);
  const folder = await navigator.storage.getDirectory();
  // The head, which some cases destroy, also holds the path, so the damage waits until this copy
  // names it too.
  await vi.waitFor(async () => {
    const copy = await (await folder.getFileHandle('databases.names')).getFile();
    expect(await copy.text()).toContain(path);
  });
  const file = await storedFile(path);
  first.close();
  // Fails while the worker of the closed tab still holds the file, hence the repeated attempts.
  // Without `keepExistingData` the writer would begin with an empty file, and only the damage
  // would be left.
  const writer = await vi.waitFor(() => file.createWritable({ keepExistingData: true }));
  await damage(writer, (await file.getFile()).size);
  await writer.close();

  // The second tab opens the file after the first has repaired it, which shows that the rescued
  // rows were stored and not just read once.
  for (const tab of [await openTab(), await openTab()]) {
    const reopened = await tab.factory.open(path, notes);
    const stored = (await reopened.query('Note')).map(({ id, title }) => [id, title]);
    const all = titles(500).map((title, index) => [index + 1, title]);
    // Every stored row must be one of the originals, with its own id. Rows may be missing, but
    // none may be altered or invented.
    expect(all).toEqual(expect.arrayContaining(stored));
    expect(stored.length).toBeGreaterThanOrEqual(least);
    tab.close();
  }
});
