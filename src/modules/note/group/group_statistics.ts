import { clock } from '@/base/clock';
import { masteryRules } from '@/models/mastery';
import { type MemoryHealth, ReviewStatus } from '@/models/memory_health';

/** How many of the notes are known how well, by the name of the level. */
export function getMasteryStatistics(records: readonly MemoryHealth[]): ReadonlyMap<string, number> {
  const counts = new Map<string, number>();
  for (const { masteryLevel } of records) {
    const { text } = masteryRules[masteryLevel];
    counts.set(text, (counts.get(text) ?? 0) + 1);
  }
  return counts;
}

export interface ReviewStatistics {
  /** All in the review plan, also those that no other figure counts. */
  readonly inReviewCount: number;
  readonly dueCount: number;
  /** Due within three days. */
  readonly upcomingCount: number;
  readonly completedCount: number;
  readonly postponedCount: number;
}

const threeDays = 3 * 86_400_000;

/** Each note counts once. */
export function getEnhancedReviewStatistics(records: readonly MemoryHealth[]): ReviewStatistics {
  const now = clock.now().getTime();
  const statistics = { dueCount: 0, upcomingCount: 0, completedCount: 0, postponedCount: 0 };
  for (const { isDue, isDone, reviewStatus, nextReviewTime } of records) {
    if (isDue) statistics.dueCount++;
    else if (isDone) statistics.completedCount++;
    else if (reviewStatus === ReviewStatus.postponed) statistics.postponedCount++;
    else if (nextReviewTime.getTime() - now < threeDays) statistics.upcomingCount++;
  }
  return { ...statistics, inReviewCount: records.length };
}

export function getReviewStatusMessage(statistics: ReviewStatistics): string {
  if (statistics.dueCount > 0) return '复习一下增强记忆，让知识更牢固！';
  if (statistics.postponedCount > 0) return '稍后找个合适时间，为知识充电吧！';
  if (statistics.upcomingCount > 0) return '提前复习，步步为赢！';
  if (statistics.completedCount > 0) return '今日复习已完成，知识在成长！';
  return '制定复习计划，记忆更持久！';
}
