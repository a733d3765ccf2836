import { clock, startOfDay } from '@/base/clock';

export enum TimeRange {
  day = 'day',
  week = 'week',
  month = 'month',
}

export enum DayOption {
  today = 'today',
  yesterday = 'yesterday',
  dayBeforeYesterday = 'dayBeforeYesterday',
}

export enum WeekOption {
  thisWeek = 'thisWeek',
  lastWeek = 'lastWeek',
}

export enum MonthOption {
  thisMonth = 'thisMonth',
  lastMonth = 'lastMonth',
}

export type PeriodOption = DayOption | WeekOption | MonthOption;

/** The first is chosen together with its range. */
export const periodOptions: Readonly<Record<TimeRange, readonly PeriodOption[]>> = {
  [TimeRange.day]: Object.values(DayOption),
  [TimeRange.week]: Object.values(WeekOption),
  [TimeRange.month]: Object.values(MonthOption),
};

export const optionNames: Readonly<Record<PeriodOption, string>> = {
  [DayOption.today]: '今天',
  [DayOption.yesterday]: '昨天',
  [DayOption.dayBeforeYesterday]: '前天',
  [WeekOption.thisWeek]: '本周',
  [WeekOption.lastWeek]: '上周',
  [MonthOption.thisMonth]: '本月',
  [MonthOption.lastMonth]: '上月',
};

/** From midnight to the last moment of the last day. */
export interface Period {
  readonly start: Date;
  readonly end: Date;
}

/** Whole days, the first and the last included. */
export function periodOf(first: Date, last: Date): Period {
  const end = startOfDay(last);
  end.setHours(23, 59, 59, 999);
  return { start: startOfDay(first), end };
}

/** Weeks begin on Monday. */
export const mondayOf = (date: Date) => startOfDay(date, -((date.getDay() + 6) % 7));

/** The days that an option means now: so many days, weeks or months ago. */
export function periodAgo(range: TimeRange, ago: number): Period {
  const now = clock.now();
  if (range === TimeRange.day) return periodOf(startOfDay(now, -ago), startOfDay(now, -ago));
  if (range === TimeRange.week) {
    const monday = startOfDay(mondayOf(now), -7 * ago);
    return periodOf(monday, startOfDay(monday, 6));
  }
  const [year, month] = [now.getFullYear(), now.getMonth() - ago];
  return periodOf(new Date(year, month, 1), new Date(year, month + 1, 0));
}
