/*
 * These tests check how a day's reviewed notes are summed up into counts, means, durations and a
 * spread over the mastery levels. Each test builds notes with chosen scores and hands them to
 * `fromHealthData`, together with the number of notes in the day's total.
 */
import { expect, test } from 'vitest';
import { DailyReviewSummary } from './daily_review_summary';
import { MasteryLevel } from './mastery';
import { MemoryHealth } from './memory_health';
import { ReviewRecord } from './review_ladder';

test('the means count every note, also one without an earlier score', () => {
  // The extra half day keeps whole days whole: the summary cuts fractions off, so 10.5 days less a
  // few milliseconds still count as 10.
  const inDays = (days: number) => new Date(Date.now() + (days + 0.5) * 86_400_000);
  const good = new MemoryHealth(1, { initialScore: 80, nextReviewTime: inDays(10) });
  const reviewHistory = [0, 0].map((day) => new ReviewRecord(MasteryLevel.poor, inDays(day - 0.5), 60));
  const risen = new MemoryHealth(2, { initialScore: 24, nextReviewTime: inDays(0), reviewHistory });
  risen.preReviewScore = 20;
  const summary = DailyReviewSummary.fromHealthData([good, risen], 8);
  expect(summary).toMatchObject({
    averageHealth: 52,
    totalDuration: 120,
    completionRate: 0.25,
    averageHealthBefore: 50,
  });
  // The scores are 80 and 24, mean 52. Before, they were 80, for want of an earlier score, and 20,
  // mean 50, so the rise is 2 of 50, or 4 per cent.
  expect(summary.averageHealthChange).toBeCloseTo(4);
  expect(summary.averagePredictedHealth).toBeCloseTo((80 * 0.75 + 24) / 2);
  expect(Object.fromEntries(summary.masteryDistribution)).toEqual({ poor: 1, moderate: 0, good: 1, excellent: 0 });
  expect(DailyReviewSummary.fromHealthData([], 0)).toMatchObject({ averageHealth: 0, completionRate: 0 });
});

test('the change agrees with the scores before and after', () => {
  const reviewed = (before: number, level: MasteryLevel) => {
    const health = new MemoryHealth(1, { initialScore: before });
    health.completeReview(level, 60);
    return health;
  };
  const summary = DailyReviewSummary.fromHealthData(
    [reviewed(20, MasteryLevel.moderate), reviewed(100, MasteryLevel.poor)],
    2,
  );
  expect(summary.averageHealth).toBeLessThan(summary.averageHealthBefore);
  expect(summary.averageHealthChange).toBeLessThan(0);
});
