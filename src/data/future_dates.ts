import { reaction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock, localIso } from '@/base/clock';
import { log } from '@/base/log';
import { observeMinutes, today } from '@/core/today';
import { datesUntil, harmlessLead } from '@/models/future_dates';
import type { Database, SqlValue } from '@/platform/database/database';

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

/**
 * What a clock that was ahead has dated into the future counts as done now. It would else stand above everything newer
 * until that date, and be missing in the figures of its day. Answers whether there was any of it.
 */
export async function correctFutureDates(database: Database, table: DatedTable): Promise<boolean> {
  const { name, time, isInMilliseconds = false, others = [] } = table;
  // The index alone knows it, and mostly there is nothing to do.
  const [latest] = await database.rawQuery(`SELECT MAX(${time}) AS time FROM ${name}`);
  if (dateOf(latest!.time!).getTime() - clock.now().getTime() < harmlessLead) return false;
  const count = await database.transaction(async (transaction) => {
    const now = clock.now();
    const later = await transaction.query(name, {
      columns: ['rowid AS place', time, ...others],
      where: `${time} > ?`,
      whereArgs: [isInMilliseconds ? now.getTime() : localIso(now)],
      orderBy: `${time}, rowid`,
    });
    const rows = later.filter((row) => !Number.isNaN(dateOf(row[time]!).getTime()));
    const dates = rows.map((row) => dateOf(row[time]!));
    const corrected = datesUntil(now, dates) ?? [];
    for (const [index, date] of corrected.entries()) {
      const { place, ...row } = rows[index]!;
      const ahead = dates[index]!.getTime() - date.getTime();
      const values = Object.entries(row).flatMap(([column, value]) => {
        const known = dateOf(value);
        if (!(known > now)) return [];
        const moved = new Date(known.getTime() - ahead);
        return [[column, isInMilliseconds ? moved.getTime() : localIso(moved)]];
      });
      await transaction.update(name, Object.fromEntries(values), { where: 'rowid = ?', whereArgs: [place!] });
    }
    return corrected.length;
  });
  if (count > 0) log(`⏰ ${name}: ${count} 条记录曾被错误的时钟记到将来，现已更正`);
  return count > 0;
}

const dateOf = (value: SqlValue) => new Date(value as string | number);
