import { daysBetween } from '@/base/clock';
import { formatClock, nearSlashedDay } from '@/base/time_texts';

const minute = 60_000;

/** "1天3小时", "1小时30分钟" or "3小时": at most two units. */
export function formatSpan(milliseconds: number): string {
  const { days, hours, minutes } = unitsOf(milliseconds);
  if (days > 0) return `${days}天${hours > 0 ? `${hours}小时` : ''}`;
  if (hours > 0) return `${hours}小时${minutes > 0 ? `${minutes}分钟` : ''}`;
  return `${minutes}分钟`;
}

/** How far the next review has moved from the plan; null where ten minutes more or less don't matter. */
export function compareWithPlan(planned: Date, actual: Date): { isEarlier: boolean; text: string } | null {
  const difference = planned.getTime() - actual.getTime();
  if (Math.trunc(Math.abs(difference) / minute) <= 10) return null;
  const { days, hours, minutes } = unitsOf(Math.abs(difference));
  const span = days > 0 ? `${days}天` : hours > 0 ? `${hours}小时` : `${minutes}分钟`;
  const isEarlier = difference > 0;
  return { isEarlier, text: `较原计划${isEarlier ? '提前' : '延后'}${span}` };
}

/** Without the day where it is today. */
export const formatPlannedTime = (time: Date, now: Date) =>
  daysBetween(now, time) === 0 ? formatClock(time) : `${nearSlashedDay(time)} ${formatClock(time)}`;

function unitsOf(milliseconds: number) {
  const all = Math.trunc(milliseconds / minute);
  return { days: Math.trunc(all / 1440), hours: Math.trunc(all / 60) % 24, minutes: all % 60 };
}
