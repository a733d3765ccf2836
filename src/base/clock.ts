/** The one source of the present moment. Tests replace it; everything else reads it. */
export interface Clock {
  now(): Date;
  /**
   * Milliseconds since some moment, whatever the clock is set to meanwhile; they may stand still while the phone sleeps.
   * A clock without it is never set.
   */
  uptime?(): number;
}

const systemClock: Clock = { now: () => new Date(), uptime: () => performance.now() };
let current = systemClock;

/** How long something lasts is measured by `SteadyClock`. */
export const clock: Required<Clock> = {
  now: () => current.now(),
  uptime: () => current.uptime?.() ?? current.now().getTime(),
};

/** Puts another clock in place until the returned function is called. */
export function replaceClock(replacement: Clock): () => void {
  const previous = current;
  current = replacement;
  return () => {
    current = previous;
  };
}

const pad = (value: number, length = 2) => String(value).padStart(length, '0');

/** Local time without a zone, as every stored text time is written: "2027-01-01T08:05:09.120". */
export function localIso(date: Date): string {
  return `${dayKey(date)}T${pad(date.getHours())}:${pad(date.getMinutes())}:${pad(date.getSeconds())}.${pad(date.getMilliseconds(), 3)}`;
}

/** The local calendar day: "2027-01-01". */
export function dayKey(date: Date): string {
  return `${pad(date.getFullYear(), 4)}-${pad(date.getMonth() + 1)}-${pad(date.getDate())}`;
}

/** Midnight that begins the local day, `days` calendar days away. Days of 23 and 25 hours are days too. */
export function startOfDay(date: Date, days = 0): Date {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + days);
}

/** By the calendar: yesterday evening is one day before this morning. */
export function daysBetween(from: Date, to: Date): number {
  return Math.round((startOfDay(to).getTime() - startOfDay(from).getTime()) / 86_400_000);
}
