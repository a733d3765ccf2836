import { expect, test } from 'vitest';
import { MasteryLevel, MemoryHealth, ReviewRecord } from '@/models/memory_health';
import { hasDate, memoryCurve } from './memory_curve';
import { reviewTimeline } from './review_timeline';
import { compareWithPlan } from './review_times';

/** A Monday. */
const learned = new Date(2027, 2, 1, 9);
const after = (minutes: number) => new Date(learned.getTime() + minutes * 60_000);
const reviewedAfter = (...minutes: number[]) =>
  minutes.map((time) => new ReviewRecord(MasteryLevel.good, after(time), 0));

test('the timeline sorts the planned reviews by day and says how each one stands', () => {
  // Three minutes late, two hours early, and the others not yet.
  const reviewHistory = reviewedAfter(8, 30, 600);
  const texts = (health: MemoryHealth, now: Date) =>
    reviewTimeline(health, now).map(({ title, points }) => [
      title,
      points.map(({ interval, state, deviation, remaining }) =>
        [interval, state, deviation, remaining].filter(Boolean).join(' '),
      ),
    ]);
  expect(texts(new MemoryHealth(1, { firstLearnedAt: learned }), after(60))).toEqual([
    ['今日', ['5分钟后 overdue', '30分钟后 overdue', '12小时后 upcoming 还有11小时']],
    ['本周', ['1天后 upcoming 还有23小时', '2天后 upcoming', '4天后 upcoming']],
    ['未来', ['7天后 upcoming', '15天后 upcoming', '30天后 upcoming', '90天后 upcoming', '180天后 upcoming']],
  ]);
  const [today] = texts(new MemoryHealth(1, { firstLearnedAt: learned, reviewHistory }), after(660));
  expect(today).toEqual(['今日', ['5分钟后 done', '30分钟后 done', '12小时后 done 提前2小时']]);
});

test.each([
  [10, undefined],
  [11, '较原计划延后11分钟'],
  [-90, '较原计划提前1小时'],
  [3 * 1440 + 60, '较原计划延后3天'],
])('a review %i minutes after its planned time: %s', (minutes, text) => {
  expect(compareWithPlan(learned, after(minutes))?.text).toBe(text);
});

test('the curve runs through the reviews in their order and then falls', () => {
  const points = memoryCurve([
    new ReviewRecord(MasteryLevel.excellent, after(2 * 1440), 0),
    new ReviewRecord(MasteryLevel.poor, learned, 0),
  ]);
  const at = (index: number) => [points[index]!.health.toFixed(2), points[index]!.theory.toFixed(2)];
  expect(points).toHaveLength(32);
  expect([0, 1, 2, 8, 26].map(at)).toEqual([
    ['20.00', '70.00'],
    ['100.00', '46.92'],
    ['93.55', '38.42'],
    ['62.71', '20.00'],
    ['20.00', '20.00'],
  ]);
  expect(memoryCurve([])).toEqual([]);
});

test.each([
  [1, [0, 7, 14, 21, 30]],
  // Two neighbours have no room for two dates.
  [2, [1, 14, 21, 31]],
  [6, [0, 5, 16, 24, 35]],
])('with %i reviews the dates stand at %j', (reviews, expected) => {
  const points = memoryCurve(reviewedAfter(...Array.from({ length: reviews }, (_, day) => day * 1440)));
  expect(points.flatMap((_, index) => (hasDate(index, points) ? index : []))).toEqual(expected);
});
