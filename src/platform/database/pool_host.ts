import sqlite3InitModule, { type SAHPoolUtil, type Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import type { SqlValue } from './database';
import { SqliteFile, type StatementResult } from './sqlite_file';
import type { SqliteHost } from './sqlite_host';

const patience = 5000;
const pause = 50;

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
  'journal_mode = TRUNCATE',
  // For all files together. Each alone may cache 80 MB, and the phone never gets back what was once taken.
  `soft_heap_limit = ${96 * 2 ** 20}`,
];

/** All SQLite files of the application, in the browser's private file system. Runs in a worker only. */
export class PoolHost implements SqliteHost {
  private readonly _sqlite = sqlite3InitModule();
  private _starting: Promise<{ sqlite: Sqlite3Static; pool: SAHPoolUtil }> | null = null;
  private readonly _files = new Map<number, SqliteFile>();
  private _last = 0;

  async open(path: string): Promise<number> {
    const { sqlite, pool } = await this._start();
    // The pool hands out places that exist already: for each database and its journal, and some for passing use.
    const databases = new Set([...pool.getFileNames().filter((name) => !name.endsWith('-journal')), `/${path}`]);
    await pool.reserveMinimumCapacity(2 * databases.size + 4);
    const file = new SqliteFile(sqlite, new pool.OpfsSAHPoolDb(`/${path}`));
    try {
      for (const setting of settings) file.run(`PRAGMA ${setting}`, [], false);
    } catch (error) {
      file.close();
      throw error;
    }
    this._files.set(++this._last, file);
    return this._last;
  }

  async run(file: number, sql: string, args: readonly SqlValue[], inTransaction: boolean): Promise<StatementResult> {
    return this._files.get(file)!.run(sql, args, inTransaction);
  }

  async close(file: number): Promise<void> {
    this._files.get(file)!.close();
    this._files.delete(file);
  }

  async exists(path: string): Promise<boolean> {
    const { pool } = await this._start();
    return pool.getFileNames().includes(`/${path}`);
  }

  /** The pool writes the bytes into a nameless place and names it when all are there. */
  async importBytes(path: string, bytes: Uint8Array): Promise<void> {
    const { pool } = await this._start();
    await this.delete(path);
    await pool.reserveMinimumCapacity(pool.getFileCount() + 1);
    await pool.importDb(`/${path}`, bytes);
  }

  async delete(path: string): Promise<void> {
    const { pool } = await this._start();
    pool.unlink(`/${path}-journal`);
    pool.unlink(`/${path}`);
  }

  private _start() {
    this._starting ??= this._takeFiles().catch((error) => {
      this._starting = null;
      throw error;
    });
    return this._starting;
  }

  private async _takeFiles() {
    const sqlite = await this._sqlite;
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
