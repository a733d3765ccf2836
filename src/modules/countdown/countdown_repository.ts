import type { Observable } from 'rxjs';
import { changedFields } from '@/base/changed_fields';
import { clock, localIso, startOfDay } from '@/base/clock';
import type { DraftName } from '@/core/draft_kinds';
import { MainDbService } from '@/data/main_db_service';
import { readRows } from '@/data/read_rows';
import { storing } from '@/data/stored_drafts';
import { CalendarService } from '@/models/calendar_service';
import { CountdownModel } from '@/models/countdown_model';
import type { CountdownType } from '@/models/countdown_type';
import type { Database, QueryOptions } from '@/platform/database/database';

interface Range {
  readonly offset: number;
  readonly limit: number;
}

export interface YearOfWaiting {
  readonly count: number;
  readonly days: number;
}

const table = 'Countdown';
const isActive = 'archived_at IS NULL AND is_completed = 0';
/** Takes the beginning of today, like the next one. A yearly countdown is never over. */
const isComing = `${isActive} AND (target_date >= ? OR is_recurring = 1)`;
const isOver = 'archived_at IS NULL AND (is_completed = 1 OR (target_date < ? AND is_recurring = 0))';

/** The store of countdowns. Whatever it reads, yearly ones have moved on to their next day before. */
export class CountdownRepository extends MainDbService {
  protected override readonly datedTables = ['created_at', 'completed_at'].map((time) => ({ name: table, time }));

  async getCountdown(id: string): Promise<CountdownModel | null> {
    return (await this.getCountdowns([id]))[0] ?? null;
  }

  /** The countdown now and after every write of this store; null once it is gone. */
  onCountdown(id: string, onFailure?: () => void): Observable<CountdownModel | null> {
    return this.createUpdateStream(() => this.getCountdown(id), onFailure);
  }

  /** In the order of the ids; those that are gone or can't be read are left out. */
  async getCountdowns(ids: readonly string[]): Promise<CountdownModel[]> {
    const where = 'id IN (SELECT value FROM json_each(?))';
    const countdowns = await this.#read({ where, whereArgs: [JSON.stringify(ids)] });
    const byId = new Map(countdowns.map((countdown) => [countdown.id, countdown]));
    return ids.flatMap((id) => byId.get(id) ?? []);
  }

  /** Today's and later ones, the nearest first. */
  getComingIds(range: Range): Promise<string[]> {
    return this.#readIds({ where: isComing, whereArgs: [today()], orderBy: 'target_date, id', ...range });
  }

