import type { Observable } from 'rxjs';
import { clock, startOfDay } from '@/base/clock';
import { log } from '@/base/log';
import type { MemoryHealth } from '@/models/memory_health';
import type { Database, DatabaseExecutor } from '@/platform/database/database';
import { BaseDbService } from '../base_db_service';
import { readRows } from '../read_rows';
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
 * The store of the memory health of notes, in a file of its own. Reads pass their failure on, because a student whose
 * reviews can't be read is not one without reviews. Writes log theirs and answer whether they are stored.
 */
export class MemoryHealthProvider extends BaseDbService {
  readonly dbName = 'memory_health';
  readonly version = 1;

  /** A file of today's version may lack the table or, which is no reason not to start, the index. */
  protected override completeOpened(database: Database): Promise<void> {
    return this.createTables(database).catch((error) => log('补建MemoryHealth表或索引失败: ', error));
  }

  override createTables(database: DatabaseExecutor): Promise<void> {
    return createTables(database, [table]);
  }

  /** Never drops the table: it holds years of reviews. */
  override upgradeTables(database: DatabaseExecutor): Promise<void> {
    return this.createTables(database);
  }

  saveMemoryHealth(health: MemoryHealth): Promise<boolean> {
    return this.tryWrite('保存记忆健康数据失败: ', false, (transaction) => saveRecords(transaction, [health]));
  }

  /** Stores all of them or none. */
  saveAllMemoryHealth(records: ReadonlyMap<number, MemoryHealth>): Promise<boolean> {
    return this.tryWrite('批量保存记忆健康数据失败: ', false, (transaction) =>
      saveRecords(transaction, [...records.values()]),
    );
  }

  /** Deletes all of them or none. */
  deleteMemoryHealth(noteIds: readonly number[]): Promise<boolean> {
    return this.tryWrite('删除记忆健康数据失败: ', false, async (transaction) => {
      const where = 'note_id IN (SELECT value FROM json_each(?))';
      await transaction.delete('MemoryHealth', { where, whereArgs: [JSON.stringify(noteIds)] });
      return true;
    });
  }

  async getMemoryHealth(noteId: number): Promise<MemoryHealth | null> {
    const database = await this.ready;
    const [row] = await database.query('MemoryHealth', { where: 'note_id = ?', whereArgs: [noteId] });
    return row ? readMemoryHealth(row) : null;
  }

  /** A row that can't be read is left out. */
  async getAllMemoryHealth(): Promise<Map<number, MemoryHealth>> {
    const database = await this.ready;
    const records = readRows('MemoryHealth', await database.query('MemoryHealth'), readMemoryHealth);
    return new Map(records.map((health) => [health.noteId, health]));
  }

  /**
   * The notes due before the end of today, those of the highest priority first, then the longest overdue. Paused reviews
   * are among them: their state lies behind the long histories, which are not read for this.
   */
  async getTodayReviewList(): Promise<number[]> {
    const tomorrow = startOfDay(clock.now(), 1);
    const read = (database: DatabaseExecutor) => readDueNotes(database, tomorrow);
    const ids = (await this.attempt('获取今日复习列表失败: ', null, read)) ?? (await read(await this.ready));
    log(`今日待复习笔记数量: ${ids.length}`);
    return ids;
  }

  onTodayReviewList(): Observable<number[]> {
    return this.createUpdateStream(() => this.getTodayReviewList());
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
async function saveRecords(transaction: DatabaseExecutor, records: readonly MemoryHealth[]): Promise<true> {
  for (let start = 0; start < records.length; start += batch) {
    await saveBatch(transaction, records.slice(start, start + batch));
  }
  return true;
}

async function saveBatch(transaction: DatabaseExecutor, records: readonly MemoryHealth[]): Promise<void> {
  const rows = records.map(writeMemoryHealth);
  const columns = Object.keys(rows[0]!);
  const values = rows.map(() => `(${columns.map(() => '?').join(', ')})`);
  const changes = columns.map((column) => `${column} = COALESCE(excluded.${column}, ${column})`);
  await transaction.rawInsert(
    `INSERT INTO MemoryHealth (${columns.join(', ')}) VALUES ${values.join(', ')}
     ON CONFLICT (note_id) DO UPDATE SET ${changes.join(', ')}`,
    rows.flatMap((row) => Object.values(row)),
  );
}
