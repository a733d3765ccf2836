// Runs statements where they cost least: beside the file, with nothing but SQLite's own interface.
import sqlite3InitModule, { type Database, type PreparedStatement } from '@sqlite.org/sqlite-wasm';

const opened = open();
let prepared: { sql: string; statement: PreparedStatement } | null = null;

async function open(): Promise<Database> {
  const sqlite = await sqlite3InitModule();
  const pool = await sqlite.installOpfsSAHPoolVfs({ name: 'yardstick' });
  const database = new pool.OpfsSAHPoolDb('/notes.db');
  database.exec(`
    PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = TRUNCATE; PRAGMA cache_size = 10000;
    PRAGMA temp_store = MEMORY; PRAGMA synchronous = NORMAL; PRAGMA page_size = 8192`);
  return database;
}

addEventListener('message', async ({ data: [sql, runs] }: MessageEvent<[string, (string | number)[][]]>) => {
  const database = await opened;
  if (prepared?.sql !== sql) {
    prepared?.statement.finalize();
    prepared = { sql, statement: database.prepare(sql) };
  }
  const { statement } = prepared;
  const begin = performance.now();
  for (const values of runs) {
    if (values.length > 0) statement.bind(values);
    while (statement.step()) statement.get({});
    statement.reset();
  }
  postMessage((performance.now() - begin) / runs.length);
});
