import { runInAction } from 'mobx';
import { type MemoryHealth, ReviewStatus } from '@/models/memory_health';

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
