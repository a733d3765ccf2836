/*
 * Turns moments into short Chinese texts, either relative to the current clock or as local date
 * and time.
 */
import { clock, localIso } from '@/base/clock';

const minute = 60_000;
const hour = 60 * minute;
const day = 24 * hour;

export const TimeFormatter = {
  /** Counts days as spans of 24 hours. What lies ahead is "刚刚" too. */
  formatTimeAgo(moment: Date): string {
    const passed = clock.now().getTime() - moment.getTime();
    if (passed < minute) return '刚刚';
    if (passed < hour) return `${Math.floor(passed / minute)}分钟前`;
    if (passed < day) return `${Math.floor(passed / hour)}小时前`;
    const days = Math.floor(passed / day);
    if (days < 30) return `${days}天前`;
    // Months count as 30 days and years as 365, both rounded down: 59 days give "1个月前", 364 give
    // "12个月前" and 365 give "1年前".
    return days < 365 ? `${Math.floor(days / 30)}个月前` : `${Math.floor(days / 365)}年前`;
  },
};

export const TimeUtils = {
  /** Local time, "2024-05-01 08:30". */
  formatDateTime(time: Date | null): string {
    // The first 16 characters of the ISO form end with the minutes.
    return time ? localIso(time).slice(0, 16).replace('T', ' ') : '--';
  },
};
