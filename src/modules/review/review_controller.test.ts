/*
 * Checks the review controller together with the real review service and its stores. Most tests
 * build a world, initialise the service and then create the controller, since the controller works
 * on what the service holds. They cover immediate reviews, the urgency of the day's list, the
 * day's progress, the planned against the actual next review, and ratings for a paused note. Times
 * are counted from a fixed noon, except in the first test, which compares with the real clock.
 */
import { expect, test } from 'vitest';
import { ReviewService } from '@/data/review/review_service';
import { MasteryLevel } from '@/models/mastery';
import { MemoryHealth, ReviewStatus } from '@/models/memory_health';
import { ReviewRecord } from '@/models/review_ladder';
import { testWorld } from '@/testing/test_world';
import { ReviewController } from './review_controller';

const { poor, good, excellent } = MasteryLevel;
const noon = new Date(2027, 2, 1, 12);
/**
 * Takes fractions too: 3.9 lies just short of the four days at which the urgency below changes.
 */
const daysAgo = (days: number) => new Date(noon.getTime() - days * 86_400_000);

test('a note can be reviewed at once, new to the plan or done; neither that nor a test replaces a rating', async () => {
  const service = await (await testWorld({ stores: true })).find(ReviewService).init();
  const controller = new ReviewController();
  await controller.createOrUpdateMemoryHealth(1);
  await service.completeReview(1, excellent);
  expect(service.todayReviewList).toEqual([]);
  // Note 1 has just been reviewed and is no longer on the day's list, while note 2 has no plan at
  // all. Both must become pending, with a due time already past.
  for (const noteId of [1, 2]) {
    expect(await controller.addNoteToImmediateReviewList(noteId)).toBe(true);
    expect(controller.getMemoryHealth(noteId)?.reviewStatus).toBe(ReviewStatus.pending);
    expect(controller.getDynamicNextReviewTime(noteId)!.getTime()).toBeLessThan(Date.now());
  }
  await controller.completeReview(1, poor);
  await service.recordTest({ noteId: 1, startTime: noon, duration: 60 }, good);
  // The immediate review and the test each add a record after the first rating; none is
  // overwritten.
  const ratings = controller.getMemoryHealth(1)!.reviewHistory.map(({ masteryLevel }) => masteryLevel);
  expect(ratings).toEqual([excellent, poor, good]);
});

// Neighbouring rows differ at a limit: 3.9 days late is low and 4 is medium, 6 notes are low and
// 11 are medium, and at 30 points with 4 days it takes 11 notes instead of 10 to be high.
test.each([
  ['none', 0, 100, 0],
  ['low', 5, 60, 3.9],
  ['low', 6, 60, 0],
  ['medium', 11, 60, 0],
  ['medium', 5, 60, 4],
  ['medium', 10, 30, 4],
  ['high', 11, 30, 4],
  ['high', 6, 29, 4],
])(
  'the review is urgent (%s) with %i notes due at a score of %i, %d days late',
  async (urgency, count, score, days) => {
    const service = await (await testWorld({ stores: true, now: noon })).find(ReviewService).init();
    const controller = new ReviewController();
    for (let noteId = 1; noteId <= count; noteId++) {
      // Only the first note is late by the given days. The others are due exactly at the present
      // moment, which is enough for them to count.
      const nextReviewTime = noteId === 1 ? daysAgo(days) : noon;
      await service.saveMemoryHealth(new MemoryHealth(noteId, { initialScore: score, nextReviewTime }));
    }
    // The urgency is judged by the day's list, so the list is brought up to date after the records
    // are saved.
    await service.refreshTodayReviewList();
    expect(controller.reviewUrgency).toBe(urgency);
  },
);

test('progress counts each note of the day once; the plan names the next review', async () => {
  const world = await testWorld({ stores: true, now: noon });
  await world.find(ReviewService).init();
  const controller = new ReviewController();
  // With nothing to review the day counts as complete, not as zero.
  expect(controller.reviewProgress).toBe(1);
  for (const noteId of [1, 2, 3, 4]) await controller.addNoteToImmediateReviewList(noteId);
  // A note that isn't in the plan joins it with its first review.
  for (const noteId of [1, 2, 5]) expect(await controller.completeReview(noteId, good)).toBe(true);
  // Notes 1, 2 and 5 are done, 3 and 4 still wait: three of five.
  expect(controller).toMatchObject({ reviewProgress: 3 / 5, reviewedCount: 3, todayReviewCount: 2 });
  // A second rating of the same note must not raise the count, which is still 3 in the last check.
  await controller.completeReview(5, excellent);

  const minutesUntil = (date: Date | null) => (date!.getTime() - noon.getTime()) / 60_000;
  // Note 3 has no review yet and stands before the five-minute step. Note 5 stands before the
  // 30-minute step, but its actual review comes after 45 minutes, so plan and reality differ.
  expect(minutesUntil(controller.getPlannedNextReviewTime(3))).toBe(5);
  expect(minutesUntil(controller.getPlannedNextReviewTime(5))).toBe(30);
  expect(minutesUntil(controller.getDynamicNextReviewTime(5))).toBe(45);
  expect(controller.getPlannedNextReviewTime(6)).toBeNull();
  // What was forgotten has gone down the ladder.
  const levels = [good, good, good, good, good, poor];
  // The reviews lie 30, 25, 20, 15, 10 and 5 days back, the last one poor. The next step is then
  // one day long, and one day after the last review is four days ago.
  const reviewHistory = levels.map((level, index) => new ReviewRecord(level, daysAgo(30 - 5 * index), 0));
  await world.find(ReviewService).saveMemoryHealth(new MemoryHealth(7, { reviewHistory }));
  expect(controller.getPlannedNextReviewTime(7)).toEqual(daysAgo(4));

  // Half an hour later the first are due again.
  world.passTime(30 * 60_000);
  // Notes 1 and 2 are due again beside 3 and 4, and only note 5, with its 45 minutes, still counts
  // as done: one of five. The number of notes reviewed today does not fall.
  expect(controller).toMatchObject({ reviewProgress: 1 / 5, reviewedCount: 3, todayReviewCount: 4 });
});

test('a rating in the review of a group goes on with paused reviews', async () => {
  const service = await (await testWorld({ stores: true, now: noon })).find(ReviewService).init();
  const reviewHistory = [new ReviewRecord(good, daysAgo(2), 0)];
  await service.saveMemoryHealth(new MemoryHealth(1, { reviewHistory }));
  await service.pausePlan(1);
  // The pause does not keep the rating out: the history grows from one record to two.
  await new ReviewController().completeReview(1, good);
  expect(service.getMemoryHealth(1)?.reviewHistory).toHaveLength(2);
});
