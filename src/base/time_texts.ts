import { clock, dayKey, localIso } from './clock';

/** "07" */
export const twoDigits = (value: number) => String(value).padStart(2, '0');

/** The time of day: "08:05". */
export const formatClock = (time: Date) => `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`;

/** What a timer shows: "115:07". Hours are minutes, too. */
export const formatTimeLeft = (seconds: number) => `${twoDigits(Math.trunc(seconds / 60))}:${twoDigits(seconds % 60)}`;

const isThisYear = (date: Date) => date.getFullYear() === clock.now().getFullYear();

/** "2027年3月7日" */
export const fullDate = (date: Date) => `${date.getFullYear()}年${date.getMonth() + 1}月${date.getDate()}日`;

/** "3月7日", or "2027年3月7日" in another year. */
export const nearDate = (date: Date) =>
  isThisYear(date) ? `${date.getMonth() + 1}月${date.getDate()}日` : fullDate(date);

/** "3/7" */
export const shortDay = (date: Date) => `${date.getMonth() + 1}/${date.getDate()}`;

/** "03/07" */
export const slashedDay = (date: Date) => `${twoDigits(date.getMonth() + 1)}/${twoDigits(date.getDate())}`;

/** "03/07", or "2027/03/07" in another year. */
export const nearSlashedDay = (date: Date) =>
  isThisYear(date) ? slashedDay(date) : `${date.getFullYear()}/${slashedDay(date)}`;

/** "03-07", or "2027-03-07" in another year. */
export const nearDashedDay = (date: Date) => (isThisYear(date) ? dayKey(date).slice(5) : dayKey(date));

/** "03月07日" */
export const monthAndDay = (date: Date) => `${twoDigits(date.getMonth() + 1)}月${twoDigits(date.getDate())}日`;

/** "2027年03月07日" */
export const yearMonthAndDay = (date: Date) => `${date.getFullYear()}年${monthAndDay(date)}`;

/** "2027年03月" */
export const yearAndMonth = (date: Date) => `${date.getFullYear()}年${twoDigits(date.getMonth() + 1)}月`;

/** "03月07日", or "2027年03月07日" in another year. */
export const nearMonthAndDay = (date: Date) => (isThisYear(date) ? monthAndDay(date) : yearMonthAndDay(date));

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
    return days < 365 ? `${Math.floor(days / 30)}个月前` : `${Math.floor(days / 365)}年前`;
  },
};

export const TimeUtils = {
  /** Local time, "2024-05-01 08:30". */
  formatDateTime(time: Date | null): string {
    return time ? localIso(time).slice(0, 16).replace('T', ' ') : '--';
  },
};
