import { dayKey } from '@/base/clock';
import { log } from '@/base/log';
import { StatisticsEventModel } from '@/models/statistics_event_model';
import type { DatabaseExecutor } from '@/platform/database/database';
import { DatabaseSchemaManager } from '../database_schema_manager';
import { MainDbService } from '../main_db_service';
import { readRows } from '../read_rows';
import { statisticsTable } from '../schema/statistics_table';

const table = statisticsTable.name;

/**
 * What the student did, kept for the backend and for reports, also after it was sent. Nobody asked for it, so no failure
 * reaches the student: each operation logs it and gives an answer that stands for nothing done.
 */
export class LocalEventStorage extends MainDbService {
  override async createTables(database: DatabaseExecutor): Promise<void> {
    await super.createTables(database);
    await DatabaseSchemaManager.ensureStatisticsEventsCacheTableExists(database);
  }

  /** Gives the row's id, or null when the event is there already or could not be stored. */
  saveEvent(event: StatisticsEventModel): Promise<number | null> {
    return this.attempt('❌ 保存统计事件失败: ', null, async (database) => {
      const id = await database.insert(table, event.toDatabaseMap(), 'ignore');
      if (id === 0) log(`⏭️ 事件已存在，跳过保存: ${event.clientEventId}`);
      return id || null;
    });
  }

  /** Those of these new notes and cards that are stored, but not with the backend yet, take their later subjects. */
  updateSubjects(events: readonly StatisticsEventModel[]): Promise<void> {
    const subjects = events.map(({ clientEventId: id, eventData }) => [
      id,
      eventData.subject,
      eventData.subject_tag_id,
    ]);
    return this.attempt('❌ 更新统计事件学科失败: ', undefined, async (database) => {
      await database.rawUpdate(
        `UPDATE ${table}
         SET event_data = json_set(event_data, '$.subject', value ->> 1, '$.subject_tag_id', value ->> 2)
         FROM json_each(?) WHERE client_event_id = value ->> 0 AND synced = 0 AND json_valid(event_data)`,
        [JSON.stringify(subjects)],
      );
    });
  }

  /** Those of this student that the backend doesn't have yet, the oldest first. */
  getUnsyncedEvents(userId: string, { limit = 100 } = {}): Promise<StatisticsEventModel[]> {
    return this.attempt('❌ 查询未同步事件失败: ', [], async (database) => {
      const options = { where: 'synced = 0 AND user_id = ?', whereArgs: [userId], orderBy: 'created_at, id', limit };
      return readRows(table, await database.query(table, options), StatisticsEventModel.fromDatabaseMap);
    });
  }

  /** Of all students, and of the time when nobody was signed in. */
  getUnsyncedEventCount(): Promise<number> {
    return this.attempt('❌ 查询未同步事件数量失败: ', 0, async (database) => {
      const [row] = await database.rawQuery(`SELECT COUNT(*) AS count FROM ${table} WHERE synced = 0`);
      return row!.count as number;
    });
  }

  /** Answers whether each of them was there to be marked. */
  markEventsSyncedByClientIds(ids: readonly string[]): Promise<boolean> {
    return this.attempt('❌ 标记事件同步状态失败: ', false, async (database) => {
      const where = 'client_event_id IN (SELECT value FROM json_each(?))';
      return (await database.update(table, { synced: 1 }, { where, whereArgs: [JSON.stringify(ids)] })) === ids.length;
    });
  }

  /** The events of these days and of all between, the newest first. */
  getEventsByDateRange(start: Date, end: Date, userId?: string): Promise<StatisticsEventModel[]> {
    return this.attempt('❌ 查询日期范围事件失败: ', [], async (database) => {
      const rows = await database.query(table, {
        where: `event_date BETWEEN ? AND ?${userId === undefined ? '' : ' AND user_id = ?'}`,
        whereArgs: [dayKey(start), dayKey(end), ...(userId === undefined ? [] : [userId])],
        orderBy: 'created_at DESC, id DESC',
      });
      return readRows(table, rows, StatisticsEventModel.fromDatabaseMap);
    });
  }

  /** The last one that was recorded; 0 for none. */
  getLastEventId(): Promise<number> {
    return this.attempt('❌ 查询最近事件失败: ', 0, async (database) => {
      const [row] = await database.query(table, { columns: ['MAX(id) AS id'] });
      return (row!.id as number | null) ?? 0;
    });
  }

  /** Those recorded after this one, the oldest first. */
  getEventsAfter(id: number, userId?: string): Promise<StatisticsEventModel[]> {
    return this.attempt('❌ 查询新事件失败: ', [], async (database) => {
      const rows = await database.query(table, {
        where: `id > ?${userId === undefined ? '' : ' AND user_id = ?'}`,
        whereArgs: [id, ...(userId === undefined ? [] : [userId])],
        orderBy: 'id',
      });
      return readRows(table, rows, StatisticsEventModel.fromDatabaseMap);
    });
  }

  /** The oldest hundred that the backend doesn't have yet become those of another student. Gives their number. */
  moveEvents(from: string, to: string): Promise<number> {
    return this.attempt('❌ 迁移匿名用户事件失败: ', 0, (database) => {
      const oldest = `SELECT id FROM ${table} WHERE synced = 0 AND user_id = ? ORDER BY created_at, id LIMIT 100`;
      return database.update(table, { user_id: to }, { where: `id IN (${oldest})`, whereArgs: [from] });
    });
  }
}
