import { clock, dayKey, daysBetween } from '@/base/clock';
import { registry } from '@/core/registry';
import { Preferences } from '@/platform/preferences';

const key = 'used_days';
/** So many are remembered. */
const mostDays = 60;

/** Nobody had this application earlier. */
const firstDay = '2026-01-01';

/**
 * Remembers on which days the application was used, as the phone's clock had it. So it can tell whether that clock was
 * ahead, or is behind now: a phone whose battery was empty starts in 1970, or on the day of its last update, until it
 * hears the time.
 */
export class UsedDays {
  static readonly lives = 'always';
  readonly #preferences = registry.find(Preferences);

  /** By such a clock nothing is corrected. */
  isClockBehind(): boolean {
    const today = dayKey(clock.now());
    const days = this.#read();
    if (today < firstDay || isAmong(today, days)) return true;
    const known = [...days.filter((day) => day < today), today].slice(-mostDays);
    if (known.join() !== days.join()) this.#preferences.setString(key, known.join());
    return false;
  }

  #read(): string[] {
    return this.#preferences.getString(key)?.split(',') ?? [];
  }
}

/** Whether later days follow as closely as all others do. A clock that was ahead has left a gap before its own. */
function isAmong(today: string, days: readonly string[]): boolean {
  const next = days.findIndex((day) => day > today);
  if (next < 0) return false;
  // Nobody leaves a clock wrong for so long from the first day on.
  if (next === 0) return days.length > 7;
  const gap = between(days[next - 1]!, days[next]!);
  const usual = (between(days[0]!, days.at(-1)!) - gap) / Math.max(1, days.length - 2);
  return gap <= 2 * Math.min(7, Math.max(1, usual));
}

const between = (first: string, last: string) => daysBetween(new Date(`${first}T00:00`), new Date(`${last}T00:00`));
