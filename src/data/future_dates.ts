import { reaction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock, localIso } from '@/base/clock';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { observeMinutes, today } from '@/core/today';
import { datesUntil, firstDate, isImpossible } from '@/models/future_dates';
import type { Database, SqlValue } from '@/platform/database/database';
import { Preferences } from '@/platform/preferences';
import { firstDay } from './used_days';

/** A table whose rows say when something was done. */
export interface DatedTable {
  readonly name: string;
  /** The time by which they are listed, as local text unless told otherwise. */
  readonly time: string;
  readonly isInMilliseconds?: boolean;
  /** What was dated by the same clock, as local text. */
  readonly others?: readonly string[];
}

interface DatedStore {
  correctDates(): Promise<void>;
  triggerUpdate(): void;
}

/** The open stores that have such tables. Each corrects them when it opens. */
export const datedStores = new Set<DatedStore>();

/** Keeps what the open stores have dated right, whatever becomes of the clock. */
export class StoredDates {
  static readonly lives = 'always';
  readonly #cleanups = new Cleanups();

  onInit(): void {
    // With the day the clock may have been set right.
    this.#cleanups.add(
      reaction(
        () => today.key,
        () => datedStores.forEach((store) => void store.correctDates()),
      ),
    );
    // Stored texts mean the same hour everywhere, and dates that were read before the journey don't.
    const readAgain = () => {
      for (const store of datedStores) store.triggerUpdate();
    };
    this.#cleanups.add(reaction(timeZone, readAgain));
  }

  onClose(): void {
    this.#cleanups.run();
  }
}

function timeZone(): string {
  observeMinutes();
  return new Intl.DateTimeFormat().resolvedOptions().timeZone;
}

/** A moment of each day on which something was done that the tables tell of. */
export async function daysOf(database: Database, tables: readonly DatedTable[]): Promise<Date[]> {
  const days = tables.map(async ({ name, time, isInMilliseconds }) => {
    const hour = isInMilliseconds ? `${time} / 3600000 * 3600000` : `substr(${time}, 1, 10) || 'T00:00'`;
    const rows = await database.rawQuery(`SELECT DISTINCT ${hour} AS hour FROM ${name}`);
    return rows.map((row) => dateOf(row.hour!));
  });
  return (await Promise.all(days)).flat();
}

/** Under it lies a date as its table holds it: a local text means another moment in another time zone. */
const firstKey = ({ name, time }: DatedTable) => `first_date/${name}/${time}`;
const asStored = (date: Date, { isInMilliseconds }: DatedTable) => (isInMilliseconds ? date.getTime() : localIso(date));

/**
 * For a clock that may be behind: remembers when the first thing in each table was done. What is added now and dated before
 * that can be told by it once the clock is right.
 */
export async function rememberFirstDates(database: Database, tables: readonly DatedTable[]): Promise<void> {
  const preferences = registry.find(Preferences);
  const remember = async (table: DatedTable) => {
    const { name, time, others = [] } = table;
    if (preferences.getString(firstKey(table)) !== null) return;
    const firsts = [time, ...others].map((column) => `SELECT MIN(${column}) FROM ${name} WHERE ${column} >= ?`);
    // All that is there may have been dated by a clock that was ahead.
    const sql = `SELECT MIN(first) AS first FROM (SELECT ? AS first UNION ALL ${firsts.join(' UNION ALL ')})`;
    const dates = [new Date(`${firstDay()}T00:00`), ...firsts.map(() => firstDate)];
    const [row] = await database.rawQuery(
      sql,
      dates.map((date) => asStored(date, table)),
    );
    preferences.setString(firstKey(table), String(row!.first));
  };
  // All at once: whatever is written next comes after them.
  await Promise.all(tables.map(remember));
}

/**
 * What a wrong clock has dated into the future, or before everything else, counts as done now. It would else stand above
 * everything newer until that date or below everything for good, and be missing in the figures of its day. Answers whether
 * there was any of it.
 */
export async function correctTable(database: Database, table: DatedTable): Promise<boolean> {
  const { name, time, others = [] } = table;
  const known = registry.find(Preferences).getString(firstKey(table));
  const first = known === null ? firstDate : dateOf(Number(known) || known);
  // Mostly there is nothing to do. Each end has a query of its own, since only then the index alone knows it.
  const ends = ['MIN', 'MAX'].map((end) => `(SELECT ${end}(${time}) FROM ${name}) AS ${end}`);
  const [times] = await database.rawQuery(`SELECT ${ends.join(', ')}`);
  const isWrong = (value: SqlValue) => value !== null && isImpossible(dateOf(value), clock.now(), first);
  if (!Object.values(times!).some(isWrong)) return false;
  const count = await database.transaction(async (transaction) => {
    const now = clock.now();
    const found = await transaction.query(name, {
      columns: ['rowid AS place', time, ...others],
      where: `${time} > ? OR ${time} < ?`,
      whereArgs: [asStored(now, table), asStored(first, table)],
      orderBy: `${time}, rowid`,
    });
    const rows = found.filter((row) => !Number.isNaN(dateOf(row[time]!).getTime()));
    const dates = rows.map((row) => dateOf(row[time]!));
    const corrected = datesUntil(now, dates, first) ?? [];
    for (const [index, date] of corrected.entries()) {
      const { place, ...row } = rows[index]!;
      const change = date.getTime() - dates[index]!.getTime();
      const values = Object.entries(row).flatMap(([column, value]) => {
        const known = dateOf(value);
        const isOfSameClock = change < 0 ? known > now : known < first;
        if (value === null || !isOfSameClock) return [];
        return [[column, asStored(new Date(known.getTime() + change), table)]];
      });
      await transaction.update(name, Object.fromEntries(values), { where: 'rowid = ?', whereArgs: [place!] });
    }
    return corrected.length;
  });
  if (count > 0) log(`⏰ ${name}: ${count} 条记录的日期曾被错误的时钟记错，现已更正`);
  return count > 0;
}

const dateOf = (value: SqlValue) => new Date(value as string | number);
