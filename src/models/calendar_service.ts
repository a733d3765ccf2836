import { Lunar, LunarMonth, Solar } from 'lunar-typescript';
import { clock, daysBetween, startOfDay } from '@/base/clock';
import { CalendarType } from './countdown_type';
import type { ValueMap } from './map_values';

/** Where a yearly day falls in a year of its own calendar. */
type DayOfYear = (year: number) => Date;

/** What decides when a countdown comes round. */
interface YearlyRecord {
  readonly targetDate: Date;
  readonly isRecurring: boolean;
  readonly calendarType: CalendarType;
  readonly metadata: ValueMap | null;
  readonly updatedAt: Date;
}

export interface Holiday {
  readonly name: string;
  readonly emoji: string;
  readonly calendarType: CalendarType;
  readonly date: Date;
}

/** 29 February is 1 March in common years. */
const onDay =
  (month: number, day: number): DayOfYear =>
  (year) =>
    new Date(year, month - 1, day);

const onSunday =
  (month: number, place: number): DayOfYear =>
  (year) =>
    new Date(year, month - 1, place * 7 - ((new Date(year, month - 1, 1).getDay() + 6) % 7));

/** A day 30 that the month lacks is its last day. */
const onLunarDay =
  (month: number, day: number): DayOfYear =>
  (year) => {
    const lastDay = LunarMonth.fromYm(year, month)!.getDayCount();
    return dateOf(Lunar.fromYmd(year, month, Math.min(day, lastDay)).getSolar());
  };

const onQingming: DayOfYear = (year) => dateOf(Lunar.fromYmd(year, 1, 1).getJieQiTable().清明!);

const dateOf = (solar: Solar) => new Date(solar.getYear(), solar.getMonth() - 1, solar.getDay());

const lunarOf = (date: Date) => Solar.fromYmd(date.getFullYear(), date.getMonth() + 1, date.getDate()).getLunar();

const { gregorian, lunar } = CalendarType;

const holidays: readonly (readonly [name: string, emoji: string, CalendarType, DayOfYear])[] = [
  ['春节', '🧧', lunar, onLunarDay(1, 1)],
  ['元宵节', '🏮', lunar, onLunarDay(1, 15)],
  ['端午节', '🥟', lunar, onLunarDay(5, 5)],
  ['中秋节', '🥮', lunar, onLunarDay(8, 15)],
  ['重阳节', '🍂', lunar, onLunarDay(9, 9)],
  ['情人节', '💝', gregorian, onDay(2, 14)],
  ['妇女节', '👩', gregorian, onDay(3, 8)],
  ['清明节', '🌸', gregorian, onQingming],
  ['劳动节', '⚒️', gregorian, onDay(5, 1)],
  ['青年节', '🎓', gregorian, onDay(5, 4)],
  ['母亲节', '🌹', gregorian, onSunday(5, 2)],
  ['儿童节', '🎈', gregorian, onDay(6, 1)],
  ['父亲节', '👔', gregorian, onSunday(6, 3)],
  ['国庆节', '🇨🇳', gregorian, onDay(10, 1)],
  ['万圣节', '🎃', gregorian, onDay(10, 31)],
  ['圣诞节', '🎄', gregorian, onDay(12, 25)],
];

/**
 * Where the days of the year fall. A yearly countdown holds the date of one occurrence; its metadata say what the next
 * one goes by, since the date alone can't: 9 May may be a birthday or the second Sunday, 1 March may stand for the 29th.
 */
export class CalendarService {
  /** The date that the countdown counts to today: that day itself still counts. */
  static calculateTargetDate(countdown: YearlyRecord): Date {
    const { isRecurring, targetDate } = countdown;
    const today = startOfDay(clock.now());
    if (!isRecurring || (targetDate >= today && !isMovedByWrongClock(countdown))) return targetDate;
    return nextDate(dayOfYear(countdown), today);
  }

  /** Whether a yearly day falls on this one. */
  static fallsOn(countdown: YearlyRecord, day: Date): boolean {
    return countdown.isRecurring && daysBetween(nextDate(dayOfYear(countdown), day), day) === 0;
  }

  /** The metadata with what the repetition goes by. Whatever in them belongs to another date is dropped. */
  static updateYearlyMetadata(countdown: YearlyRecord): ValueMap | null {
    if (!countdown.isRecurring) return countdown.metadata;
    const date = countdown.targetDate;
    const kept = CalendarService.fallsOn(countdown, date) ? countdown.metadata : null;
    if (countdown.calendarType === gregorian) return { month: date.getMonth() + 1, day: date.getDate(), ...kept };
    const day = lunarOf(date);
    return { lunarMonth: ordinaryMonth(day), lunarDay: day.getDay(), ...kept, lunarYear: day.getYear() };
  }

  /** The coming holidays, each with its next date. Today's has been: it is offered for the next year. */
  static getHolidays(): Holiday[] {
    const tomorrow = startOfDay(clock.now(), 1);
    return holidays.map(([name, emoji, calendarType, day]) => ({
      name,
      emoji,
      calendarType,
      date: nextDate(day, tomorrow),
    }));
  }

  /** "农历正月初一" */
  static formatLunarDay(date: Date): string {
    const day = lunarOf(date);
    return `农历${day.getMonthInChinese()}月${day.getDayInChinese()}`;
  }
}

/** The date is the next one after a moment that is still to come. A later date than that is the student's wish. */
function isMovedByWrongClock(countdown: YearlyRecord): boolean {
  const { updatedAt, targetDate } = countdown;
  return updatedAt > clock.now() && daysBetween(nextDate(dayOfYear(countdown), updatedAt), targetDate) === 0;
}

function dayOfYear({ targetDate, calendarType, metadata }: YearlyRecord): DayOfYear {
  const holiday = holidays.find(([name]) => name === metadata?.holidayName);
  if (holiday) return holiday[3];
  if (calendarType === gregorian) {
    const [month, day] = [upTo(12, metadata?.month), upTo(31, metadata?.day)];
    return month && day ? onDay(month, day) : onDay(targetDate.getMonth() + 1, targetDate.getDate());
  }
  const [month, day] = [upTo(12, metadata?.lunarMonth), upTo(30, metadata?.lunarDay)];
  if (month && day) return onLunarDay(month, day);
  const stored = lunarOf(targetDate);
  return onLunarDay(ordinaryMonth(stored), stored.getDay());
}

const upTo = (last: number, value: unknown) =>
  typeof value === 'number' && Number.isInteger(value) && value >= 1 && value <= last ? value : null;

/** A leap month is numbered below zero. It is missing in most years, so the ordinary month of its name stands for it. */
const ordinaryMonth = (day: Lunar) => Math.abs(day.getMonth());

/** The first occurrence on the day of `from` or after it. The last months of a lunar year lie in the next solar one. */
function nextDate(day: DayOfYear, from: Date): Date {
  const firstDay = startOfDay(from);
  let year = from.getFullYear() - 1;
  let date = day(year);
  while (date < firstDay) date = day(++year);
  return date;
}
