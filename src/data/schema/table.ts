import { describeError, log } from '@/base/log';
import { DatabaseError, type DatabaseExecutor, type Row } from '@/platform/database/database';

export interface Table {
  name: string;
  /** Columns and constraints, as they stand in CREATE TABLE. */
  definition: string;
  /** With `where`, an index of some rows only. */
  indexes?: readonly { name: string; column: string; unique?: boolean; where?: string }[];
}

/**
 * Creates what is missing, all tables before their indexes. The statements go out together and run in this order:
 * waiting for the answer to each would take longer than the statements.
 */
export async function createTables(database: DatabaseExecutor, tables: readonly Table[]): Promise<void> {
  await Promise.all([...tables.map((table) => createTable(database, table)), createIndexes(database, tables)]);
}

export async function createIndexes(
  database: DatabaseExecutor,
  tables: readonly Pick<Table, 'name' | 'indexes'>[],
): Promise<void> {
  const statements = tables.flatMap((table) =>
    (table.indexes ?? []).map(
      ({ name, column, unique, where }) =>
        `CREATE ${unique ? 'UNIQUE ' : ''}INDEX IF NOT EXISTS ${name} ON ${table.name} (${column})` +
        (where ? ` WHERE ${where}` : ''),
    ),
  );
  await Promise.all(statements.map((sql) => database.execute(sql)));
}

export async function tableExists(database: DatabaseExecutor, name: string): Promise<boolean> {
  const rows = await database.rawQuery("SELECT name FROM sqlite_master WHERE type='table' AND name=?", [name]);
  return rows.length > 0;
}

export interface Column {
  name: string;
  type: string;
  /** 1 for NOT NULL. */
  notnull: number;
  dflt_value: string | null;
}

/** Empty when there is no such table. */
export async function columnsOf(database: DatabaseExecutor, table: string): Promise<Column[]> {
  return (await database.rawQuery(`PRAGMA table_info(${table})`)) as unknown as Column[];
}

const createTable = (database: DatabaseExecutor, { name, definition }: Table) =>
  database.execute(`CREATE TABLE IF NOT EXISTS ${name} (${definition})`);

/**
 * Gives an older table today's form and keeps its rows: the columns that both forms have, and what `complete` gives
 * for the others. A missing table is created, one of today's form left alone. A row that the new form cannot take is
 * logged and left out; any other failure ends the upgrade.
 */
export async function rebuildTable(
  database: DatabaseExecutor,
  table: Table,
  complete: (row: Row, columns: readonly Column[]) => Row = () => ({}),
): Promise<void> {
  const filter = { where: "type = 'table' AND name = ?", whereArgs: [table.name] };
  const [stored] = await database.query('sqlite_master', { columns: ['sql'], ...filter });
  if (stored && !String(stored.sql).endsWith(`(${table.definition})`)) {
    const next = `${table.name}_temp`;
    await createTable(database, { ...table, name: next });
    const columns = await columnsOf(database, next);
    const rows = await database.query(table.name, { orderBy: 'rowid' });
    await Promise.all(rows.map((row) => copyRow(database, next, columns, { ...row, ...complete(row, columns) })));
    if (table.definition.includes('AUTOINCREMENT')) {
      // The numbering goes on where it was: a new row must never get the id of a deleted one.
      await database.delete('sqlite_sequence', { where: 'name = ?', whereArgs: [next] });
      await database.update('sqlite_sequence', { name: next }, { where: 'name = ?', whereArgs: [table.name] });
    }
    await database.execute(`DROP TABLE ${table.name}`);
    await database.execute(`ALTER TABLE ${next} RENAME TO ${table.name}`);
  }
  await createTables(database, [table]);
}

const constraint = 19;
const mismatch = 20;

async function copyRow(database: DatabaseExecutor, table: string, columns: readonly Column[], row: Row): Promise<void> {
  const values: Row = {};
  for (const { name, notnull, dflt_value } of columns) {
    // An absent value of a column with a default takes the default.
    if (name in row && !(row[name] === null && notnull && dflt_value !== null)) values[name] = row[name]!;
  }
  try {
    await database.insert(table, values);
  } catch (error) {
    const primary = error instanceof DatabaseError ? error.code & 0xff : 0;
    if (primary !== constraint && primary !== mismatch) throw error;
    log(`⚠️ 升级时跳过无法保留的一行: ${table} ${row.id ?? ''} ${describeError(error)}`);
  }
}
