import { daysBetween, startOfDay } from '@/base/clock';
import type { MemoryHealth, ReviewInterval } from '@/models/memory_health';
import { formatSpan } from './review_times';

/** One planned review of a note. */
export interface TimelinePoint {
  readonly index: number;
  readonly time: Date;
  readonly title: string;
  readonly interval: string;
  readonly isShortTerm: boolean;
  readonly state: 'done' | 'overdue' | 'upcoming';
  readonly reviewedAt?: Date;
  /** How much earlier or later it was done. */
  readonly deviation?: string;
  /** How long until it is due, on the last day before. */
  readonly remaining?: string;
}

export interface TimelineSection {
  readonly title: string;
  readonly points: readonly TimelinePoint[];
}

const minute = 60_000;
const day = 86_400_000;
const shortTermSteps = 3;
const titles = ['首次复习', '第二次复习', '第三次复习'];

/** Each review stands at its own distance from the day on which the note was first learned. */
export function reviewTimeline(health: MemoryHealth, now: Date): TimelineSection[] {
  const points = health.reviewIntervals.map((_, index) => pointAt(health, index, now));
  // The week ends with Saturday.
  const weekEnd = startOfDay(now, 7 - (now.getDay() || 7));
  const sectionOf = ({ time }: TimelinePoint) =>
    daysBetween(now, time) === 0 ? '今日' : time < weekEnd ? '本周' : '未来';
  return ['今日', '本周', '未来']
    .map((title) => ({ title, points: points.filter((point) => sectionOf(point) === title) }))
    .filter((section) => section.points.length > 0);
}

function pointAt(health: MemoryHealth, index: number, now: Date): TimelinePoint {
  const interval = health.reviewIntervals[index]!;
  const time = new Date(health.firstLearnedAt.getTime() + interval.toDuration() * 1000);
  const reviewedAt = health.reviewHistory[index]?.reviewDate;
  const ahead = time.getTime() - now.getTime();
  const state = reviewedAt ? 'done' : ahead < 0 ? 'overdue' : 'upcoming';
  return {
    index,
    time,
    title: titles[index] ?? `第${index + 1}次复习`,
    interval: formatInterval(interval),
    isShortTerm: index < shortTermSteps,
    state,
    reviewedAt,
    deviation: reviewedAt && deviationOf(reviewedAt.getTime() - time.getTime()),
    remaining: state === 'upcoming' && ahead < day ? `还有${formatSpan(ahead)}` : undefined,
  };
}

function deviationOf(delay: number): string | undefined {
  if (Math.trunc(Math.abs(delay) / minute) <= 5) return undefined;
  return `${delay < 0 ? '提前' : '延迟'}${formatSpan(Math.abs(delay))}`;
}

function formatInterval({ days, hours, minutes }: ReviewInterval): string {
  if (days > 0) return `${days}天后`;
  return hours > 0 ? `${hours}小时后` : `${minutes}分钟后`;
}
