import { beforeEach, expect, test, vi } from 'vitest';
import { startOfDay } from '@/base/clock';
import { MasteryLevel, MemoryHealth, ReviewRecord, ReviewStatus } from '@/models/memory_health';
import { testWorld } from '@/testing/test_world';
import { MemoryHealthProvider } from './memory_health_provider';
import { isDayNearlyDone } from './review_day';
import { ReviewService } from './review_service';

const { poor, good, excellent } = MasteryLevel;
const noon = new Date(2027, 2, 1, 12);
const hours = (count: number) => new Date(noon.getTime() + count * 3_600_000);

let store: MemoryHealthProvider;
let service: ReviewService;

beforeEach(async () => {
  const world = await testWorld({ stores: true, expectedErrors: /full/ });
  vi.useFakeTimers({ now: noon });
  store = world.find(MemoryHealthProvider);
  service = world.find(ReviewService);
});

const stored = async (noteId: number) => (await store.getMemoryHealth(noteId))?.toJson();
const reviewed = (noteId: number, date: Date, status: ReviewStatus) =>
  new MemoryHealth(noteId, {
    reviewHistory: [new ReviewRecord(good, date, 0)],
    initialStatus: status,
    nextReviewTime: hours(-1),
  });
/** From now on the store takes no change of these notes, as on a full disk. */
const refuse = async (event: 'UPDATE' | 'DELETE') =>
  (await store.ready).execute(
    `CREATE TRIGGER full BEFORE ${event} ON MemoryHealth BEGIN SELECT RAISE(ABORT, 'full'); END`,
  );
const accept = async () => (await store.ready).execute('DROP TRIGGER full');

test('a completed review is stored, counted once, and part of the summary', async () => {
  await service.init();
  for (const noteId of [1, 2]) {
    await service.createOrUpdateMemoryHealth(noteId, { overrideNextReviewTime: hours(-1) });
  }
  await service.createOrUpdateMemoryHealth(3);
  expect(service.todayReviewList).toEqual([1, 2]);

  // After its first review a note is due again today, after its second one tomorrow.
  await service.completeReview(1, excellent);
  await service.completeReview(1, excellent);
  expect(service).toMatchObject({ todayReviewList: [2], completedReviewCount: 1, shouldShowSummary: false });
  await service.completeReview(2, good);
  await service.completeReview(2, good);
  await service.completeReview(99, good);
  expect(service).toMatchObject({ todayReviewList: [], completedReviewCount: 2, shouldShowSummary: true });
  expect(service.dailySummary).toMatchObject({ reviewedCount: 2, totalCount: 3, averageHealth: 90 });
  expect(await stored(1)).toEqual(service.getMemoryHealth(1)?.toJson());
});

test('a review lasts from the first touch, or else from some seconds after the note has appeared', async () => {
  await service.init();
  const review = async (noteId: number, look: () => void) => {
    await service.createOrUpdateMemoryHealth(noteId);
    service.handleNoteChange(noteId);
    look();
    vi.advanceTimersByTime(300_000);
    await service.completeReview(noteId, good);
    return service.getMemoryHealth(noteId)!.reviewDuration;
  };
  expect(await review(1, () => {})).toBe(292);
  expect(await review(2, service.recordUserInteraction)).toBe(300);
});

test.each([
  [0, 0, false],
  [2, 0, true],
  [3, 1, false],
  [4, 1, true],
  [9, 30, false],
  [10, 30, true],
])('with %i notes done and %i due the summary is offered: %s', (completed, due, expected) => {
  expect(isDayNearlyDone(completed, due)).toBe(expected);
});

