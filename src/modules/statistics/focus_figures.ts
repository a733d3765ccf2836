import { dayKey, startOfDay } from '@/base/clock';
import { type FocusLogModel, FocusMode } from '@/models/focus_log_model';
import type { Period } from './period';

export interface DayMinutes {
  /** "03-07" */
  readonly date: string;
  readonly minutes: number;
}

/** The sessions of one mode. One that still runs is neither completed nor canceled. */
export interface ModeCounts {
  readonly count: number;
  readonly completed: number;
  readonly canceled: number;
}

export interface FocusFigures {
  readonly minutes: number;
  readonly count: number;
  readonly focusMode: ModeCounts;
  readonly disturbMode: ModeCounts;
  /** Each day of the period has its place. */
  readonly trend: readonly DayMinutes[];
}

/** What the sessions of a period add up to. One from its very first instant counts by number and in the trend only. */
export function focusFigures(logs: readonly FocusLogModel[], period: Period): FocusFigures {
  const within = logs.filter(({ startTime }) => startTime > period.start && startTime < period.end);
  return {
    minutes: within.reduce((sum, { focusedMinutes }) => sum + focusedMinutes, 0),
    count: logs.length,
    focusMode: countsOf(within, FocusMode.focus),
    disturbMode: countsOf(within, FocusMode.doNotDisturb),
    trend: trendOf(logs, period),
  };
}

function countsOf(logs: readonly FocusLogModel[], wanted: FocusMode): ModeCounts {
  const sessions = logs.filter(({ mode }) => mode === wanted);
  return {
    count: sessions.length,
    completed: sessions.filter(({ isCompleted }) => isCompleted).length,
    canceled: sessions.filter(({ isCompleted, isCanceled }) => !isCompleted && isCanceled).length,
  };
}

function trendOf(logs: readonly FocusLogModel[], { start, end }: Period): DayMinutes[] {
  const days = new Map<string, number>();
  for (let day = start; day < end; day = startOfDay(day, 1)) days.set(dayKey(day), 0);
  for (const log of logs) {
    const key = dayKey(log.startTime);
    days.set(key, (days.get(key) ?? 0) + log.focusedMinutes);
  }
  return Array.from(days, ([key, minutes]) => ({ date: key.slice(5), minutes }));
}
