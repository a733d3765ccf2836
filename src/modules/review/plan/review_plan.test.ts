/*
 * Checks the pure calculations behind the plan page: the timeline, the texts for times and
 * deviations, and the points and dates of the memory curve. The cases place reviews and the
 * present by minutes counted from one Monday morning, so the expected spans can be worked out by
 * hand. The timeline reads the clock itself, which is why its cases set up a test world first; the
 * curve cases need none.
 */
import { expect, test } from 'vitest';
import { MasteryLevel } from '@/models/mastery';
import { MemoryHealth } from '@/models/memory_health';
import { defaultReviewIntervals, ReviewRecord } from '@/models/review_ladder';
import { testWorld } from '@/testing/test_world';
import { hasDate, memoryCurve } from './memory_curve';
import { reviewTimeline } from './review_timeline';
import { compareWithPlan, formatPlannedTime } from './review_times';

/** A Monday. */
const learned = new Date(2027, 2, 1, 9);
/**
 * In minutes, as after expects.
 */
const day = 1440;
const ladder = defaultReviewIntervals.slice(0, 2);
const after = (minutes: number) => new Date(learned.getTime() + minutes * 60_000);
const reviewedAfter = (...minutes: number[]) =>
  minutes.map((time) => new ReviewRecord(MasteryLevel.good, after(time), 0));

/**
 * Sets the clock to the given minute before it builds the timeline. Each point becomes one line of
 * text, and filter drops the fields it does not have, so an absent deviation leaves no gap.
 */
const timelineAt = async (minutes: number, health: MemoryHealth) => {
  await testWorld({ now: after(minutes) });
  return reviewTimeline(health).map(({ title, points }) => [
    title,
    points.map(({ interval, state, deviation, remaining }) =>
      [interval, state, deviation, remaining].filter(Boolean).join(' '),
    ),
  ]);
};
/**
 * A plan without reviews, its first one due after five minutes.
 */
const planned = { firstLearnedAt: learned, nextReviewTime: after(5) };

test('in a new plan each review follows the one before, and only the next can be due', async () => {
  const later = ['2天后 upcoming', '4天后 upcoming', '7天后 upcoming', '15天后 upcoming', '30天后 upcoming'];
  // At minute 1 the reviews fall at minutes 5, 35 and 755, so 4, 34 and 754 minutes remain. The
  // next two come on Tuesday and Thursday evening; four days later it is already the following
  // Monday, so that one belongs to 未来.
  expect(await timelineAt(1, new MemoryHealth(1, planned))).toEqual([
    ['今日', ['5分钟后 upcoming 还有4分钟', '30分钟后 upcoming 还有34分钟', '12小时后 upcoming 还有12小时34分钟']],
    ['本周', ['1天后 upcoming', '2天后 upcoming']],
    ['未来', [...later.slice(1), '90天后 upcoming', '180天后 upcoming']],
  ]);
  // The first review is now 55 minutes late. The ones after it are counted from the present
  // instead of from minute 5, hence a full 30 minutes and then 12 hours more.
  const [today] = await timelineAt(60, new MemoryHealth(1, planned));
  expect(today).toEqual([
    '今日',
    ['5分钟后 overdue', '30分钟后 upcoming 还有30分钟', '12小时后 upcoming 还有12小时30分钟'],
  ]);
});

test('the timeline follows the steps that the note has climbed, not the number of its reviews', async () => {
  // The third review was a day and a half late, and on the ninth day the note was forgotten.
  const reviewHistory = [
    ...reviewedAfter(1, 34, 2 * day, 3 * day, 5 * day),
    new ReviewRecord(MasteryLevel.poor, after(9 * day), 0),
  ];
  const nextReviewTime = after(9 * day + 720);
  const health = new MemoryHealth(1, { ...planned, reviewHistory, nextReviewTime });
  // Three steps remain done after the poor rating, so the next is the one-day step, due 660
  // minutes from now. The third review was due 12 hours after minute 34, at 754, and came at 2880:
  // 2126 minutes late, shown without the odd minutes. The first two were less than six minutes off
  // and show no deviation.
  const points = (await timelineAt(9 * day + 60, health)).flatMap(([, texts]) => texts);
  expect(points).toEqual([
    '1天后 upcoming 还有11小时',
    ...['2天后', '4天后', '7天后', '15天后', '30天后', '90天后', '180天后'].map((interval) => `${interval} upcoming`),
    // Last week.
    '5分钟后 done',
    '30分钟后 done',
    '12小时后 done 延迟1天11小时',
  ]);

  // Beyond the end of the ladder there is still a next review.
  const short = new MemoryHealth(1, { ...planned, reviewHistory, nextReviewTime, reviewIntervals: ladder });
  // The present is 80 minutes past the due time, so the one review left is overdue.
  expect((await timelineAt(9 * day + 800, short)).at(0)).toEqual(['今日', ['30分钟后 overdue']]);
});

test('what is due comes first, also after months; what was done before this week stands apart', async () => {
  const reviewHistory = reviewedAfter(1, 40, 2 * day);
  const health = new MemoryHealth(1, { ...planned, reviewHistory, nextReviewTime: after(3 * day) });
  // Day 60 is a Friday. The overdue review counts as today's, the next falls two days from now on
  // Sunday, and those after it lie beyond the week.
  const sections = await timelineAt(60 * day, health);
  expect(sections.map(([title]) => title)).toEqual(['今日', '本周', '未来', '更早']);
  expect(sections[0]![1]).toEqual(['1天后 overdue']);
  expect(sections.at(-1)![1]).toHaveLength(3);
  const times = [after(0), new Date(2028, 0, 5, 8)].map((time) => formatPlannedTime(time, after(60 * day)));
  expect(times).toEqual(['03/01 09:00', '2028/01/05 08:00']);
});

test.each([
  [10, undefined],
  [11, '较原计划延后11分钟'],
  [-90, '较原计划提前1小时'],
  [3 * 1440 + 60, '较原计划延后3天'],
])('a review %i minutes after its planned time: %s', (minutes, text) => {
  // Up to ten whole minutes count as no change. Beyond that only the largest unit is named: 90
  // minutes give one hour, and three days and an hour give three days.
  expect(compareWithPlan(learned, after(minutes))?.text).toBe(text);
});

test('the curve runs through the reviews in their order and then falls', () => {
  // The later review is passed first, so the curve has to sort them by date: point 0 is the poor
  // one at 20, point 1 the excellent one at 100.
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
  // Without reviews there is no starting point and so no curve.
  expect(memoryCurve([])).toEqual([]);
});

test.each([
  [1, [0, 7, 14, 21, 30]],
  // Two neighbours have no room for two dates.
  [2, [1, 14, 21, 31]],
  [6, [0, 5, 16, 24, 35]],
])('with %i reviews the dates stand at %j', (reviews, expected) => {
  // One review a day; the parameter day hides the constant of that name here. The result lists the
  // indexes of the points that carry a date.
  const points = memoryCurve(reviewedAfter(...Array.from({ length: reviews }, (_, day) => day * 1440)));
  expect(points.flatMap((_, index) => (hasDate(index, points) ? index : []))).toEqual(expected);
});
