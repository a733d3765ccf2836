import type { Observable } from 'rxjs';
import { clock, startOfDay } from '@/base/clock';
import { log } from '@/base/log';
import type { MemoryHealth } from '@/models/memory_health';
import type { Database, DatabaseExecutor } from '@/platform/database/database';
import { BaseDbService } from '../base_db_service';
import { createTables, type Table } from '../schema/table';
import { readMemoryHealth, writeMemoryHealth } from './memory_health_rows';

const table: Table = {
  name: 'MemoryHealth',
  definition: `id INTEGER PRIMARY KEY AUTOINCREMENT, note_id INTEGER NOT NULL UNIQUE, score REAL NOT NULL,
    first_learned_at INTEGER NOT NULL, next_review_time INTEGER NOT NULL, review_priority INTEGER NOT NULL DEFAULT 0,
    review_intervals TEXT NOT NULL, review_history TEXT NOT NULL, review_status INTEGER NOT NULL,
    pre_review_score REAL, review_duration INTEGER DEFAULT 0`,
  // Holds all that the day's list asks for, so that the long histories are not read for it.
  indexes: [{ name: 'idx_memory_health_due', column: 'next_review_time, review_priority, note_id' }],
};

/** How many records go into one statement. */
const batch = 500;

/**
 * The store of the memory health of notes, in a file of its own. Nothing here fails: reads log and give nothing, writes
 * log and answer whether they are stored.
 */
export class MemoryHealthProvider extends BaseDbService {
  readonly dbName = 'memory_health';
  readonly version = 1;

  /** A file of today's version may lack the table or, which is no reason not to start, the index. */
  override async open(): Promise<void> {
    await super.open();
    await this.createTables(await this.ready).catch((error) => log('补建MemoryHealth表或索引失败: ', error));
  }

  override createTables(database: DatabaseExecutor): Promise<void> {
    return createTables(database, [table]);
  }

  /** Never drops the table: it holds years of reviews. */
  override upgradeTables(database: DatabaseExecutor): Promise<void> {
    return this.createTables(database);
  }

  saveMemoryHealth(health: MemoryHealth): Promise<boolean> {
    return this._write('保存记忆健康数据失败: ', (database) => saveRecords(database, [health]));
  }

  /** Stores all of them or none. */
  saveAllMemoryHealth(records: ReadonlyMap<number, MemoryHealth>): Promise<boolean> {
    return this._write('批量保存记忆健康数据失败: ', (database) =>
      database.transaction(async (transaction) => {
        const all = [...records.values()];
        for (let start = 0; start < all.length; start += batch) {
          await saveRecords(transaction, all.slice(start, start + batch));
        }
      }),
    );
  }

  deleteMemoryHealth(noteId: number): Promise<boolean> {
    return this._write('删除记忆健康数据失败: ', (database) =>
      database.delete('MemoryHealth', { where: 'note_id = ?', whereArgs: [noteId] }),
    );
  }

  async getMemoryHealth(noteId: number): Promise<MemoryHealth | null> {
    try {
      const options = { where: 'note_id = ?', whereArgs: [noteId] };
      const [row] = await (await this.ready).query('MemoryHealth', options);
      return row ? readMemoryHealth(row) : null;
    } catch (error) {
      log('获取记忆健康数据失败: ', error);
      return null;
    }
  }

  /** All records or, when one of them cannot be read, none. */
  async getAllMemoryHealth(): Promise<Map<number, MemoryHealth>> {
    try {
      const records = (await (await this.ready).query('MemoryHealth')).map(readMemoryHealth);
      return new Map(records.map((health) => [health.noteId, health]));
    } catch (error) {
      log('获取所有记忆健康数据失败: ', error);
      return new Map();
    }
  }

  /** The notes due before the end of today, those of the highest priority first, then the longest overdue. */
  async getTodayReviewList(): Promise<number[]> {
    const tomorrow = startOfDay(clock.now(), 1);
    const read = async () => readDueNotes(await this.ready, tomorrow);
    try {
      const ids = await read().catch((error) => {
        log('获取今日复习列表失败: ', error);
        log('尝试使用紧急恢复查询...');
        return read();
      });
      log(`今日待复习笔记数量: ${ids.length}`);
      return ids;
    } catch (error) {
      log('紧急恢复查询失败: ', error);
      return [];
    }
  }

  onTodayReviewList(): Observable<number[]> {
    return this.createUpdateStream(() => this.getTodayReviewList());
  }

  private async _write(failure: string, write: (database: Database) => Promise<unknown>): Promise<boolean> {
    try {
      await write(await this.ready);
      this.triggerUpdate();
      return true;
    } catch (error) {
      log(failure, error);
      return false;
    }
  }
}

async function readDueNotes(database: DatabaseExecutor, before: Date): Promise<number[]> {
  const rows = await database.query('MemoryHealth', {
    columns: ['note_id'],
    where: 'next_review_time < ?',
    whereArgs: [before.getTime()],
    orderBy: 'review_priority DESC, next_review_time',
  });
  return rows.map((row) => row.note_id as number);
}

/** A record without a score from before its first review leaves a stored one as it is. */
async function saveRecords(database: DatabaseExecutor, records: readonly MemoryHealth[]): Promise<void> {
  const rows = records.map(writeMemoryHealth);
  const columns = Object.keys(rows[0]!);
  const values = rows.map(() => `(${columns.map(() => '?').join(', ')})`);
  const changes = columns.map((column) => `${column} = COALESCE(excluded.${column}, ${column})`);
  await database.rawInsert(
    `INSERT INTO MemoryHealth (${columns.join(', ')}) VALUES ${values.join(', ')}
     ON CONFLICT (note_id) DO UPDATE SET ${changes.join(', ')}`,
    rows.flatMap((row) => Object.values(row)),
  );
}
