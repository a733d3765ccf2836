import { clock, daysBetween } from '@/base/clock';
import type { MemoryHealth } from '@/models/memory_health';

/** How long ago, by the calendar, a note was reviewed the last time. */
export function getLastReviewTimeDescription(health: MemoryHealth | null): string {
  const last = health?.reviewHistory.at(-1);
  if (!last) return '首次复习';
  const days = daysBetween(last.reviewDate, clock.now());
  if (days <= 0) return '今天';
  if (days === 1) return '昨天';
  if (days < 7) return `${days}天前`;
  if (days < 30) return `${Math.trunc(days / 7)}周前`;
  if (days < 365) return `${Math.trunc(days / 30)}个月前`;
  return `${Math.trunc(days / 365)}年前`;
}
