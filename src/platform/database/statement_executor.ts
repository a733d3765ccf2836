/*
 * Turns calls of the database interface into SQL text with bound values, and leaves the running to
 * a subclass. The methods that build a statement hand it to the raw ones, and these pass through
 * one private check of the values before the abstract `run` is reached. From the flat result each
 * raw method takes what its caller needs: rows, a row id or the number of changes.
 */
import type { ConflictRule, DatabaseExecutor, QueryOptions, Row, SqlValue } from './database';
import type { StatementResult } from './sqlite_file';

const quote = (name: string) => `"${name.replaceAll('"', '""')}"`;

const conflictClause: Record<ConflictRule, string> = {
  abort: 'INSERT',
  replace: 'INSERT OR REPLACE',
  ignore: 'INSERT OR IGNORE',
};

type Filter = Pick<QueryOptions, 'where' | 'whereArgs'>;

/** Writes the statements of the shared interface; `run` says where they go. */
export abstract class StatementExecutor implements DatabaseExecutor {
  protected abstract run(sql: string, args: readonly SqlValue[]): Promise<StatementResult>;

  async execute(sql: string, args: readonly SqlValue[] = []): Promise<void> {
    await this.#run(sql, args);
  }

  async rawQuery(sql: string, args: readonly SqlValue[] = []): Promise<Row[]> {
    const { columns, values } = await this.#run(sql, args);
    const rows: Row[] = [];
    // The rows lie end to end: with 2 columns, 6 values give rows starting at 0, 2 and 4. Without
    // columns there are no values either, so the loop never steps by 0.
    for (let start = 0; start < values.length; start += columns.length) {
      const row: Row = {};
      // Of two result columns with the same name the later one wins, so a join needs aliases to
      // keep both.
      for (let column = 0; column < columns.length; column++) row[columns[column]!] = values[start + column]!;
      rows.push(row);
    }
    return rows;
  }

  async rawInsert(sql: string, args: readonly SqlValue[] = []): Promise<number> {
    const { changes, rowId } = await this.#run(sql, args);
    // SQLite keeps the id of the last successful insert, so an ignored row would otherwise report
    // the id of an older one.
    return changes === 0 ? 0 : rowId;
  }

  async rawUpdate(sql: string, args: readonly SqlValue[] = []): Promise<number> {
    return (await this.#run(sql, args)).changes;
  }

  rawDelete(sql: string, args: readonly SqlValue[] = []): Promise<number> {
    return this.rawUpdate(sql, args);
  }

  query(table: string, options: QueryOptions = {}): Promise<Row[]> {
    const { distinct, columns, where, whereArgs = [], groupBy, having, orderBy, limit, offset } = options;
    // A copy, because limit and offset are added below and the caller's list must stay as it was.
    const args = [...whereArgs];
    // Table, columns and clauses enter the text as given, unquoted, so they may be expressions or
    // joins.
    let sql = `SELECT ${distinct ? 'DISTINCT ' : ''}${columns?.length ? columns.join(', ') : '*'} FROM ${table}`;
    if (where) sql += ` WHERE ${where}`;
    if (groupBy) sql += ` GROUP BY ${groupBy}`;
    if (having) sql += ` HAVING ${having}`;
    if (orderBy) sql += ` ORDER BY ${orderBy}`;
    if (limit !== undefined || offset !== undefined) {
      // SQLite knows no offset without a limit; -1 is none.
      sql += ' LIMIT ? OFFSET ?';
      args.push(limit ?? -1, offset ?? 0);
    }
    return this.rawQuery(sql, args);
  }

  insert(table: string, values: Row, conflict: ConflictRule = 'abort'): Promise<number> {
    const names = Object.keys(values);
    // SQLite accepts no empty column list, so a row without values needs a form of its own.
    const row = names.length
      ? `(${names.map(quote).join(', ')}) VALUES (${names.map(() => '?').join(', ')})`
      : 'DEFAULT VALUES';
    return this.rawInsert(`${conflictClause[conflict]} INTO ${quote(table)} ${row}`, Object.values(values));
  }

  update(table: string, values: Row, { where, whereArgs = [] }: Filter = {}): Promise<number> {
    const changes = Object.keys(values).map((name) => `${quote(name)} = ?`);
    const sql = `UPDATE ${quote(table)} SET ${changes.join(', ')}${where ? ` WHERE ${where}` : ''}`;
    // The order follows the placeholders: those of SET stand before those of WHERE.
    return this.rawUpdate(sql, [...Object.values(values), ...whereArgs]);
  }

  /**
   * Without `where` every row of the table goes.
   */
  delete(table: string, { where, whereArgs = [] }: Filter = {}): Promise<number> {
    return this.rawDelete(`DELETE FROM ${quote(table)}${where ? ` WHERE ${where}` : ''}`, whereArgs);
  }

  async #run(sql: string, args: readonly SqlValue[]): Promise<StatementResult> {
    for (const value of args) {
      // A boolean, `undefined`, a bigint or a Date is refused here, before the statement runs.
      const known =
        value === null || typeof value === 'number' || typeof value === 'string' || value instanceof Uint8Array;
      if (!known) throw new TypeError(`SQLite stores no value like ${String(value)} (${typeof value}): ${sql}`);
    }
    return this.run(sql, args);
  }
}
