/*
 * Creates the tables of the main database, upgrades older files and repairs files that already
 * have today's version. A new file gets all groups of tables and then the predefined tags, while
 * an older one runs through the upgrade steps above its version. After opening, completeOpened
 * compares the look-up indexes and one column with what is wanted and writes only where they
 * differ. The table definitions come from the schema modules, and the steps report their start,
 * end and failure through one helper.
 */
import { clock, localIso } from '@/base/clock';
import { log } from '@/base/log';
import { masteryNames, subjectNames } from '@/models/tag_model';
import type { Database, DatabaseExecutor } from '@/platform/database/database';
import { countdownTables } from './schema/countdown_tables';
import { lookupIndexes } from './schema/lookup_indexes';
import { noteTables, noteTextTable, tagTables, userTable } from './schema/note_tables';
import { scoreTables } from './schema/score_tables';
import { statisticsTable } from './schema/statistics_table';
import { storedDraftTable } from './schema/stored_draft_table';
import { studyRoomTable, studyRoomTables } from './schema/study_room_tables';
import { supplementTables } from './schema/supplement_tables';
import { columnsOf, createIndexes, createTables, rebuildTable, type Table, tableExists } from './schema/table';
import { upgradeSteps } from './schema/upgrade_steps';

const predefinedTags = [
  { category: 1, names: subjectNames },
  { category: 2, names: masteryNames },
];

/** The one owner of the main database's schema. */
export class DatabaseSchemaManager {
  static readonly dbName = 'notes';
  static readonly version = 20;

  /**
   * Can be run again on a file that has its tables: rows stay as they are, and only tags whose
   * names are absent are added. The tags come last because their table must exist first.
   */
  static async createAllTables(database: DatabaseExecutor): Promise<void> {
    log('🔧 创建主数据库的所有表...');
    await createGroup(database, '笔记', [...noteTables, noteTextTable, ...tagTables]);
    await createGroup(database, '用户', [userTable]);
    await createGroup(database, '补充内容', supplementTables);
    await createGroup(database, '统计', [statisticsTable]);
    await createGroup(database, '成绩', scoreTables);
    await createGroup(database, '倒数日', countdownTables);
    await createGroup(database, '自习室', studyRoomTables);
    await createGroup(database, '草稿', [storedDraftTable]);
    await insertPredefinedTags(database);
    log('✅ 主数据库的所有表已创建');
  }

  /** Runs inside the open's transaction: when a step fails, the file stays as it was. */
  static async upgradeSchema(database: DatabaseExecutor, oldVersion: number, newVersion: number): Promise<void> {
    log(`🔄 主数据库结构从版本 ${oldVersion} 升级到 ${newVersion}`);
    for (const { below, run } of upgradeSteps) {
      // A step marked below 7 runs for a file of version 6 but not for one of version 7. The steps
      // run one after another in list order, as a later one may build on an earlier one.
      if (oldVersion < below) await logged(`版本 ${below} 的升级步骤`, () => run(database));
    }
  }

  /**
   * Adds to a file of today's version what its version does not promise. The application works without it, if slower,
   * so a full disk does not keep the student out.
   */
  static async completeOpened(database: Database): Promise<void> {
    try {
      const [rows, columns] = await Promise.all([
        database.query('sqlite_master', { columns: ['name'], where: "type = 'index'" }),
        columnsOf(database, studyRoomTable.name),
      ]);
      const present = new Set(rows.map(({ name }) => name as string));
      // Keeps the whole entry of a table when even one of its indexes is absent, so createIndexes
      // is also handed indexes that exist already.
      const missing = lookupIndexes.filter(({ indexes }) => indexes.some(({ name }) => !present.has(name)));
      const wanted = new Set(lookupIndexes.flatMap(({ indexes }) => indexes.map(({ name }) => name)));
      // Only names with this prefix may be dropped; the tables' other indexes are not touched.
      const outdated = [...present].filter((name) => name.startsWith('lookup_') && !wanted.has(name));
      const owner = columns.find(({ name }) => name === 'owner_id');
      // The usual case ends here, without a write transaction on each start.
      if (missing.length === 0 && outdated.length === 0 && !owner?.notnull) return;
      await database.transaction(async (transaction) => {
        for (const name of outdated) await transaction.execute(`DROP INDEX ${name}`);
        await createIndexes(transaction, missing);
        // SQLite can't simply take NOT NULL off a column, so the table is rebuilt from today's
        // definition.
        if (owner?.notnull) await rebuildTable(transaction, studyRoomTable);
      });
    } catch (error) {
      log('⚠️ 补充主数据库索引失败: ', error);
    }
  }

  static async ensureUserTableExists(database: DatabaseExecutor): Promise<void> {
    if (!(await DatabaseSchemaManager.tableExists(database))) await createGroup(database, '用户', [userTable]);
  }

  static async ensureStatisticsEventsCacheTableExists(database: DatabaseExecutor): Promise<void> {
    try {
      if (await tableExists(database, statisticsTable.name)) return;
      await createGroup(database, '统计', [statisticsTable]);
    } catch (error) {
      // Covers a failed check as well as a failed creation. If the second attempt fails too, the
      // error reaches the caller.
      log('⚠️ 检查统计表失败，再次创建: ', error);
      await createGroup(database, '统计', [statisticsTable]);
    }
  }

  /**
   * Asks about the user table only, whatever the name suggests. The call inside goes to the
   * imported function, not back to this method.
   */
  static tableExists(database: DatabaseExecutor): Promise<boolean> {
    return tableExists(database, userTable.name);
  }
}

const createGroup = (database: DatabaseExecutor, title: string, tables: readonly Table[]) =>
  logged(`创建${title}表`, () => createTables(database, tables));

async function logged(step: string, run: () => Promise<void>): Promise<void> {
  log(`🔧 ${step}...`);
  try {
    await run();
    log(`✅ ${step}完成`);
  } catch (error) {
    log(`❌ ${step}失败: `, error);
    // Passed on after logging, since the transaction around an upgrade is only undone if the error
    // gets out.
    throw error;
  }
}

/** A name is unique among all tags: a student's own tag that bears one of these names keeps it. */
async function insertPredefinedTags(database: DatabaseExecutor): Promise<void> {
  const now = localIso(clock.now());
  // Names are compared across all categories, because one name can't stand in two of them. In a
  // new file nothing is taken, and 11 subjects and 3 levels of mastery are added; a second run
  // adds none.
  const taken = new Set((await database.query('Tag', { columns: ['name'] })).map((tag) => tag.name));
  const missing = predefinedTags.flatMap(({ category, names }) =>
    names.filter((name) => !taken.has(name)).map((name) => ({ name, category })),
  );
  await Promise.all(
    missing.map((tag) => database.insert('Tag', { ...tag, is_system: 1, created_at: now, updated_at: now })),
  );
}
