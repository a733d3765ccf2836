import { runInAction } from 'mobx';
import { registry } from '@/core/registry';
import { type MemoryHealth, ReviewStatus } from '@/models/memory_health';
import { UsedDays } from '../used_days';

/** Gives the records of which a clock that was ahead had dated something into the future. */
export function correctReviewDates(given: Iterable<MemoryHealth>): MemoryHealth[] {
  const records = [...given];
  const usedDays = registry.find(UsedDays);
  if (usedDays.areWantedFrom('reviews')) {
    usedDays.add(records.map(({ firstLearnedAt }) => firstLearnedAt));
    return [];
  }
  if (usedDays.isClockBehind()) return [];
  return runInAction(() => records.filter((health) => health.correctFutureDates()));
}

/** What was completed on an earlier day is open again. Gives the records that changed. */
export function reopenEarlierReviews(records: Iterable<MemoryHealth>): MemoryHealth[] {
  const finished = [...records].filter(
    (health) => health.reviewStatus === ReviewStatus.completed && !health.isCompletedToday(),
  );
  runInAction(() => {
    for (const health of finished) health.reviewStatus = ReviewStatus.pending;
  });
  return finished;
}

/** Whether so many of the day's notes are reviewed that the summary is worth a look. */
export function isDayNearlyDone(reviewed: number, total: number): boolean {
  if (reviewed === 0) return false;
  return reviewed >= total || reviewed >= 10 || (reviewed >= 3 && reviewed / total >= 0.8);
}
