// Runs statements where they cost least: beside the file, with nothing but SQLite's own interface.
import sqlite3InitModule, { type Database, type PreparedStatement, type Sqlite3Static } from '@sqlite.org/sqlite-wasm';

/**
 * Opening starts as soon as the worker loads, and each message waits for this same promise.
 */
const opened = open();
const text = new TextDecoder();
/**
 * The latest statement stays prepared, so groups that repeat the same SQL don't prepare it again.
 */
let prepared: { sql: string; statement: PreparedStatement } | null = null;

async function open(): Promise<{ sqlite: Sqlite3Static; database: Database }> {
  const sqlite = await sqlite3InitModule();
  const pool = await sqlite.installOpfsSAHPoolVfs({ name: 'yardstick' });
  const database = new pool.OpfsSAHPoolDb('/notes.db');
  database.exec(`
    PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = PERSIST; PRAGMA cache_size = 10000;
    PRAGMA temp_store = MEMORY; PRAGMA synchronous = NORMAL; PRAGMA page_size = 8192`);
  return { sqlite, database };
}

/** Straight from SQLite's memory: the package's own `get` takes several times as long. */
function readRow({ capi, wasm }: Sqlite3Static, { pointer, columnCount }: PreparedStatement): unknown[] {
  const raw = wasm.exports;
  return Array.from({ length: columnCount }, (_, column) => {
    const type = raw.sqlite3_column_type(pointer, column);
    if (type === capi.SQLITE_NULL) return null;
    // Integers are read as doubles too, which is exact up to 2^53.
    if (type !== capi.SQLITE_TEXT) return raw.sqlite3_column_double(pointer, column);
    const start = raw.sqlite3_column_text(pointer, column);
    // The text is requested before its length, so that the length counts the bytes of this UTF-8
    // form. The view of the memory is also fetched afterwards, because views made before the
    // memory grows become useless. Decoding copies the text out before the next step can overwrite
    // it.
    return text.decode(wasm.heap8u().subarray(start, start + raw.sqlite3_column_bytes(pointer, column)));
  });
}

addEventListener('message', async ({ data: [sql, runs] }: MessageEvent<[string, (string | number)[][]]>) => {
  const { sqlite, database } = await opened;
  if (prepared?.sql !== sql) {
    prepared?.statement.finalize();
    prepared = { sql, statement: database.prepare(sql) };
  }
  const { statement } = prepared;
  // The clock starts after opening and preparing, so only binding, stepping, reading and resetting
  // count.
  const begin = performance.now();
  for (const values of runs) {
    if (values.length > 0) statement.bind(values);
    while (statement.step()) readRow(sqlite, statement);
    // A statement has to be reset before new values can be bound to it.
    statement.reset();
  }
  // Gives the mean of the runs, of which there must be at least one.
  postMessage((performance.now() - begin) / runs.length);
});
