/*
 * Keeps database files as byte arrays and runs real SQLite on them. Opening copies the stored
 * bytes into a new in-memory database, and closing exports them back under the path. For a repair,
 * the damaged bytes are set aside after closing, the path is opened empty, and readable rows are
 * copied into it.
 */
import sqlite3InitModule, { type Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import type { SqlValue } from './database';
import { restoreRows } from './restored_rows';
import { SharedDatabaseFactory } from './shared_factory';
import { SqliteFile, type StatementResult } from './sqlite_file';
import type { SqliteHost } from './sqlite_host';

/**
 * Holds the promise, not the module, so that opens at the same time share one loading.
 */
let loading: Promise<Sqlite3Static> | undefined;

/** The real SQLite on files in memory. A closed file keeps its contents for as long as the factory lives. */
export function createMemoryDatabaseFactory(): SharedDatabaseFactory {
  return new SharedDatabaseFactory(new MemoryHost());
}

class MemoryHost implements SqliteHost {
  readonly #contents = new Map<string, Uint8Array>();
  readonly #damaged = new Map<string, Uint8Array>();
  readonly #files = new Map<number, { path: string; file: SqliteFile; bytes: () => Uint8Array }>();
  #last = 0;

  async open(path: string): Promise<number> {
    loading ??= sqlite3InitModule();
    const sqlite = await loading;
    const { capi, wasm } = sqlite;
    const database = new sqlite.oo1.DB(':memory:');
    const contents = this.#contents.get(path);
    if (contents?.length) {
      const start = wasm.allocFromTypedArray(contents);
      // SQLite takes over the allocated bytes: it frees them on close and may enlarge them as the
      // file grows.
      const flags = capi.SQLITE_DESERIALIZE_FREEONCLOSE | capi.SQLITE_DESERIALIZE_RESIZEABLE;
      database.checkRc(capi.sqlite3_deserialize(database, 'main', start, contents.length, contents.length, flags));
    } else {
      this.#contents.set(path, new Uint8Array());
    }
    const bytes = () => capi.sqlite3_js_db_export(database);
    this.#files.set(++this.#last, { path, file: new SqliteFile(sqlite, database), bytes });
    return this.#last;
  }

  async run(file: number, sql: string, args: readonly SqlValue[], inTransaction: boolean): Promise<StatementResult> {
    return this.#files.get(file)!.file.run(sql, args, inTransaction);
  }

  async close(number: number): Promise<void> {
    const { path, file, bytes } = this.#files.get(number)!;
    // The export needs the open database, so it comes before the close.
    this.#contents.set(path, bytes());
    this.#files.delete(number);
    file.close();
  }

  async setAside(path: string): Promise<void> {
    // Needs a closed file, because closing writes the contents back under the path.
    this.#damaged.set(path, this.#contents.get(path)!);
    this.#contents.delete(path);
  }

  async restore(number: number): Promise<boolean> {
    const { path, file } = this.#files.get(number)!;
    const damaged = this.#damaged.get(path);
    if (damaged) restoreRows(await loading!, file, damaged);
    return damaged !== undefined;
  }

  async exists(path: string): Promise<boolean> {
    return this.#contents.has(path);
  }

  async importBytes(path: string, bytes: Uint8Array): Promise<void> {
    // The copy keeps later changes to the caller's array out of the stored file.
    this.#contents.set(path, bytes.slice());
  }

  async delete(path: string): Promise<void> {
    this.#contents.delete(path);
  }
}
