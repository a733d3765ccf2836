import type { PreparedStatement, Sqlite3Static, Database as SqliteDatabase } from '@sqlite.org/sqlite-wasm';
import { DatabaseError, type SqlValue } from './database';

/** Rows travel as one flat list, which crosses the worker's boundary faster than an object for each row. */
export interface StatementResult {
  columns: string[];
  values: SqlValue[];
  changes: number;
  rowId: number;
}

/** How many prepared statements a file keeps; stores repeat a few dozen. */
const maxPrepared = 60;

/** The statements of one open SQLite file, run at once. */
export class SqliteFile {
  readonly #prepared = new Map<string, PreparedStatement>();
  readonly #text = new TextDecoder();

  constructor(
    private readonly _sqlite: Sqlite3Static,
    private readonly _file: SqliteDatabase,
  ) {}

  /**
   * SQLite ends a transaction by itself when the disk is full or unreadable. Statements that belong to it
   * (`inTransaction`) must then fail, or each would be kept on its own.
   */
  run(sql: string, args: readonly SqlValue[], inTransaction: boolean): StatementResult {
    const { capi, wasm } = this._sqlite;
    if (inTransaction && capi.sqlite3_get_autocommit(this._file)) {
      throw new DatabaseError('the transaction has been rolled back', capi.SQLITE_ABORT_ROLLBACK);
    }
    const statement = this.#prepare(sql);
    try {
      if (statement.parameterCount !== args.length) {
        throw new DatabaseError(
          `${statement.parameterCount} values expected, ${args.length} given: ${sql}`,
          capi.SQLITE_RANGE,
        );
      }
      if (args.length > 0) statement.bind(args as SqlValue[]);
      return this.#step(statement);
    } catch (error) {
      throw this.#describe(error);
    } finally {
      // The plain exports: the statement's own "reset" throws the error of the last step once more.
      wasm.exports.sqlite3_reset(statement.pointer);
      if (args.length > 0) wasm.exports.sqlite3_clear_bindings(statement.pointer);
    }
  }

  close(): void {
    for (const statement of this.#prepared.values()) statement.finalize();
    this.#prepared.clear();
    this._file.close();
  }

  #prepare(sql: string): PreparedStatement {
    let statement = this.#prepared.get(sql);
    if (statement) {
      this.#prepared.delete(sql);
    } else {
      statement = this.#compile(sql);
    }
    this.#prepared.set(sql, statement);
    if (this.#prepared.size > maxPrepared) {
      const [oldest, unused] = this.#prepared.entries().next().value!;
      this.#prepared.delete(oldest);
      unused.finalize();
    }
    return statement;
  }

  /** SQLite reads one statement and leaves the rest of the text unread, which nobody would notice. */
  #compile(sql: string): PreparedStatement {
    const { capi } = this._sqlite;
    let statement: PreparedStatement;
    try {
      statement = this._file.prepare(sql);
    } catch (error) {
      throw this.#describe(error);
    }
    if (sql.slice(capi.sqlite3_sql(statement)!.length).trim() !== '') {
      statement.finalize();
      throw new DatabaseError(`Only one statement can run at a time: ${sql}`, capi.SQLITE_MISUSE);
    }
    return statement;
  }

  #step(statement: PreparedStatement): StatementResult {
    const { capi, wasm } = this._sqlite;
    // The plain exports: the wrapped functions convert every argument, which costs more than reading the value.
    const raw = wasm.exports;
    const pointer = statement.pointer!;
    const columns: string[] = [];
    const values: SqlValue[] = [];
    let code: number = raw.sqlite3_step(pointer);
    const width: number = raw.sqlite3_column_count(pointer);
    for (let column = 0; column < width; column++) columns.push(capi.sqlite3_column_name(statement, column));
    for (; code === capi.SQLITE_ROW; code = raw.sqlite3_step(pointer)) {
      for (let column = 0; column < width; column++) {
        switch (raw.sqlite3_column_type(pointer, column)) {
          case capi.SQLITE_INTEGER:
          case capi.SQLITE_FLOAT:
            values.push(raw.sqlite3_column_double(pointer, column));
            break;
          case capi.SQLITE_TEXT: {
            const start = raw.sqlite3_column_text(pointer, column);
            const end = start + raw.sqlite3_column_bytes(pointer, column);
            values.push(this.#text.decode(wasm.heap8u().subarray(start, end)));
            break;
          }
          case capi.SQLITE_BLOB: {
            const start = raw.sqlite3_column_blob(pointer, column);
            const end = start + raw.sqlite3_column_bytes(pointer, column);
            values.push(wasm.heap8u().slice(start, end));
            break;
          }
          default:
            values.push(null);
        }
      }
    }
    if (code !== capi.SQLITE_DONE) throw new DatabaseError(capi.sqlite3_errmsg(this._file), code);
    return {
      columns,
      values,
      changes: capi.sqlite3_changes(this._file),
      rowId: Number(capi.sqlite3_last_insert_rowid(this._file)),
    };
  }

  /** SQLite's own words: its JavaScript wrapper puts names and numbers before them. */
  #describe(error: unknown): unknown {
    const { capi, SQLite3Error } = this._sqlite;
    if (!(error instanceof SQLite3Error)) return error;
    const said = capi.sqlite3_errcode(this._file) !== capi.SQLITE_OK;
    return new DatabaseError(said ? capi.sqlite3_errmsg(this._file) : error.message, error.resultCode);
  }
}
