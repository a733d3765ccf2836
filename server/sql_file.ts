import fs, { mkdirSync, type PathLike, rmSync, statSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import sqlite from 'node-sqlite3-wasm';
import { log } from '@/base/log';
import { Reserve } from './reserve';

type Value = string | number | null;

const mostPages = 2 ** 30;

/** One SQLite file, or a database in memory that ends with the process. */
export class SqlFile {
  readonly #database: sqlite.Database;
  readonly #reserve: Reserve | undefined;
  /** Then there is room to read and to change what is there, but none for more. */
  #isDiskFull = false;
  #isInTransaction = false;

  constructor(private readonly _path?: string) {
    if (_path !== undefined) mkdirSync(dirname(_path), { recursive: true, mode: 0o700 });
    this.#database = new sqlite.Database(_path);
    if (_path === undefined) return;
    this.#reserve = new Reserve(_path);
    this.#database.exec('PRAGMA busy_timeout = 3000');
    this.#attempt(() => this.#takeBackHalf());
    this.#reserve.fill();
  }

  /** Several statements without values. */
  execute(sql: string): void {
    this.#attempt(() => this.#database.exec(sql));
  }

  get<Row>(sql: string, values: Value[] = []): Row | null {
    return this.#attempt(() => this.#database.get(sql, values)) as Row | null;
  }

  all<Row>(sql: string, values: Value[] = []): Row[] {
    return this.#attempt(() => this.#database.all(sql, values)) as Row[];
  }

  /** Answers how many rows it changed. */
  run(sql: string, values: Value[]): number {
    return this.#attempt(() => this.#database.run(sql, values)).changes;
  }

  /** On a full disk the action may run twice. */
  transaction<Result>(action: () => Result): Result {
    return this.#attempt(() => {
      this.#database.exec('BEGIN IMMEDIATE');
      this.#isInTransaction = true;
      try {
        const result = action();
        this.#database.exec('COMMIT');
        return result;
      } catch (error) {
        // After some failures SQLite has done so by itself.
        if (this.#database.inTransaction) this.#database.exec('ROLLBACK');
        throw error;
      } finally {
        this.#isInTransaction = false;
      }
    });
  }

  close(): void {
    this.#database.close();
  }

  /** `oldLock` tells when the lock was made that has kept this action waiting before. */
  #attempt<Result>(action: () => Result, oldLock?: number): Result {
    try {
      return action();
    } catch (error) {
      if (!(error instanceof sqlite.SQLite3Error) || this.#isInTransaction) throw error;
      if (error.message === 'database is locked') {
        const path = `${this._path}.lock`;
        const lock = statSync(path, { throwIfNoEntry: false })?.mtimeMs;
        // Whoever lives makes a new one for each step. This was left behind by a process that was killed.
        if (lock !== undefined && lock === oldLock) {
          rmSync(path, { recursive: true, force: true });
          this.#attempt(() => this.#takeBackHalf());
        }
        return this.#attempt(action, lock);
      }
      if (!/disk/.test(error.message) || !this.#findRoom()) throw error;
      return action();
    }
  }

  /**
   * SQLite takes back what a killed process or a power cut has left half written, unless somebody else has the lock. The
   * package is asked that when it has just made the lock itself, and takes it for another's.
   */
  #takeBackHalf(): void {
    const { accessSync } = fs;
    const lock = resolve(`${this._path}.lock`);
    const accessOther = (path: PathLike, mode?: number) => {
      if (path === lock) throw new Error('Nobody else has it');
      accessSync(path, mode);
    };
    Object.assign(fs, { accessSync: accessOther });
    try {
      this.#database.get('SELECT count(*) FROM sqlite_master');
    } finally {
      Object.assign(fs, { accessSync });
    }
  }

  /** Answers whether there is more room than a moment ago. */
  #findRoom(): boolean {
    if (!this.#reserve) return false;
    if (this.#isDiskFull && this.#reserve.fill()) {
      this.#isDiskFull = false;
      this.#database.exec(`PRAGMA max_page_count = ${mostPages}`);
      return true;
    }
    if (!this.#reserve.isDiskFull()) return false;
    if (!this.#isDiskFull)
      log(`❌ The disk is full: until ${this._path} has room again, nobody can store anything new.`);
    this.#isDiskFull = true;
    if (!this.#reserve.release()) return false;
    // As large as it is.
    this.#database.exec('PRAGMA max_page_count = 1');
    return true;
  }
}