  /** The pinned ones, also when they are over. Without any, the most important of those that are coming. */
  async getFocusCountdowns(): Promise<CountdownModel[]> {
    // Of equal ones the nearest comes first, and before any that is over.
    const orderBy = 'priority DESC, target_date < ?, target_date, id';
    const pinned = { where: `${isActive} AND is_pinned = 1`, whereArgs: [today()], orderBy };
    const coming = { where: isComing, whereArgs: [today(), today()], orderBy };
    // Counted once they are read: one that can't be must not take another's place.
    const focus = (await this.#read(pinned)).slice(0, 3);
    return focus.length > 0 ? focus : (await this.#read(coming)).slice(0, 1);
  }

  /** Of all that aren't archived, and of those that are coming. */
  async countCountdowns(): Promise<{ all: number; coming: number }> {
    const columns = ['COUNT(*) AS "all"', `COUNT(*) FILTER (WHERE ${isComing}) AS coming`];
    const [row] = await (await this.#current()).query(table, {
      columns,
      where: 'archived_at IS NULL',
      whereArgs: [today()],
    });
    return { all: row!.all as number, coming: row!.coming as number };
  }

  /** What has been completed, or is over since yesterday; the newest first. */
  getCompletedAndExpiredIds(range: Range, type: CountdownType | null): Promise<string[]> {
    const orderBy = 'COALESCE(completed_at, target_date) DESC, id';
    return this.#readIds({ ...over(type), orderBy, ...range });
  }

  async getCompletedAndExpiredCount(type: CountdownType | null): Promise<number> {
    const [row] = await (await this.#current()).query(table, { columns: ['COUNT(*) AS count'], ...over(type) });
    return row!.count as number;
  }

  /** Of this year's ones among them: how many there are, and how many days they were waited for, all in all. */
  async getYearOfCompletedAndExpired(type: CountdownType | null): Promise<YearOfWaiting> {
    const { where, whereArgs } = over(type);
    const year = clock.now().getFullYear();
    const ended = 'COALESCE(completed_at, target_date)';
    const [row] = await (await this.#current()).query(table, {
      columns: [
        'COUNT(*) AS count',
        `COALESCE(SUM(MAX(0, julianday(date(${ended})) - julianday(date(created_at)))), 0) AS days`,
      ],
      where: `${where} AND ${ended} >= ? AND ${ended} < ?`,
      whereArgs: [...whereArgs!, ...[year, year + 1].map((year) => localIso(new Date(year, 0)))],
    });
    return { count: row!.count as number, days: row!.days as number };
  }

  /** All that may still remind. The last reminders of a day come after its midnight, so yesterday's are among them. */
  async getReminding(): Promise<CountdownModel[]> {
    const yesterday = startOfDay(clock.now(), -1);
    const where = `${isComing} AND reminders IS NOT NULL`;
    const countdowns = await this.#read({ where, whereArgs: [localIso(yesterday)], orderBy: 'target_date' });
    // Yearly ones have moved on by then.
    const moved = countdowns.filter((countdown) => CalendarService.fallsOn(countdown, yesterday));
    const asYesterday = moved.map((countdown) => countdown.copyWith({ targetDate: yesterday, isRecurring: false }));
    return [...asYesterday, ...countdowns];
  }

  /**
   * Takes the place of one with the same id. It is what the named drafts hold, like the change of `updateCountdown`. Fails
   * when it can't be stored.
   */
  async createCountdown(countdown: CountdownModel, ...drafts: DraftName[]): Promise<void> {
    const row = countdown.withYearlyMetadata().toMap();
    const work = storing(drafts, (transaction) => transaction.insert(table, row, 'replace'));
    await this.write('❌ 创建倒数日失败: ', work, [countdown.id]);
  }

  /**
   * Changes fields of the stored countdown, whatever was saved since the caller read it. Gives it as stored, or null when
   * it is gone. Fails when it can't be stored.
   */
  async updateCountdown(
    id: string,
    change: (stored: CountdownModel) => CountdownModel,
    ...drafts: DraftName[]
  ): Promise<CountdownModel | null> {
    // A new `updated_at` would hide what a wrong clock has moved.
    await this.#current();
    const byId = { where: 'id = ?', whereArgs: [id] };
    return this.write(
      '❌ 更新倒数日失败: ',
      storing(drafts, async (transaction) => {
        const [row] = await transaction.query(table, byId);
        if (!row) return null;
        const stored = CountdownModel.fromMap(row);
        const changed = change(stored).copyWith({ updatedAt: clock.now() }).withYearlyMetadata();
        // What could not be read of it stays as it is.
        await transaction.update(table, changedFields(stored.toMap(), changed.toMap()), byId);
        return changed;
      }),
      [id],
    );
  }

  /** With what refers to it. Fails when it can't be deleted. */
  async deleteCountdown(id: string): Promise<void> {
    await this.write(
      '❌ 删除倒数日失败: ',
      async (transaction) => {
        await transaction.delete('AIAdvice', { where: 'countdown_id = ?', whereArgs: [id] });
        await transaction.delete('UserBehavior', { where: 'target_id = ?', whereArgs: [id] });
        await transaction.delete(table, { where: 'id = ?', whereArgs: [id] });
      },
      [id],
    );
  }

  async #read(options: QueryOptions): Promise<CountdownModel[]> {
    return readRows(table, await (await this.#current()).query(table, options), CountdownModel.fromMap);
  }

  async #readIds(options: QueryOptions): Promise<string[]> {
    const rows = await (await this.#current()).query(table, { columns: ['id'], ...options });
    return rows.map((row) => row.id as string);
  }

  /**
   * The open database, in which no yearly countdown still waits for a day that is over, or for one that only a wrong clock
   * has moved it to.
   */
  async #current(): Promise<Database> {
    const database = await this.ready;
    const outdated = {
      where: 'is_completed = 0 AND is_recurring = 1 AND (target_date < ? OR updated_at > ?)',
      whereArgs: [today(), localIso(clock.now())],
    };
    const [first] = await database.query(table, { columns: ['id'], ...outdated, limit: 1 });
    if (first) await this.#move(outdated);
    return database;
  }

  async #move(outdated: QueryOptions): Promise<void> {
    const ids = await this.attempt<string[]>('❌ 批量更新重复倒数日失败: ', [], (database) =>
      database.transaction(async (transaction) => {
        const countdowns = readRows(table, await transaction.query(table, outdated), CountdownModel.fromMap);
        const moves = countdowns.map((countdown) => {
          const moved = countdown.withYearlyMetadata().copyWith({ targetDate: countdown.actualTargetDate }).toMap();
          return [moved.id, moved.target_date, moved.metadata];
        });
        await transaction.rawUpdate(
          `UPDATE Countdown SET target_date = value ->> 1, metadata = value ->> 2, updated_at = ?
           FROM json_each(?) WHERE Countdown.id = value ->> 0`,
          [localIso(clock.now()), JSON.stringify(moves)],
        );
        return countdowns.map(({ id }) => id);
      }),
    );
    // One that can't be read stays where it is: telling of it would only bring the next attempt.
    if (ids.length > 0) this.triggerUpdate(ids);
  }
}

const today = () => localIso(startOfDay(clock.now()));

function over(type: CountdownType | null): Pick<QueryOptions, 'where' | 'whereArgs'> {
  if (type === null) return { where: isOver, whereArgs: [today()] };
  return { where: `${isOver} AND countdown_type = ?`, whereArgs: [today(), type] };
}
