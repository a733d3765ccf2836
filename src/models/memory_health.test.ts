/*
 * These tests drive the planning, scoring and correcting of reviews through `MemoryHealth` on a
 * clock they set themselves. A simulated student reviews a note evening by evening, and the days
 * on which it turned up due are compared with a fixed list. Other tests hand in a ready history,
 * oldest first, complete one or more reviews and check the next date, the stored records and the
 * score. Time moves only through `world`, so it must be set before a record is made or asked.
 */
import { beforeEach, expect, test } from 'vitest';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { MasteryLevel, MemoryHealthTheme } from './mastery';
import { MemoryHealth } from './memory_health';
import { ReviewInterval, ReviewRecord } from './review_ladder';

const { poor, moderate, good, excellent } = MasteryLevel;
const now = new Date(2027, 2, 1, 12);
let world: TestWorld;
// Several tests move `world.now`, so each one starts from a new world at noon on 1 March.
beforeEach(async () => {
  world = await testWorld({ now });
});

/**
 * Takes off whole spans of 24 hours; counted from noon, an hour's shift of the local clock would
 * not change the calendar day.
 */
const daysAgo = (days: number) => new Date(now.getTime() - days * 86_400_000);

/** The rating of a note on a day, told also how many reviews it has behind it; null for an evening without reviews. */
type Student = (day: number, reviews: number) => MasteryLevel | null;

/**
 * The days on which a student who looks at eight each evening finds the note in the list. It is planned an hour before,
 * and reviewed whenever it stands there, or also when not.
 */
function live(days: number, student: Student, practises: (day: number) => boolean = () => false): number[] {
  // Days past 31 run on into the next months, so day 32 is 1 April, still at eight local time.
  const evening = (day: number) => new Date(2027, 2, day, 20);
  world.now = new Date(2027, 2, 1, 19);
  const health = new MemoryHealth(1, { nextReviewTime: new Date(2027, 2, 1, 19, 5) });
  const found: number[] = [];
  for (let day = 1; day <= days; day++) {
    world.now = evening(day);
    // The student is told how often the note was found due, which leaves out reviews done only as
    // practice.
    const level = student(day, found.length);
    if (!level || !(health.isDue || practises(day))) continue;
    // Must be asked before the review is completed, since that plans the next date and the note is
    // then no longer due.
    if (health.isDue) found.push(day);
    health.completeReview(level, 0);
  }
  return found;
}

const everyDay = Array.from({ length: 60 }, (_, index) => index + 1);

// The last column holds functions because `world` exists only once `beforeEach` has run, after
// this table is built. Practice on days 11 to 14 doesn't climb the ladder: the 7 days that would
// have led from 10 to 17 are counted from day 14 instead, giving 21, and then 15 more give 36. A
// late review does climb: due on day 10 but seen on day 22, the note comes back 7 days later on 29
// and then 15 days later on 44.
test.each<[string, number[], () => number[]]>([
  ['always knows it', [1, 2, 3, 4, 6, 10, 17, 32, 62, 152, 332], () => live(400, () => good)],
  ['never knows it', everyDay, () => live(60, () => poor)],
  [
    'has forgotten it once, on day 32',
    [1, 2, 3, 4, 6, 10, 17, 32, 33, 35, 39, 46, 61, 91],
    () => live(100, (day) => (day === 32 ? poor : good)),
  ],
  [
    'practises before an exam',
    [1, 2, 3, 4, 6, 10, 21, 36],
    () =>
      live(
        40,
        () => good,
        (day) => day > 10 && day <= 14,
      ),
  ],
  [
    'is away for two weeks',
    [1, 2, 3, 4, 6, 22, 29, 44],
    () => live(50, (day) => (day >= 8 && day <= 21 ? null : good)),
  ],
])('a student who %s finds the note on days %j', (_, days, lived) => {
  expect(lived()).toEqual(days);
});

// Reviews are counted from 0, so the remainder 3 picks the fourth, the eighth, the twelfth and so
// on.
test('who has forgotten a note every fourth time sees it 20 times in 60 days', () => {
  expect(live(60, (_, reviews) => (reviews % 4 === 3 ? poor : good))).toHaveLength(20);
});

// The expected minutes match the factor 0.5 of `poor`: half of the 30 minute step is 15 minutes,
// and half of one day is 12 hours.
test.each([
  ['an hour of steps', [{ minutes: 5 }, { minutes: 30 }], 15],
  ['steps of days', [{ days: 1 }, { days: 2 }], 12 * 60],
])('what was not known comes back soon on a ladder with %s', (_, steps, minutes) => {
  const reviewIntervals = steps.map((step) => new ReviewInterval(step));
  const reviewHistory = [5, 4, 3].map((days) => new ReviewRecord(good, daysAgo(days), 0));
  const health = new MemoryHealth(1, { reviewIntervals, reviewHistory });
  health.completeReview(poor, 0);
  expect(health.nextReviewTime.getTime() - now.getTime()).toBe(minutes * 60_000);
});

