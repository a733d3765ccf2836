import { clock, dayKey, daysBetween } from '@/base/clock';
import { registry } from '@/core/registry';
import { firstDate } from '@/models/future_dates';
import { Preferences } from '@/platform/preferences';

const key = 'used_days';
/** So many are remembered. */
const mostDays = 60;

/** Given by the build; see `scripts/build_day.mjs`. */
declare const BUILD_DAY: string | undefined;

/** No right clock shows an earlier one. */
export const firstDay = () => (typeof BUILD_DAY === 'string' ? BUILD_DAY : '2026-01-01');

/**
 * Remembers on which days the application was used, as the phone's clock had it. So it can tell whether that clock was
 * ahead, or is behind now: a phone whose battery was empty starts in 1970, or on the day of its last update, until it
 * hears the time.
 */
export class UsedDays {
  static readonly lives = 'always';
  readonly #preferences = registry.find(Preferences);
  /** Nobody remembered them before this run, though the application may have been used for long. */
  readonly #areNew = this.#preferences.getString(key) === null;
  readonly #asked = new Set<unknown>();

  /**
   * Asks each owner of dated records once whether it should add its days now, and correct nothing yet: the next one may
   * know better what time it is. It corrects when it opens again or when another day begins.
   */
  areWantedFrom(owner: unknown): boolean {
    if (!this.#areNew || this.#asked.has(owner)) return false;
    this.#asked.add(owner);
    return true;
  }

  /** Adds those on which something was done, and today. */
  add(dates: readonly Date[]): void {
    const days = dates.filter((date) => date >= firstDate).map(dayKey);
    const today = dayKey(clock.now());
    if (today >= firstDay()) days.push(today);
    this.#remember([...new Set([...this.#read(), ...days])].sort());
  }

  /** By such a clock nothing is corrected. */
  isClockBehind(): boolean {
    const today = dayKey(clock.now());
    const days = this.#read();
    if (today < firstDay() || isAmong(today, days)) return true;
    this.#remember([...days.filter((day) => day < today), today]);
    return false;
  }

  #read(): string[] {
    return this.#preferences.getString(key)?.split(',').filter(Boolean) ?? [];
  }

  #remember(days: readonly string[]): void {
    const text = days.slice(-mostDays).join();
    if (text !== this.#preferences.getString(key)) this.#preferences.setString(key, text);
  }
}

/** Whether later days follow as closely as all others do. A clock that was ahead has left a gap before its own. */
function isAmong(today: string, days: readonly string[]): boolean {
  const next = days.findIndex((day) => day > today);
  if (next < 0) return false;
  // One more day, tomorrow or the one after: some set the clock ahead for what a game gives each day.
  if (next === days.length - 1 && between(today, days[next]!) <= 2) return false;
  // Nobody leaves a clock wrong for so long from the first day on.
  if (next === 0) return days.length > 7;
  // A clock that was ahead has shown no more days than have passed since the last one before. Two can come from setting it
  // twice.
  const isStretch = days.length - next > 2;
  if (isStretch && between(days[next]!, days.at(-1)!) > between(days[next - 1]!, today)) return true;
  const gap = between(days[next - 1]!, days[next]!);
  const usual = (between(days[0]!, days.at(-1)!) - gap) / Math.max(1, days.length - 2);
  return gap <= 2 * Math.min(7, Math.max(1, usual));
}

const between = (first: string, last: string) => daysBetween(new Date(`${first}T00:00`), new Date(`${last}T00:00`));
