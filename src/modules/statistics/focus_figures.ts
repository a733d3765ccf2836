import { clock, dayKey, startOfDay } from '@/base/clock';
import { type FocusLogModel, FocusMode } from '@/models/focus_log_model';
import type { Period } from './period';

export interface DayMinutes {
  /** "03-07" */
  readonly date: string;
  /** Null for a day that is still to come. */
  readonly minutes: number | null;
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

/** What the sessions of a period add up to. */
export function focusFigures(logs: readonly FocusLogModel[], period: Period): FocusFigures {
  return {
    minutes: logs.reduce((sum, { focusedMinutes }) => sum + focusedMinutes, 0),
    count: logs.length,
    focusMode: countsOf(logs, FocusMode.focus),
    disturbMode: countsOf(logs, FocusMode.doNotDisturb),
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
  const now = clock.now();
  const days = new Map<string, number | null>();
  for (let day = start; day < end; day = startOfDay(day, 1)) days.set(dayKey(day), day > now ? null : 0);
  for (const log of logs) {
    const key = dayKey(log.startTime);
    days.set(key, (days.get(key) ?? 0) + log.focusedMinutes);
  }
  return Array.from(days, ([key, minutes]) => ({ date: key.slice(5), minutes }));
}
