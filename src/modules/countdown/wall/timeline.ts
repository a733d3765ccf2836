import { dayKey } from '@/base/clock';
import type { CountdownModel } from '@/models/countdown_model';

export type TimelineRow =
  | { readonly key: string; readonly year: number }
  | { readonly key: string; readonly month: number; readonly count: number }
  /** The line of a year ends with its oldest entry. */
  | { readonly key: string; readonly countdown: CountdownModel; readonly isLast: boolean };

/** Where a countdown stands on the time wall. */
export const timeWallDate = ({ completedAt, targetDate }: CountdownModel) => completedAt ?? targetDate;

/** The entries, which come sorted, under their years and months. */
export function groupCountdownsByDate(countdowns: readonly CountdownModel[]): TimelineRow[] {
  const months = countdowns.map((countdown) => dayKey(timeWallDate(countdown)).slice(0, 7));
  const yearAt = (index: number) => months[index]?.slice(0, 4);
  return countdowns.flatMap((countdown, index) => {
    const month = months[index]!;
    const isNewMonth = month !== months[index - 1];
    const year = yearAt(index);
    return [
      ...(year === yearAt(index - 1) ? [] : [{ key: year!, year: Number(year) }]),
      ...(isNewMonth
        ? [{ key: month, month: Number(month.slice(5)), count: months.lastIndexOf(month) - index + 1 }]
        : []),
      { key: `#${countdown.id}`, countdown, isLast: year !== yearAt(index + 1) },
    ];
  });
}
