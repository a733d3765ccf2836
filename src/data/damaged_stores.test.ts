/*
 * Spoils one page at a time in the databases of two stores and counts the rows that each store can
 * still read. A filled file is built from the store's own table definitions, and dbstat tells
 * which table owns which page. Each page is then overwritten in a copy of the bytes, which a new
 * store opens and reads. Only the table that owned the page may have lost rows, and no more than
 * the page held. The SQLite module is shared by all rounds and has to be loaded before a file is
 * built.
 */
import sqlite3InitModule, { type Database, type Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import type { DatabaseFactory, Row, SqlValue } from '@/platform/database/database';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { testWorld } from '@/testing/test_world';
import type { BaseDbService } from './base_db_service';
import { DbHistoryProvider } from './chat/db_history_provider';
import { MainDbService } from './main_db_service';

class MainStore extends MainDbService {}

const pageSize = 8192;
const rowsOfEach = 25;
/**
 * The bytes depend on the index alone (0, 138, 25 and so on), so a failure can be repeated with
 * the same damage.
 */
const garbage = Uint8Array.from({ length: pageSize }, (_, index) => (index * 7919 + (index >> 3)) % 251);

let sqlite: Sqlite3Static;
beforeAll(async () => {
  sqlite = await sqlite3InitModule();
});
beforeEach(async () => {
  await testWorld({ expectedErrors: /已损坏|database disk image|not a database/ });
});

interface Column {
  name: string;
  type: string;
  notnull: number;
  pk: number;
}

/** Every third value is missing where it may be. Texts of contents fill several pages, one of them by itself. */
function valueFor({ name, type, notnull, pk }: Column, number: number): SqlValue {
  // In a column that may be null, number 3 gives null and number 4 gives 4. Keys get the number
  // itself, which keeps them unique.
  if (type === 'INTEGER') return pk || notnull || number % 3 ? number : null;
  if (!notnull && !pk && number % 3 === 0) return null;
  if (type === 'REAL') return number / 2;
  if (type === 'BLOB') return garbage.subarray(0, 40 * number);
  // In a column named content, number 7 gives 2000 times 11 bytes, about 22,000, which a page of
  // 8192 can't hold, so the row needs overflow pages.
  return `${name}${number}。`.repeat(/content|text/.test(name) ? (number === 7 ? 2000 : 40) : 1);
}

/** The store's own tables, each with some rows. */
async function fullFile(store: BaseDbService): Promise<Database> {
  const database = await store.ready;
  const sql = "SELECT sql FROM sqlite_master WHERE sql IS NOT NULL AND name NOT LIKE 'sqlite_%' ORDER BY rowid";
  const file = new sqlite.oo1.DB(':memory:');
  // Must come before the first definition, since the page size can only be chosen freely while the
  // file is empty. The offsets in the test rely on it.
  file.exec(`PRAGMA page_size = ${pageSize}`);
  for (const { sql: definition } of await database.rawQuery(sql)) file.exec(definition as string);
  await store.close();
  for (const table of tablesOf(file)) {
    const columns = file.selectObjects(`PRAGMA table_info(${table})`) as unknown as Column[];
    for (let number = 1; number <= rowsOfEach; number++) {
      const bind = columns.map((column) => valueFor(column, number));
      file.exec({ sql: `INSERT INTO ${table} VALUES (${bind.map(() => '?').join()})`, bind });
    }
  }
  // Marks the file as one of the store's present version, so that opening it calls for no upgrade.
  file.exec(`PRAGMA user_version = ${store.version}`);
  return file;
}

/** But for the texts of notes, which are made anew. */
const tablesOf = (file: Database) =>
  file.selectValues(
    "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%' AND name <> 'NoteText'",
  ) as string[];

test.each([
  { part: 'all', length: pageSize },
  { part: 'the first bytes', length: 16 },
])('a page that has lost $part of its contents costs no row of another page', async ({ length }) => {
  const stores = [MainStore, DbHistoryProvider] as (new (factory: DatabaseFactory) => BaseDbService)[];
  for (const Store of stores) {
    const file = await fullFile(new Store(createMemoryDatabaseFactory()));
    const bytes = sqlite.capi.sqlite3_js_db_export(file);
    // Rows become text because a Set compares objects by identity.
    const rowsOf = (table: string) => file.selectObjects(`SELECT * FROM ${table}`).map((row) => JSON.stringify(row));
    const all = new Map(tablesOf(file).map((table) => [table, rowsOf(table)]));
    // Pages of indexes are left out. The pages of sqlite_schema are in, but no tested table has
    // that name, so damage to them may cost no row at all.
    const pages = file.selectObjects(
      `SELECT name, pageno, pagetype, ncell FROM dbstat
       WHERE name = 'sqlite_schema' OR name IN (SELECT name FROM sqlite_schema WHERE type = 'table')`,
    );
    for (const { name, pageno, pagetype, ncell } of pages as Row[]) {
      // A new copy for each page keeps the damage from adding up.
      const spoiled = bytes.slice();
      // The first page begins with the header of the file.
      const start = pageno === 1 && length < pageSize ? 100 : (Number(pageno) - 1) * pageSize;
      spoiled.set(garbage.subarray(0, length), start);
      const factory = createMemoryDatabaseFactory();
      const store = new Store(factory);
      await factory.importBytes(`${store.dbName}.db`, spoiled);
      const database = await store.ready;
      const read = (table: string) => database.query(table);
      // Only who reads a table meets its damage.
      for (const table of all.keys()) await read(table);
      // The most that the page may cost: an internal page only leads to other pages, an overflow
      // page belongs to a single row, and a leaf with 12 cells holds 12 rows.
      const lost = pagetype === 'internal' ? 0 : pagetype === 'overflow' ? 1 : Number(ncell);
      for (const [table, rows] of all) {
        const left = new Set((await read(table)).map((row) => JSON.stringify(row)));
        const missing = rows.filter((row) => !left.has(row)).length;
        expect(missing, `${table} without page ${pageno}: ${pagetype} of ${name}`).toBeLessThanOrEqual(
          name === table ? lost : 0,
        );
      }
      await store.close();
    }
    file.close();
  }
});
