/*
 * Builds the lists of weeks and months that the pickers offer, counted back from the present, and
 * tells whether a date falls into one of them.
 */
import { clock, startOfDay } from '@/base/clock';
import { shortDay } from '@/base/time_texts';
import { mondayOf } from '../period';

/** Whole days, both included. */
export interface CalendarChoice {
  readonly first: Date;
  readonly last: Date;
  /** "12/26 ~ 1/1" or "2023/1" */
  readonly text: string;
}

/**
 * A Sunday, so the oldest week begins on 26 December 2022.
 */
const earliest = new Date(2023, 0, 1);

/** The weeks until now, the newest first. */
export function weeksUntilNow(): CalendarChoice[] {
  const weeks: CalendarChoice[] = [];
  for (let first = mondayOf(clock.now()); first >= mondayOf(earliest); first = startOfDay(first, -7)) {
    const last = startOfDay(first, 6);
    weeks.push({ first, last, text: `${shortDay(first)} ~ ${shortDay(last)}` });
  }
  return weeks;
}

/** The months until now, the newest first. */
export function monthsUntilNow(): CalendarChoice[] {
  const months: CalendarChoice[] = [];
  const now = clock.now();
  let first = new Date(now.getFullYear(), now.getMonth());
  while (first >= earliest) {
    const [year, month] = [first.getFullYear(), first.getMonth()];
    // Day 0 of the following month is the last day of this one: 29 for February 2024.
    months.push({ first, last: new Date(year, month + 1, 0), text: `${year}/${month + 1}` });
    first = new Date(year, month - 1);
  }
  return months;
}

/**
 * The last day is a midnight; comparing with the midnight after it keeps that day's afternoon
 * inside.
 */
export const holds = ({ first, last }: CalendarChoice, date: Date) => first <= date && date < startOfDay(last, 1);
