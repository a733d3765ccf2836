import type { SqlValue } from './database';
import type { StatementResult } from './sqlite_file';

/** Whoever holds the SQLite files: the worker in the application, the test's own process in Node.js. */
export interface SqliteHost {
  /** Gives a number that names the open file. */
  open(path: string): Promise<number>;
  run(file: number, sql: string, args: readonly SqlValue[], inTransaction: boolean): Promise<StatementResult>;
  close(file: number): Promise<void>;
  /** Keeps the file as it is, under another name: the next `open` begins a new one. */
  setAside(path: string): Promise<void>;
  /**
   * Takes what can be read of the file last set aside into the tables of the new one. False when none was. Belongs into
   * the transaction that makes the tables.
   */
  restore(file: number): Promise<boolean>;
  exists(path: string): Promise<boolean>;
  importBytes(path: string, bytes: Uint8Array): Promise<void>;
  delete(path: string): Promise<void>;
}