test('until the note is due again, another rating takes the place of the last one, also after midnight', () => {
  world.now = new Date(2027, 2, 17, 23, 50);
  const reviewHistory = [1, 2, 3, 4, 6, 10].map((day) => new ReviewRecord(good, new Date(2027, 2, day, 20), 10));
  const health = new MemoryHealth(1, { reviewHistory });
  // The last review was a week ago, so this one is added as the seventh record; the next one, 15
  // minutes later on the 18th, replaces it.
  health.completeReview(poor, 20);
  world.passTime(15 * 60_000);
  health.completeReview(excellent, 30);
  expect(health.reviewHistory).toHaveLength(7);
  expect(health.reviewHistory.at(-1)).toEqual(new ReviewRecord(excellent, world.now, 50));
  // The step of 15 days times the factor 1.5 of `excellent`; the replaced `poor` leaves no trace
  // in the plan.
  expect(health.nextReviewTime.getTime() - world.now.getTime()).toBe(22.5 * 86_400_000);
  // 20 and 30 seconds add up across the correction, while the 10 seconds of each record handed in
  // are not counted here.
  expect(health).toMatchObject({ isDone: true, isDue: false, reviewDuration: 50 });

  // Earlier versions stored both ratings.
  const forgotten = new ReviewRecord(poor, new Date(2027, 2, 17, 23, 50), 20);
  // `nextReviewTime` isn't given and would be a day from now, so the due date worked out from the
  // history is compared.
  const stored = new MemoryHealth(1, { reviewHistory: [...reviewHistory, forgotten, health.reviewHistory.at(-1)!] });
  expect(stored.progress.due).toEqual(health.progress.due);
});

// The extra rating can shorten the plan but not lengthen it. After `poor`, `excellent` leaves the
// 12 hours; after `good` it leaves 15 days rather than 22.5; `poor` after `good` brings them down
// to 12 hours.
test.each([
  ['forgotten and then known', poor, excellent, 12],
  ['known twice', good, excellent, 15 * 24],
  ['known and then forgotten', good, poor, 12],
])('a review asked for early stands beside the rating before it: %s', (_, first, second, hours) => {
  const reviewHistory = [30, 29, 28, 27, 25, 21].map((days) => new ReviewRecord(good, daysAgo(days), 0));
  const health = new MemoryHealth(1, { reviewHistory });
  health.completeReview(first, 20);
  world.passTime(10 * 60_000);
  // "立即复习"
  health.nextReviewTime = daysAgo(1);
  // Only the last of these ratings is corrected.
  for (const level of [moderate, second]) health.completeReview(level, 30);
  // The first six records were handed in. The last one holds 60 seconds because `second` corrected
  // `moderate` and took over its 30.
  const ratings = health.reviewHistory.slice(6).map(({ masteryLevel, duration }) => [masteryLevel, duration]);
  expect(ratings).toEqual([
    [first, 20],
    [second, 60],
  ]);
  expect(health.nextReviewTime.getTime() - world.now!.getTime()).toBe(hours * 3_600_000);
  // The mark of an extra review has to survive storing, or the second rating would replace the
  // first when the history is followed again.
  const read = health.reviewHistory.map((record) => ReviewRecord.fromJson(record.toJson()));
  expect(new MemoryHealth(1, { reviewHistory: read }).progress.due).toEqual(health.nextReviewTime);
});

test('what is reviewed or planned today waits for its time; anything else is due on the whole day', () => {
  const states = (health: MemoryHealth) => [health.isDue, health.isDone];
  // Hours from 24 on belong to 2 March, so 24 + 5 is five in the morning of the next day.
  const at = (hour: number, minute = 0) => {
    world.now = new Date(2027, 2, hour < 24 ? 1 : 2, hour % 24, minute);
  };
  at(22);
  const health = new MemoryHealth(1, { nextReviewTime: new Date(2027, 2, 1, 22, 5) });
  expect(states(health)).toEqual([false, false]);
  at(22, 5);
  expect(states(health)).toEqual([true, false]);
  health.completeReview(good, 0);
  expect(states(health)).toEqual([false, true]);
  at(22, 35);
  expect(states(health)).toEqual([true, false]);
  // Due again at half past ten tomorrow.
  health.completeReview(good, 0);
  // At four the evening's review still counts as done; at five the note is due, long before the
  // planned time in the evening.
  at(24 + 4);
  expect(states(health)).toEqual([false, true]);
  at(24 + 5);
  expect(states(health)).toEqual([true, false]);
});

// The share left is 1 / (1 + 0.5 * days / retentionDays), between 0.1 and 1. For 80, a `good`
// score with 15 retention days, 15 days give 1 / 1.5, so 53. For 20, 400 days would leave under 2
// percent, but the floor of 0.1 keeps 2. A starting score of 120 is first cut to 100.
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
  // Calendar days count, not hours: five past midnight is today, while 23:55 on 28 February is
  // yesterday although barely twelve hours have passed.
  const today = reviewed(new Date(2027, 2, 1, 0, 5));
  expect(today.isCompletedToday()).toBe(true);
  expect(reviewed(new Date(2027, 1, 28, 23, 55)).isCompletedToday()).toBe(false);
});

test('improvement is measured against the score before the day’s first review', () => {
  const reviewHistory = [new ReviewRecord(good, daysAgo(9), 0), new ReviewRecord(excellent, daysAgo(2), 0)];
  const known = new MemoryHealth(1, { initialScore: 100, reviewHistory });
  // This value must be ignored, because a review from an earlier day is known and the score is
  // reckoned from that one.
  known.preReviewScore = 61;
  const { score } = known;
  known.completeReview(moderate, 0);
  known.completeReview(good, 0);
  expect(known.scoreBeforeToday).toBe(score);
  expect(known.getHealthImprovementPercent()).toBeCloseTo((100 * (80 - score)) / score);

  const health = new MemoryHealth(1, { initialScore: 40 });
  expect(health.getHealthImprovementPercent()).toBe(0);
  // From 40 to 50 is 25 percent. The next rating keeps 40 as the score before, and its 150 percent
  // is cut to 100.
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
