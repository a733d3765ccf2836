import type { MemoryHealth } from '@/models/memory_health';

/** When the reviews of the plan would fall if each followed the one before it by its own interval. */
export function plannedReviewTimes({ firstLearnedAt, reviewIntervals }: MemoryHealth): Date[] {
  let time = firstLearnedAt.getTime();
  return reviewIntervals.map((interval) => {
    time += interval.toDuration() * 1000;
    return new Date(time);
  });
}
