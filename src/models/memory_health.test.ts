import { beforeEach, expect, test } from 'vitest';
import { testWorld } from '@/testing/test_world';
import { MasteryLevel, MemoryHealth, MemoryHealthTheme, ReviewRecord, ReviewStatus } from './memory_health';

const { poor, moderate, good, excellent } = MasteryLevel;
const now = new Date(2027, 2, 1, 12);
beforeEach(async () => {
  await testWorld({ now });
});

const minutesFromNow = (date: Date) => (date.getTime() - now.getTime()) / 60_000;
const daysAgo = (days: number) => new Date(now.getTime() - days * 86_400_000);

test.each([
  [1, poor, 15],
  [1, moderate, 21],
  [1, good, 30],
  [2, moderate, 8 * 60 + 24],
  [4, excellent, 3 * 1440],
  [10, excellent, 270 * 1440],
  [25, poor, 90 * 1440],
])('review number %i rated %s is due again after %i minutes', (count, level, minutes) => {
  const earlier = Array.from({ length: count - 1 }, () => new ReviewRecord(good, daysAgo(1), 0));
  const health = new MemoryHealth(1, { nextReviewTime: daysAgo(1), reviewHistory: earlier });
  health.completeReview(level, 40);
  expect(minutesFromNow(health.nextReviewTime)).toBe(minutes);
  expect(health).toMatchObject({ masteryLevel: level, reviewStatus: ReviewStatus.completed, reviewDuration: 40 });
});

test('a review before the due time moves on from the due time, unless the note was not known', () => {
  const due = (...levels: MasteryLevel[]) => {
    const health = new MemoryHealth(1);
    for (const level of levels) health.completeReview(level, 0);
    return minutesFromNow(health.nextReviewTime);
  };
  expect(due(good)).toBe(1440 + 30);
  expect(due(excellent, poor)).toBe(6 * 60);
  expect(due(excellent, moderate)).toBe(8 * 60 + 24);
});

test.each([
  [100, 5, 92],
  [100, 10, 86],
  [100, 22, 73],
  [80, 15, 53],
  [20, 400, 2],
  [120, 0, 100],
])('a score of %i reads, %i days later, %i', (initialScore, days, expected) => {
  const health = new MemoryHealth(1, { initialScore, firstLearnedAt: daysAgo(days) });
  expect(Math.round(health.score)).toBe(expected);
});

test('a note reviewed today counts as done, one reviewed yesterday does not', () => {
  const reviewed = (date: Date) => new MemoryHealth(1, { reviewHistory: [new ReviewRecord(good, date, 0)] });
  const today = reviewed(new Date(2027, 2, 1, 0, 5));
  expect(today.isCompletedToday()).toBe(true);
  expect(reviewed(new Date(2027, 1, 28, 23, 55)).isCompletedToday()).toBe(false);
});

test('improvement is measured against the score before the first review', () => {
  const health = new MemoryHealth(1, { initialScore: 40 });
  expect(health.getHealthImprovementPercent()).toBe(0);
  health.completeReview(moderate, 0);
  expect(health.getHealthImprovementPercent()).toBe(25);
  health.completeReview(excellent, 0);
  expect(health.getHealthImprovementPercent()).toBe(100);
});

test('theme colours blend only with those of another such theme', () => {
  const { light, dark } = MemoryHealthTheme;
  expect(light.lerp('other', 0.5)).toBe(light);
  expect(light.lerp(dark, 0.25).background).toBe('color-mix(in srgb, #EEEEEE, #424242 25%)');
});
