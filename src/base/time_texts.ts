import { clock } from './clock';

/** "07" */
export const twoDigits = (value: number) => String(value).padStart(2, '0');

/** The time of day: "08:05". */
export const formatClock = (time: Date) => `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`;

/** What a timer shows: "115:07". Hours are minutes, too. */
export const formatTimeLeft = (seconds: number) => `${twoDigits(Math.trunc(seconds / 60))}:${twoDigits(seconds % 60)}`;

/** "2027年3月7日" */
export const fullDate = (date: Date) => `${date.getFullYear()}年${date.getMonth() + 1}月${date.getDate()}日`;

/** "3月7日", or "2027年3月7日" in another year. */
export const nearDate = (date: Date) =>
  date.getFullYear() === clock.now().getFullYear() ? `${date.getMonth() + 1}月${date.getDate()}日` : fullDate(date);

/** "03/07" */
export const slashedDay = (date: Date) => `${twoDigits(date.getMonth() + 1)}/${twoDigits(date.getDate())}`;

/** "03月07日" */
export const monthAndDay = (date: Date) => `${twoDigits(date.getMonth() + 1)}月${twoDigits(date.getDate())}日`;

/** "2027年03月07日" */
export const yearMonthAndDay = (date: Date) => `${date.getFullYear()}年${monthAndDay(date)}`;

/** "2027年03月" */
export const yearAndMonth = (date: Date) => `${date.getFullYear()}年${twoDigits(date.getMonth() + 1)}月`;
