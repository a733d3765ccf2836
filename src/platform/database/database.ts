export type SqlValue = null | number | string | Uint8Array;
export type Row = Record<string, SqlValue>;

export interface QueryOptions {
  distinct?: boolean;
  columns?: readonly string[];
  where?: string;
  whereArgs?: readonly SqlValue[];
  groupBy?: string;
  having?: string;
  orderBy?: string;
  limit?: number;
  offset?: number;
}

export type ConflictRule = 'abort' | 'replace' | 'ignore';

/**
 * What a connection and a transaction on it both offer. Values are bound, never joined into the text; table and
 * column names come from fixed lists of the caller. Booleans, dates and undefined are refused.
 */
export interface DatabaseExecutor {
  execute(sql: string, args?: readonly SqlValue[]): Promise<void>;
  /** When a join repeats a column name, the last one wins. */
  rawQuery(sql: string, args?: readonly SqlValue[]): Promise<Row[]>;
  rawInsert(sql: string, args?: readonly SqlValue[]): Promise<number>;
  rawUpdate(sql: string, args?: readonly SqlValue[]): Promise<number>;
  rawDelete(sql: string, args?: readonly SqlValue[]): Promise<number>;
  query(table: string, options?: QueryOptions): Promise<Row[]>;
  /** Gives the row id; 0 when the rule "ignore" kept the row out. A null "id" gets a new one. */
  insert(table: string, values: Row, conflict?: ConflictRule): Promise<number>;
  /** Gives the number of changed rows. */
  update(table: string, values: Row, options?: Pick<QueryOptions, 'where' | 'whereArgs'>): Promise<number>;
  /** Gives the number of deleted rows. */
  delete(table: string, options?: Pick<QueryOptions, 'where' | 'whereArgs'>): Promise<number>;
}

export interface Database extends DatabaseExecutor {
  readonly path: string;
  readonly isOpen: boolean;
  /**
   * Commits when the callback returns, rolls back when it throws. Statements of others wait until then, also those on
   * the database object that the callback itself awaits: after ten seconds without a statement such a transaction fails.
   */
  transaction<T>(run: (transaction: DatabaseExecutor) => Promise<T>): Promise<T>;
  /** Gives up this holder's share; the file closes with the last one. */
  close(): Promise<void>;
}

export interface OpenOptions {
  /** Without a version, the file's own number stays untouched and neither callback runs. */
  version?: number;
  /** Runs at every real open, outside any transaction and before the first write. */
  onConfigure?: (database: DatabaseExecutor) => Promise<void>;
  /**
   * Makes the tables of a new file. Runs a second time when the file takes the place of a damaged one and what could be
   * read of that is in the tables: then it completes what is missing.
   */
  onCreate?: (database: DatabaseExecutor, version: number) => Promise<void>;
  onUpgrade?: (database: DatabaseExecutor, oldVersion: number, newVersion: number) => Promise<void>;
  /** Runs at every real open, when the file has its version. */
  onOpen?: (database: Database) => Promise<void>;
}

/** SQLite's own (extended) code and message, for example "UNIQUE constraint failed: Tag.name". */
export class DatabaseError extends Error {
  override readonly name = 'DatabaseError';
  constructor(
    message: string,
    readonly code: number,
  ) {
    super(message);
  }
}

/** What the student reads when a damaged file has been replaced. */
export const damageNotice = '部分数据已损坏，已恢复能读取的内容';

/** Nobody opens a file so: then its header says it, and can't be right. */
const readOnly = 8;
const corrupt = 11;
const notADatabase = 26;

/** Whether SQLite can't read or write the file, or a part of it. */
export function isDamage(error: unknown): boolean {
  if (!(error instanceof DatabaseError)) return false;
  return [readOnly, corrupt, notADatabase].includes(error.code & 0xff) || error.message === 'unsupported file format';
}

const internal = 2;
const outOfMemory = 7;
const tooBig = 18;

/**
 * What SQLite also says when the numbers in a damaged file mislead it. It may as well be true for a moment, so it counts
 * as damage only where it comes again, or where the file isn't sound. A file that can't be reached, or a mistake of ours,
 * is told apart from it.
 */
export function mayBeDamage(error: unknown): boolean {
  return error instanceof DatabaseError && [internal, outOfMemory, tooBig].includes(error.code & 0xff);
}

/** Bare file names lie together in one directory. A second open of a path gives the same connection. */
export abstract class DatabaseFactory {
  abstract open(path: string, options?: OpenOptions): Promise<Database>;
  abstract exists(path: string): Promise<boolean>;
  /** Puts a complete file in place, or none: an interrupted import leaves no half of it. */
  abstract importBytes(path: string, bytes: Uint8Array): Promise<void>;
  abstract delete(path: string): Promise<void>;
}
