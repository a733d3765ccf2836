import type { Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { log } from '@/base/log';
import { DamagedFile, type StoredRow } from './damaged_file';
import { DatabaseError, type SqlValue } from './database';
import { SqliteFile } from './sqlite_file';

interface Column {
  name: string;
  type: string;
  isRequired: boolean;
  /** Another name for the row's id; it holds no value of its own. */
  isRowId: boolean;
}

interface TakenTable {
  name: string;
  /** The columns of the damaged table, in its order. */
  source: Column[];
  /** The names of those that the new table has, too. */
  shared: Set<string>;
}

const quote = (name: string) => `"${name.replaceAll('"', '""')}"`;
const sequences = 'sqlite_sequence';

/**
 * Takes what can be read of a damaged file into the tables of a new one. Rows with which a new file begins give way to
 * stored ones. Gives the number of rows taken over.
 */
export function restoreRows(sqlite: Sqlite3Static, target: SqliteFile, damaged: Uint8Array): number {
  const [pageSize] = target.run('PRAGMA page_size', [], false).values;
  const source = new DamagedFile(damaged, pageSize as number);
  const names = target.run("SELECT name FROM sqlite_master WHERE type = 'table'", [], true).values as string[];
  const scratch = new SqliteFile(sqlite, new sqlite.oo1.DB(':memory:'));
  const tables = names.filter((name) => name !== sequences).map((name) => planTable(name, target, scratch, source));
  scratch.close();
  const beginnings = tables.map(({ name }) => takeOut(target, name));
  let count = 0;
  const incomplete = tables.filter((table) => {
    const root = source.tables.get(table.name)?.root ?? 0;
    return !source.readTable(root, (row) => {
      count += store(target, table, row, 'REPLACE');
    });
  });
  const last = new Map<string, number>();
  for (const [name, { root }] of source.tables) {
    // Read for their pages alone, where the new file doesn't have them.
    source.readTable(root, ({ values }) => name === sequences && last.set(String(values[0]), Number(values[1])));
  }
  if (incomplete.length > 0) {
    source.readLostPages((rows) => {
      const table = tableOf(rows, incomplete);
      // A page that was given up may hold an older form of a row.
      for (const row of table ? rows : []) count += store(target, table!, row, 'IGNORE');
      return table !== null;
    });
  }
  for (const putBack of beginnings) putBack();
  if (names.includes(sequences)) for (const name of names) keepNumbering(target, name, last.get(name));
  log(`🔧 从损坏的数据库恢复了 ${count} 行，不完整的表: ${incomplete.map(({ name }) => name).join(', ') || '无'}`);
  return count;
}

/** Where the old definition is lost, the table is taken to have had today's. */
function planTable(name: string, target: SqliteFile, scratch: SqliteFile, damaged: DamagedFile): TakenTable {
  const present = columnsOf(target, name);
  const shared = new Set(present.map((column) => column.name));
  try {
    scratch.run(damaged.tables.get(name)!.definition, [], false);
    return { name, source: columnsOf(scratch, name), shared };
  } catch {
    return { name, source: present, shared };
  }
}

function columnsOf(file: SqliteFile, table: string): Column[] {
  const sql = 'SELECT name, upper(type), ("notnull" OR pk) AND dflt_value IS NULL, pk FROM pragma_table_info(?)';
  const { values } = file.run(sql, [table], false);
  const rows = Array.from({ length: values.length / 4 }, (_, index) => values.slice(4 * index, 4 * index + 4));
  const hasOneKey = rows.filter((row) => row[3] !== 0).length === 1;
  return rows.map(([name, type, isRequired, key]) => ({
    name: name as string,
    type: type as string,
    isRequired: isRequired === 1,
    isRowId: hasOneKey && key === 1 && type === 'INTEGER',
  }));
}

/** The one that the rows of a page fit best. Null when none stands out. */
function tableOf(rows: readonly StoredRow[], tables: readonly TakenTable[]): TakenTable | null {
  const ranked = tables
    .map((table) => ({ table, fit: rows.reduce((sum, row) => sum + fitOf(row, table.source), 0) }))
    .sort((a, b) => b.fit - a.fit);
  const [best, next] = ranked;
  return best && best.fit > (next?.fit ?? 0) ? best.table : null;
}

/** 0 for a row of another table. One from before the last columns came fits as well, if less surely. */
function fitOf({ values }: StoredRow, columns: readonly Column[]): number {
  if (values.length > columns.length) return 0;
  const isOwn = columns.every((column, index) => matches(values[index] ?? null, column));
  return isOwn ? values.length / columns.length : 0;
}

function matches(value: SqlValue, { type, isRequired, isRowId }: Column): boolean {
  if (isRowId) return value === null;
  if (value === null) return !isRequired;
  if (type === 'BLOB') return value instanceof Uint8Array;
  return typeof value === (type === 'TEXT' ? 'string' : 'number');
}

const constraint = 19;
const mismatch = 20;

/** Gives 0 for a row that the new table refuses. */
function store(target: SqliteFile, table: TakenTable, row: StoredRow, rule: 'REPLACE' | 'IGNORE'): number {
  const kept = table.source.flatMap(({ name, isRowId }, index) =>
    table.shared.has(name) && !isRowId && index < row.values.length ? [{ name, value: row.values[index]! }] : [],
  );
  const columns = ['rowid', ...kept.map(({ name }) => quote(name))].join(', ');
  const places = `?${', ?'.repeat(kept.length)}`;
  const sql = `INSERT OR ${rule} INTO ${quote(table.name)} (${columns}) VALUES (${places})`;
  try {
    return target.run(sql, [row.id, ...kept.map(({ value }) => value)], true).changes;
  } catch (error) {
    const primary = error instanceof DatabaseError ? error.code & 0xff : 0;
    if (primary !== constraint && primary !== mismatch) throw error;
    log(`⚠️ 无法保留的一行: ${table.name} ${row.id} `, error);
    return 0;
  }
}

/** Gives what puts the rows with which a new file begins back, where no stored one has taken their place. */
function takeOut(target: SqliteFile, table: string): () => void {
  const { columns, values } = target.run(`SELECT * FROM ${quote(table)}`, [], true);
  target.run(`DELETE FROM ${quote(table)}`, [], true);
  const sql = `INSERT OR IGNORE INTO ${quote(table)} VALUES (${columns.map(() => '?').join(', ')})`;
  return () => {
    for (let start = 0; start < values.length; start += columns.length) {
      target.run(sql, values.slice(start, start + columns.length), true);
    }
  };
}

/** A new row must not get the number of a deleted one. */
function keepNumbering(target: SqliteFile, table: string, last: number | undefined): void {
  if (!last) return;
  const sql = `UPDATE ${sequences} SET seq = max(seq, ?) WHERE name = ?`;
  if (target.run(sql, [last, table], true).changes > 0) return;
  target.run(`INSERT INTO ${sequences} (name, seq) VALUES (?, ?)`, [table, last], true);
}
