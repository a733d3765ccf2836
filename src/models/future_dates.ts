/** So far may a phone's clock have been ahead without spoiling anything. */
export const harmlessLead = 6 * 3_600_000;

/**
 * The dates of what was done in this order, without the time by which a clock was ahead: the last of it was done now, or
 * when the next thing was. Null when no date lies in the future.
 */
export function datesUntil(now: Date, dates: readonly Date[]): Date[] | null {
  const isAhead = (date: Date) => date.getTime() - now.getTime() >= harmlessLead;
  if (!dates.some(isAhead)) return null;
  let next = now.getTime();
  let ahead = 0;
  const corrected = dates.toReversed().map((date) => {
    const time = date.getTime();
    if (isAhead(date)) ahead = Math.max(ahead, time - next);
    next = isAhead(date) ? time - ahead : Math.min(time, next);
    return new Date(next);
  });
  return corrected.toReversed();
}