test('at the start only reviews of today count as done', async () => {
  const yesterday = reviewed(1, hours(-24), ReviewStatus.completed);
  const today = reviewed(2, hours(-2), ReviewStatus.pending);
  await store.saveAllMemoryHealth(new Map([yesterday, today].map((health) => [health.noteId, health])));
  await service.init();
  expect(service.todayCompletedReviews.map((health) => health.noteId)).toEqual([2]);
  expect(service.dailySummary).toMatchObject({ reviewedCount: 1, totalCount: 3 });
  expect(await stored(1)).toMatchObject({ reviewStatus: 0 });
});

test('what could not be stored is written later, and nothing else with it', async () => {
  await service.init();
  for (const noteId of [1, 2, 3]) await service.createOrUpdateMemoryHealth(noteId, { overrideNextReviewTime: noon });
  await refuse('UPDATE');
  await service.completeReview(1, excellent);
  expect(await stored(1)).toMatchObject({ score: 70 });
  await accept();

  // Another hand in the file shows what is written.
  await (await store.ready).execute('UPDATE MemoryHealth SET score = 1 WHERE note_id = 2');
  await refuse('DELETE');
  await service.removeMemoryHealth(3);
  expect(await stored(3)).toBeDefined();
  expect(service.todayReviewList).not.toContain(3);
  await accept();

  await service.refreshTodayReviewList();
  expect(await stored(1)).toMatchObject({ score: 100, reviewStatus: 1 });
  expect(await stored(2)).toMatchObject({ score: 1 });
  expect(await stored(3)).toBeUndefined();
});

test('after a failed load a stored history is taken up, not replaced', async () => {
  await store.saveMemoryHealth(reviewed(1, hours(-48), ReviewStatus.pending));
  await store.saveMemoryHealth(reviewed(3, hours(-48), ReviewStatus.pending));
  vi.spyOn(store, 'getAllMemoryHealth').mockResolvedValueOnce(new Map());
  await service.init();
  expect(service.getMemoryHealth(1)).toBeNull();
  await Promise.all([service.createOrUpdateMemoryHealth(1), service.updateNextReviewTime(1, hours(1))]);
  expect(service.getMemoryHealth(1)?.reviewHistory).toHaveLength(1);
  expect(await stored(1)).toMatchObject({ nextReviewTime: hours(1).getTime(), reviewHistory: [{}] });
  await service.completeReview(3, excellent);
  expect(await stored(3)).toMatchObject({ score: 100, reviewHistory: [{}, {}] });
});

test("moving a review changes today's list; a removed note leaves it at once", async () => {
  await service.init();
  await service.updateNextReviewTime(1, hours(30));
  expect(service.getMemoryHealth(1)).toMatchObject({ score: 61, reviewStatus: ReviewStatus.pending });
  expect(service.todayReviewList).toEqual([]);
  await service.updateNextReviewTime(1, hours(3));
  expect(service.todayReviewList).toEqual([1]);

  const removal = service.removeMemoryHealth(1);
  expect([service.todayReviewList, service.getMemoryHealth(1)]).toEqual([[], null]);
  await removal;
  expect(await stored(1)).toBeUndefined();
});

test('midnight forgets a little, opens all reviews again and begins the count anew', async () => {
  const forgotten = reviewed(1, hours(-24 * 15), ReviewStatus.pending);
  forgotten.score = 80;
  await store.saveMemoryHealth(forgotten);
  await service.init();
  await service.createOrUpdateMemoryHealth(2, { overrideNextReviewTime: hours(-1) });
  await service.completeReview(2, poor);
  await service.createOrUpdateMemoryHealth(3);
  expect(service.todayReviewList).toEqual([1, 2]);

  vi.advanceTimersByTime(startOfDay(noon, 1).getTime() - noon.getTime());
  await vi.waitFor(() => expect(service.todayReviewList).toHaveLength(3));
  expect(service).toMatchObject({ completedReviewCount: 0, dailySummary: null, shouldShowSummary: false });
  expect(await stored(1)).toMatchObject({ score: expect.closeTo((80 * 2) / 3) });
  expect(await stored(2)).toMatchObject({ score: 20, reviewStatus: 0 });
});
