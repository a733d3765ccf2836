import sqlite3InitModule, { type Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import type { SqlValue } from './database';
import { restoreRows } from './restored_rows';
import { SharedDatabaseFactory } from './shared_factory';
import { SqliteFile, type StatementResult } from './sqlite_file';
import type { SqliteHost } from './sqlite_host';

let loading: Promise<Sqlite3Static> | undefined;

/** The real SQLite on files in memory. A closed file keeps its contents for as long as the factory lives. */
export function createMemoryDatabaseFactory(): SharedDatabaseFactory {
  return new SharedDatabaseFactory(new MemoryHost());
}

class MemoryHost implements SqliteHost {
  private readonly _contents = new Map<string, Uint8Array>();
  private readonly _damaged = new Map<string, Uint8Array>();
  private readonly _files = new Map<number, { path: string; file: SqliteFile; bytes: () => Uint8Array }>();
  private _last = 0;

  async open(path: string): Promise<number> {
    loading ??= sqlite3InitModule();
    const sqlite = await loading;
    const { capi, wasm } = sqlite;
    const database = new sqlite.oo1.DB(':memory:');
    const contents = this._contents.get(path);
    if (contents?.length) {
      const start = wasm.allocFromTypedArray(contents);
      const flags = capi.SQLITE_DESERIALIZE_FREEONCLOSE | capi.SQLITE_DESERIALIZE_RESIZEABLE;
      database.checkRc(capi.sqlite3_deserialize(database, 'main', start, contents.length, contents.length, flags));
    } else {
      this._contents.set(path, new Uint8Array());
    }
    const bytes = () => capi.sqlite3_js_db_export(database);
    this._files.set(++this._last, { path, file: new SqliteFile(sqlite, database), bytes });
    return this._last;
  }

  async run(file: number, sql: string, args: readonly SqlValue[], inTransaction: boolean): Promise<StatementResult> {
    return this._files.get(file)!.file.run(sql, args, inTransaction);
  }

  async close(number: number): Promise<void> {
    const { path, file, bytes } = this._files.get(number)!;
    this._contents.set(path, bytes());
    this._files.delete(number);
    file.close();
  }

  async setAside(path: string): Promise<void> {
    this._damaged.set(path, this._contents.get(path)!);
    this._contents.delete(path);
  }

  async restore(number: number): Promise<boolean> {
    const { path, file } = this._files.get(number)!;
    const damaged = this._damaged.get(path);
    if (damaged) restoreRows(await loading!, file, damaged);
    return damaged !== undefined;
  }

  async exists(path: string): Promise<boolean> {
    return this._contents.has(path);
  }

  async importBytes(path: string, bytes: Uint8Array): Promise<void> {
    this._contents.set(path, bytes.slice());
  }

  async delete(path: string): Promise<void> {
    this._contents.delete(path);
  }
}
