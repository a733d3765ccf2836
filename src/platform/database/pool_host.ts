import sqlite3InitModule, { type SAHPoolUtil, type Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { log } from '@/base/log';
import { DatabaseError, type SqlValue } from './database';
import { PoolHeads } from './pool_heads';
import { restoreRows } from './restored_rows';
import { SqliteFile, type StatementResult } from './sqlite_file';
import type { SqliteHost } from './sqlite_host';

const patience = 5000;
const pause = 50;
/** So long after the last change of names they are copied, when a start is over. */
const copyPause = 1000;

const poolOptions = {
  name: 'databases',
  initialCapacity: 18,
  verbosity: 1,
  forceReinitIfPreviouslyFailed: true,
  // Without this a start that fails deletes every database.
  preserveOnInitFailure: true,
};

const settings = [
  // Nobody else can open the file, so SQLite need not look for changes of others before each statement.
  'locking_mode = EXCLUSIVE',
  // Of all modes only this one tells the disk at once that a transaction is done: a phone that goes off in the next
  // moment would else take it back.
  'journal_mode = PERSIST',
  `journal_size_limit = ${2 ** 20}`,
  // For all files together. Each alone may cache 80 MB, and the phone never gets back what was once taken.
  `soft_heap_limit = ${96 * 2 ** 20}`,
];

const ioError = 10;
const full = 13;

/** All SQLite files of the application, in the browser's private file system. Runs in a worker only. */
export class PoolHost implements SqliteHost {
  readonly #heads = new PoolHeads();
  /** The last failure of the file system. */
  #cause: unknown;
  readonly #sqlite = loadSqlite((error) => {
    this.#cause = error;
  });
  #starting: Promise<{ sqlite: Sqlite3Static; pool: SAHPoolUtil }> | null = null;
  readonly #files = new Map<number, { path: string; file: SqliteFile }>();
  #last = 0;
  #copying: ReturnType<typeof setTimeout> | undefined;

  async open(path: string): Promise<number> {
    const { sqlite, pool } = await this.#start();
    const name = namesOf(path, pool).at(-1)!;
    await makeRoom(pool, name);
    const file = new SqliteFile(sqlite, new pool.OpfsSAHPoolDb(name));
    this.#copyNames();
    try {
      for (const setting of settings) file.run(`PRAGMA ${setting}`, [], false);
    } catch (error) {
      file.close();
      throw error;
    }
    this.#files.set(++this.#last, { path, file });
    return this.#last;
  }

  async run(file: number, sql: string, args: readonly SqlValue[], inTransaction: boolean): Promise<StatementResult> {
    return this.#files.get(file)!.file.run(sql, args, inTransaction);
  }

  async close(file: number): Promise<void> {
    this.#files.get(file)!.file.close();
    this.#files.delete(file);
  }

  async setAside(path: string): Promise<void> {
    const { pool } = await this.#start();
    const names = namesOf(path, pool);
    const next = `/${path}~${names.length + 1}`;
    await makeRoom(pool, next);
    new pool.OpfsSAHPoolDb(next).close();
  }

  async restore(number: number): Promise<boolean> {
    const { sqlite, pool } = await this.#start();
    const { path, file } = this.#files.get(number)!;
    const damaged = namesOf(path, pool).slice(0, -1).reverse();
    // One that was itself to take another's place, and never came to it, holds nothing.
    for (const name of damaged) if (restoreRows(sqlite, file, pool.exportFile(name)) > 0) break;
    return damaged.length > 0;
  }

  async exists(path: string): Promise<boolean> {
    const { pool } = await this.#start();
    return pool.getFileNames().includes(`/${path}`);
  }

  /** The pool writes the bytes into a nameless place and names it when all are there. */
  async importBytes(path: string, bytes: Uint8Array): Promise<void> {
    const { pool } = await this.#start();
    await this.delete(path);
    await pool.reserveMinimumCapacity(pool.getFileCount() + 1);
    await pool.importDb(`/${path}`, bytes);
    this.#copyNames();
  }

  async delete(path: string): Promise<void> {
    const { pool } = await this.#start();
    for (const name of namesOf(path, pool)) {
      pool.unlink(`${name}-journal`);
      pool.unlink(name);
    }
    this.#copyNames();
  }

  /** Of a write that the file system refuses, SQLite tells no more than that something went wrong. */
  explain(error: unknown): unknown {
    const isVague = error instanceof DatabaseError && (error.code & 0xff) === ioError;
    const cause = isVague ? this.#cause : error;
    // The browser refuses the bytes, or takes only some of them, which the pool reports in its own words.
    const isFull = cause instanceof Error && /QuotaExceeded|write\(\) failure/.test(`${cause.name} ${cause.message}`);
    return isFull ? new DatabaseError('database or disk is full', full) : error;
  }

  #copyNames(): void {
    clearTimeout(this.#copying);
    this.#copying = setTimeout(() => this.#heads.copyNames(), copyPause);
  }

  #start() {
    this.#starting ??= this.#takeFiles().catch((error) => {
      this.#starting = null;
      throw error;
    });
    return this.#starting;
  }

  async #takeFiles() {
    const sqlite = await this.#sqlite;
    const deadline = Date.now() + patience;
    for (;;) {
      try {
        return { sqlite, pool: await sqlite.installOpfsSAHPoolVfs(poolOptions) };
      } catch (error) {
        // The worker of a page that has just been left may hold the files a moment longer than the page lives.
        if (Date.now() > deadline) throw error;
        await new Promise((resolve) => setTimeout(resolve, pause));
      }
    }
  }
}

function loadSqlite(onFailure: (error: unknown) => void): Promise<Sqlite3Static> {
  const error = (...words: unknown[]) => {
    log(`SQLite: ${words.join(' ')}`);
    onFailure(words.at(-1));
  };
  // SQLite takes its settings from there.
  Object.assign(globalThis, { sqlite3ApiConfig: { error } });
  return sqlite3InitModule();
}

/**
 * The damaged files that were kept, the oldest first, and then the one in use: the pool can't rename a file, so the one
 * that takes its place gets the next number.
 */
function namesOf(path: string, pool: SAHPoolUtil): string[] {
  const present = new Set(pool.getFileNames());
  const names = [`/${path}`];
  for (;;) {
    const next = `/${path}~${names.length + 1}`;
    if (!present.has(next)) return names;
    names.push(next);
  }
}

/** The pool hands out places that exist already: for each database and its journal, and some for passing use. */
async function makeRoom(pool: SAHPoolUtil, name: string): Promise<void> {
  const databases = new Set([...pool.getFileNames().filter((present) => !present.endsWith('-journal')), name]);
  await pool.reserveMinimumCapacity(2 * databases.size + 4);
}
