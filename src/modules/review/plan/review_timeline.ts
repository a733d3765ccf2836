import { clock, daysBetween, startOfDay } from '@/base/clock';
import type { MemoryHealth } from '@/models/memory_health';
import { type ReviewInterval, stepAt } from '@/models/review_ladder';
import { mondayOf } from '@/modules/statistics/period';
import { formatSpan } from './review_times';

export type PointState = 'done' | 'overdue' | 'upcoming';

/** One review of a note's plan. */
export interface TimelinePoint {
  readonly index: number;
  readonly time: Date;
  readonly title: string;
  readonly interval: string;
  readonly isShortTerm: boolean;
  readonly state: PointState;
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
const titles = ['首次复习', '第二次复习', '第三次复习'];

/**
 * The steps that the note has climbed, then its next review, which is the only one that can be due, and then those that
 * will follow if each comes at its own distance from the one before.
 */
export function reviewTimeline(health: MemoryHealth): TimelineSection[] {
  const now = clock.now();
  const points = [...donePoints(health), ...comingPoints(health, now)];
  const monday = mondayOf(now);
  const sectionOf = ({ time, state }: TimelinePoint) => {
    // What is due is to be done today, whenever its day was.
    if (state === 'overdue' || daysBetween(now, time) === 0) return '今日';
    if (time < monday) return '更早';
    return time < startOfDay(monday, 7) ? '本周' : '未来';
  };
  return ['今日', '本周', '未来', '更早']
    .map((title) => ({ title, points: points.filter((point) => sectionOf(point) === title).sort(dueFirst) }))
    .filter((section) => section.points.length > 0);
}

const dueFirst = (a: TimelinePoint, b: TimelinePoint) => Number(b.state === 'overdue') - Number(a.state === 'overdue');

function donePoints({ progress, reviewIntervals, firstLearnedAt }: MemoryHealth): TimelinePoint[] {
  return progress.steps.map(({ review, due }, index) => {
    const time = due ?? after(firstLearnedAt, reviewIntervals[0]!);
    const { reviewDate } = review;
    const deviation = deviationOf(reviewDate.getTime() - time.getTime());
    return { ...describeStep(reviewIntervals, index), time, state: 'done', reviewedAt: reviewDate, deviation };
  });
}

function comingPoints({ progress, reviewIntervals, nextReviewTime, isDue }: MemoryHealth, now: Date): TimelinePoint[] {
  const next = progress.steps.length;
  const points: TimelinePoint[] = [];
  let time = nextReviewTime;
  for (let index = next; index === next || index < reviewIntervals.length; index++) {
    if (index > next) time = after(time < now ? now : time, reviewIntervals[index]!);
    const ahead = time.getTime() - now.getTime();
    const state = isDue && index === next ? 'overdue' : 'upcoming';
    const remaining = state === 'upcoming' && ahead < day ? `还有${formatSpan(ahead)}` : undefined;
    points.push({ ...describeStep(reviewIntervals, index), time, state, remaining });
  }
  return points;
}

function describeStep(ladder: readonly ReviewInterval[], index: number) {
  const interval = stepAt(ladder, index);
  return {
    index,
    title: titles[index] ?? `第${index + 1}次复习`,
    interval: formatInterval(interval),
    isShortTerm: interval.days === 0,
  };
}

const after = (time: Date, interval: ReviewInterval) => new Date(time.getTime() + interval.toDuration() * 1000);

function deviationOf(delay: number): string | undefined {
  if (Math.trunc(Math.abs(delay) / minute) <= 5) return undefined;
  return `${delay < 0 ? '提前' : '延迟'}${formatSpan(Math.abs(delay))}`;
}

function formatInterval({ days, hours, minutes }: ReviewInterval): string {
  if (days > 0) return `${days}天后`;
  return hours > 0 ? `${hours}小时后` : `${minutes}分钟后`;
}
