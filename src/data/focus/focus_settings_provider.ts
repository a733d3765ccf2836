import type { DatabaseExecutor } from '@/platform/database/database';
import { BaseDbService } from '../base_db_service';
import { createTables, type Table } from '../schema/table';

const table: Table = { name: 'focus_settings', definition: 'key TEXT PRIMARY KEY, value INTEGER NOT NULL' };

const dailyTarget = 'daily_target';
const defaultTarget = 120;

/** The store of the focus assistant's settings, in a file of its own. */
export class FocusSettingsProvider extends BaseDbService {
  readonly dbName = 'focus_settings';
  readonly version = 1;

  override async createTables(database: DatabaseExecutor): Promise<void> {
    await createTables(database, [table]);
    await database.insert(table.name, { key: dailyTarget, value: defaultTarget }, 'ignore');
  }

  /** There is no older version. */
  override async upgradeTables(): Promise<void> {}

  /** How many minutes a day the student wants to focus. */
  getDailyTarget(): Promise<number> {
    return this.attempt('❌ 获取每日目标失败: ', defaultTarget, async (database) => {
      const [row] = await database.query(table.name, { where: 'key = ?', whereArgs: [dailyTarget] });
      if (row) return row.value as number;
      await this.setDailyTarget(defaultTarget);
      return defaultTarget;
    });
  }

  /** Fails when it could not be stored. */
  async setDailyTarget(minutes: number): Promise<void> {
    await this.write('❌ 设置每日目标失败: ', (transaction) =>
      transaction.insert(table.name, { key: dailyTarget, value: minutes }, 'replace'),
    );
  }
}
