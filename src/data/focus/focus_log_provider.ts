import { type Observable, Subject } from 'rxjs';
import { localIso } from '@/base/clock';
import { log } from '@/base/log';
import { FocusLogModel, wholeSeconds } from '@/models/focus_log_model';
import type { Database, DatabaseExecutor, Row } from '@/platform/database/database';
import { BaseDbService } from '../base_db_service';
import { readRows } from '../read_rows';
import { columnsOf, createTables, type Table } from '../schema/table';

const table: Table = {
  name: 'focus_logs',
  definition: `id INTEGER PRIMARY KEY AUTOINCREMENT, mode INTEGER NOT NULL, startTime TEXT NOT NULL,
    setDuration INTEGER NOT NULL, endTime TEXT, actualDuration INTEGER, remainingDuration INTEGER,
    isCompleted INTEGER NOT NULL DEFAULT 0, isCanceled INTEGER NOT NULL DEFAULT 0`,
};

/** What the sessions of a period add up to, in seconds; null where there were none. */
export interface FocusLogSums {
  totalSessions: number;
  focusSetSessions: number | null;
  disturbSetSessions: number | null;
  completedSessions: number | null;
  canceledSessions: number | null;
  inProgressSessions: number | null;
  focusCompletedSessions: number | null;
  disturbCompletedSessions: number | null;
  totalDuration: number | null;
  focusDuration: number | null;
  disturbDuration: number | null;
  /** Completed ones among those that have ended, in percent. */
  completionRate: number;
  avgCompletedDuration: number | null;
}

const count = (condition: string) => `SUM(CASE WHEN ${condition} THEN 1 ELSE 0 END)`;

const sums: Readonly<Record<keyof FocusLogSums, string>> = {
  totalSessions: 'COUNT(*)',
  focusSetSessions: count('mode = 1'),
  disturbSetSessions: count('mode = 2'),
  completedSessions: count('isCompleted = 1'),
  canceledSessions: count('isCanceled = 1'),
  inProgressSessions: count('isCompleted = 0 AND isCanceled = 0 AND endTime IS NULL'),
  focusCompletedSessions: count('mode = 1 AND isCompleted = 1'),
  disturbCompletedSessions: count('mode = 2 AND isCompleted = 1'),
  totalDuration: 'SUM(COALESCE(actualDuration, 0))',
  focusDuration: 'SUM(CASE WHEN mode = 1 THEN COALESCE(actualDuration, 0) ELSE 0 END)',
  disturbDuration: 'SUM(CASE WHEN mode = 2 THEN COALESCE(actualDuration, 0) ELSE 0 END)',
  completionRate: `COALESCE(100.0 * ${count('isCompleted = 1')} / NULLIF(COUNT(endTime), 0), 0)`,
  avgCompletedDuration: 'AVG(CASE WHEN isCompleted = 1 THEN actualDuration END)',
};

const period = (start: Date, end: Date) => ({
  where: 'startTime BETWEEN ? AND ?',
  whereArgs: [localIso(start), localIso(end)],
});

/** The store of the focus sessions, in a file of its own. A session belongs to the period in which it began. */
export class FocusLogProvider extends BaseDbService {
  readonly dbName = 'focus_logs';
  readonly version = 2;
  protected override readonly datedTables = [{ name: table.name, time: 'startTime', others: ['endTime'] }];
  /** How each session was last announced. */
  readonly #states = new Map<number, string>();
  readonly #changes = new Subject<readonly FocusLogModel[]>();

  /** Whatever is still open when the file is opened ended together with the application. */
  protected override completeOpened(database: Database): Promise<void> {
    return this.#closeLeftOpen(database).catch((error) => log('❌ 结束中断的专注记录失败: ', error));
  }

  /** Leaves the rows alone that were saved from a damaged file. */
  override createTables(database: DatabaseExecutor): Promise<void> {
    return createTables(database, [table]);
  }

