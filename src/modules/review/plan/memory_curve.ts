import { type MasteryLevel, masteryRules } from '@/models/mastery';
import type { ReviewRecord } from '@/models/review_ladder';

/** One place of the chart. All places are equally far apart, whatever the time between them. */
export interface CurvePoint {
  readonly date: Date;
  /** What a review has shown or, after the last one, what will be left of it. From 0 to 100. */
  readonly health: number;
  /** What would be left without any review. */
  readonly theory: number;
  /** Of a review. */
  readonly level?: MasteryLevel;
}

const day = 86_400_000;
const predictedDays = 30;
const leastHealth = 20;

/** First the reviews, then the days after the last one; nothing without a review. */
export function memoryCurve(history: readonly ReviewRecord[]): CurvePoint[] {
  const reviews = history.toSorted((one, other) => one.reviewDate.getTime() - other.reviewDate.getTime());
  const [first, last] = [reviews[0], reviews.at(-1)];
  if (!first || !last) return [];
  const theoryAt = (date: Date) => forget(70, 5, Math.round((date.getTime() - first.reviewDate.getTime()) / day));
  const health = masteryRules[last.masteryLevel].scoreAfterReview;
  const lasting = health >= 80 ? 15 : health <= 40 ? 5 : 10;
  return [
    ...reviews.map(({ masteryLevel: level, reviewDate: date }) => ({
      date,
      health: masteryRules[level].scoreAfterReview,
      theory: theoryAt(date),
      level,
    })),
    ...Array.from({ length: predictedDays }, (_, index) => {
      const date = new Date(last.reviewDate.getTime() + (index + 1) * day);
      return { date, health: forget(health, lasting, index + 1), theory: theoryAt(date) };
    }),
  ];
}

/** Whether the date of this place is written below the chart. Few have the room. */
export function hasDate(index: number, { length }: readonly CurvePoint[]): boolean {
  const lastReview = length - predictedDays - 1;
  if (index === lastReview || index === length - 1) return true;
  // The first few reviews stand too close together for two dates.
  if (index === 0) return lastReview > 4;
  const interval = Math.ceil(length / 5);
  return index % interval === 0 && length - index > interval && Math.abs(index - lastReview) >= interval;
}

const forget = (health: number, lasting: number, days: number) =>
  Math.max(leastHealth, health * Math.exp(-days / lasting));
