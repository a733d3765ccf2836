import { dayKey, daysBetween } from '@/base/clock';
import { today } from '@/core/today';

const nearDays = ['今天', '昨天', '前天'];

/** Midnight that began today. Observable, and so are the names below. */
export const thisDay = () => new Date(`${today.key}T00:00`);

export const nearDayName = (day: Date): string | undefined => nearDays[daysBetween(day, thisDay())];

/** "昨天" or "3月5日". */
export const dayName = (day: Date): string => nearDayName(day) ?? `${day.getMonth() + 1}月${day.getDate()}日`;

interface Days {
  firstDay: Date | null;
  lastDay: Date | null;
}

/** "昨天", or "昨天 至 今天" where the last day is another one; empty for the whole history. */
export function daysText({ firstDay, lastDay }: Days): string {
  if (!firstDay) return '';
  const names = [firstDay, lastDay ?? firstDay].map(dayName);
  return [...new Set(names)].join(' 至 ');
}

/** "2027-01-01 - 2027-01-05". */
export const daysInFigures = ({ firstDay, lastDay }: Days): string =>
  [firstDay, lastDay].flatMap((day) => (day ? dayKey(day) : [])).join(' - ');
