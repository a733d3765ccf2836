/** So far may a phone's clock have been ahead without spoiling anything. */
export const harmlessLead = 6 * 3_600_000;

/** Years before anybody had this application. A phone whose battery was empty may begin earlier. */
export const firstDate = new Date(2020, 0);

/** Whether no right clock can have shown this between the first thing that was ever done and now. */
export const isImpossible = (date: Date, now: Date, first = firstDate): boolean =>
  date < first || date.getTime() - now.getTime() >= harmlessLead;

/**
 * The dates of what was done in this order, without the time by which a clock was wrong: the last of it was done now, or
 * when the next thing was. Null when all of them can be right.
 */
export function datesUntil(now: Date, dates: readonly Date[], first = firstDate): Date[] | null {
  if (!dates.some((date) => isImpossible(date, now, first))) return null;
  let next = now.getTime();
  let ahead = 0;
  let behind = 0;
  const corrected = dates.toReversed().map((date) => {
    const time = date.getTime();
    if (date < first) {
      // Each empty battery lets the clock begin anew.
      if (time + behind < first.getTime()) behind = next - time;
      next = Math.min(time + behind, next);
    } else if (isImpossible(date, now)) {
      ahead = Math.max(ahead, time - next);
      next = time - ahead;
    } else {
      next = Math.min(time, next);
    }
    return new Date(next);
  });
  return corrected.toReversed();
}
