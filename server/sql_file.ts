import { mkdirSync, rmdirSync } from 'node:fs';
import { dirname } from 'node:path';
import sqlite from 'node-sqlite3-wasm';

type Value = string | number | null;

/** One SQLite file, or a database in memory that ends with the process. */
export class SqlFile {
  readonly #database: sqlite.Database;

  constructor(file?: string) {
    this.#database = file === undefined ? new sqlite.Database() : openFile(file);
  }

  /** Several statements without values. */
  execute(sql: string): void {
    this.#database.exec(sql);
  }

  get<Row>(sql: string, values: Value[] = []): Row | null {
    return this.#database.get(sql, values) as Row | null;
  }

  all<Row>(sql: string, values: Value[] = []): Row[] {
    return this.#database.all(sql, values) as Row[];
  }

  /** Answers how many rows it changed. */
  run(sql: string, values: Value[]): number {
    return this.#database.run(sql, values).changes;
  }

  transaction<Result>(action: () => Result): Result {
    this.execute('BEGIN IMMEDIATE');
    try {
      const result = action();
      this.execute('COMMIT');
      return result;
    } catch (error) {
      this.execute('ROLLBACK');
      throw error;
    }
  }

  close(): void {
    this.#database.close();
  }
}

/** A process that was killed while it wrote leaves its lock behind. A living one holds it for milliseconds. */
function openFile(file: string): sqlite.Database {
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  const database = new sqlite.Database(file);
  database.exec('PRAGMA busy_timeout = 1000');
  try {
    database.get('SELECT count(*) FROM sqlite_master');
  } catch (error) {
    if (!(error instanceof sqlite.SQLite3Error && error.message.includes('locked'))) throw error;
    rmdirSync(`${file}.lock`);
  }
  return database;
}
