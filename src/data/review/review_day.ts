import { runInAction } from 'mobx';
import { clock, dayKey } from '@/base/clock';
import { type MemoryHealth, ReviewStatus } from '@/models/memory_health';

/** What was completed on an earlier day is open again. Gives the records that changed. */
export function reopenEarlierReviews(records: Iterable<MemoryHealth>): MemoryHealth[] {
  const today = dayKey(clock.now());
  return change(records, (health) => {
    const last = health.reviewHistory.at(-1);
    if (health.reviewStatus !== ReviewStatus.completed || (last && dayKey(last.reviewDate) === today)) return;
    health.reviewStatus = ReviewStatus.pending;
  });
}

/** A day's forgetting. Gives the records that changed. */
export function forgetForOneDay(records: Iterable<MemoryHealth>): MemoryHealth[] {
  return change(records, (health) => health.decayHealthScore());
}

export function reopenAllReviews(records: Iterable<MemoryHealth>): MemoryHealth[] {
  return change(records, (health) => {
    health.reviewStatus = ReviewStatus.pending;
  });
}

/** Whether so much of the day's review is done that its summary is worth a look. */
export function isDayNearlyDone(completed: number, due: number): boolean {
  if (completed === 0) return false;
  return due === 0 || completed >= 10 || (completed >= 3 && completed / (completed + due) >= 0.8);
}

function change(records: Iterable<MemoryHealth>, apply: (health: MemoryHealth) => void): MemoryHealth[] {
  return runInAction(() =>
    [...records].filter((health) => {
      const { score, reviewStatus } = health;
      apply(health);
      return health.score !== score || health.reviewStatus !== reviewStatus;
    }),
  );
}