  /** Up to version 1 a session that had ended without being completed had no mark of its own. */
  override async upgradeTables(database: DatabaseExecutor, oldVersion: number): Promise<void> {
    if (oldVersion >= 2) return;
    const columns = await columnsOf(database, table.name);
    if (columns.some(({ name }) => name === 'isCanceled')) return;
    await database.execute('ALTER TABLE focus_logs ADD COLUMN isCanceled INTEGER NOT NULL DEFAULT 0');
    await database.update('focus_logs', { isCanceled: 1 }, { where: 'isCompleted = 0 AND endTime IS NOT NULL' });
  }

  /** Gives the new id. Fails when the session could not be stored. */
  async insert(session: FocusLogModel): Promise<number> {
    const id = await this.write('❌ 保存专注记录失败: ', (transaction) =>
      transaction.insert(table.name, session.toMap()),
    );
    this.#announce(session.copyWith({ id }));
    return id;
  }

  /** Fails when the session could not be stored. */
  async update(session: FocusLogModel): Promise<void> {
    await this.write('❌ 更新专注记录失败: ', (transaction) =>
      transaction.update(table.name, session.toMap(), { where: 'id = ?', whereArgs: [session.id] }),
    );
    if (this.#states.get(session.id!) !== stateOf(session)) this.#announce(session);
  }

  /** Writes down how much is left of a running session, in case the application ends. Never fails. */
  saveRemaining(id: number, duration: number): Promise<void> {
    return this.attempt('❌ 保存专注剩余时间失败: ', undefined, async (database) => {
      const running = { where: 'id = ? AND endTime IS NULL', whereArgs: [id] };
      await database.update(table.name, { remainingDuration: wholeSeconds(duration) }, running);
      this.triggerUpdate([id]);
    });
  }

  /** Null when there is none. Fails when it can't be read. */
  async getLog(id: number): Promise<FocusLogModel | null> {
    const rows = await (await this.ready).query(table.name, { where: 'id = ?', whereArgs: [id] });
    return readRows(table.name, rows, FocusLogModel.fromMap)[0] ?? null;
  }

  /** Of the session that began last; 0 before the first one, and where that can't be read. */
  getLastId(): Promise<number> {
    return this.attempt('❌ 查询最近专注记录失败: ', 0, async (database) => {
      const [row] = await database.query(table.name, { columns: ['MAX(id) AS id'] });
      return (row!.id as number | null) ?? 0;
    });
  }

  /** The sessions that began in the period, both ends included, the newest first. Fails when they can't be read. */
  async getLogsInRange(start: Date, end: Date): Promise<FocusLogModel[]> {
    const rows = await (await this.ready).query(table.name, { ...period(start, end), orderBy: 'startTime DESC' });
    return readRows(table.name, rows, FocusLogModel.fromMap);
  }

  /** Fails when they can't be read. */
  async getFocusStats(start: Date, end: Date): Promise<FocusLogSums> {
    const columns = Object.entries(sums).map(([name, expression]) => `${expression} AS ${name}`);
    const [row] = await (await this.ready).query(table.name, { columns, ...period(start, end) });
    return row as Row & FocusLogSums;
  }

  /** The sessions that have begun or ended from now on, one at a time. */
  onFocusLogsIncremental(): Observable<readonly FocusLogModel[]> {
    return this.#changes.asObservable();
  }

  #announce(session: FocusLogModel): void {
    this.#states.set(session.id!, stateOf(session));
    this.#changes.next([session]);
  }

  async #closeLeftOpen(database: Database): Promise<void> {
    const open = { where: 'endTime IS NULL AND isCompleted = 0 AND isCanceled = 0' };
    const rows = await database.query(table.name, open);
    for (const session of readRows(table.name, rows, FocusLogModel.fromMap)) {
      const { startTime, setDuration, remainingDuration } = session;
      const closed = session.canceled(startTime, remainingDuration ?? setDuration);
      const ended = closed.copyWith({ endTime: new Date(startTime.getTime() + closed.actualDuration!) });
      await database.update(table.name, ended.toMap(), { where: 'id = ?', whereArgs: [ended.id] });
      this.#announce(ended);
    }
  }
}

const stateOf = ({ endTime, isCompleted, isCanceled }: FocusLogModel) =>
  `${endTime?.getTime() ?? null}_${isCompleted}_${isCanceled}`;
