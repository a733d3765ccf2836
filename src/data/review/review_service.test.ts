/*
 * Runs the review service on a store with a database, under fake timers that start at a fixed
 * noon. Advancing the timers lets time pass and fires what is due, whereas setting the system time
 * only makes the clock jump, as when somebody changes it. Failures are made in SQL, by a trigger
 * that aborts or by a table that is renamed. Many tests look at both sides: what the service
 * shows, and what the row holds. Switching the app to the background and back is how they prompt
 * the service to catch up.
 */
import { autorun } from 'mobx';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { startOfDay } from '@/base/clock';
import { MasteryLevel } from '@/models/mastery';
import { MemoryHealth, ReviewStatus } from '@/models/memory_health';
import { defaultReviewIntervals, ReviewInterval, ReviewRecord } from '@/models/review_ladder';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { MemoryHealthProvider } from './memory_health_provider';
import { isDayNearlyDone } from './review_day';
import { ReviewService } from './review_service';

const { poor, good, excellent } = MasteryLevel;
const noon = new Date(2027, 2, 1, 12);
const weekly = [new ReviewInterval({ days: 7 })];
/**
 * Counts from the fixed noon, not from the current fake time; negative numbers lie before it.
 */
const hours = (count: number) => new Date(noon.getTime() + count * 3_600_000);

let world: TestWorld;
let store: MemoryHealthProvider;
let service: ReviewService;

beforeEach(async () => {
  // Has to come before the world is built, so that the services start at noon.
  vi.useFakeTimers({ now: noon });
  world = await testWorld({ stores: true, expectedErrors: /full|no such table/ });
  store = world.find(MemoryHealthProvider);
  service = world.find(ReviewService);
});

/**
 * Gives undefined, not null, for a missing row, because the optional call ends there.
 */
const stored = async (noteId: number) => (await store.getMemoryHealth(noteId))?.toJson();
/**
 * One review rated good, and due an hour before noon, so the note is on the list at the start
 * unless it is paused or done today.
 */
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
/**
 * Both kinds of trigger share one name, so the first must be dropped before refuse can create
 * another.
 */
const accept = async () => (await store.ready).execute('DROP TRIGGER full');

test('a completed review is stored, counted once, and part of the summary', async () => {
  await service.init();
  for (const noteId of [1, 2]) {
    await service.createOrUpdateMemoryHealth(noteId, { overrideNextReviewTime: hours(-1) });
  }
  await service.createOrUpdateMemoryHealth(3);
  // Note 3 was made without a time of its own and is not due yet.
  expect(service.todayReviewList).toEqual([1, 2]);

  expect(await service.completeReview(1, excellent)).toBe(true);
  // One of two is neither all, nor ten, nor at least three with four fifths done, so no summary is
  // offered.
  expect(service).toMatchObject({ todayReviewList: [2], completedReviewCount: 1, shouldShowSummary: false });
  await service.completeReview(2, good);
  expect(service).toMatchObject({ todayReviewList: [], completedReviewCount: 2, shouldShowSummary: true });
  // Excellent gives 100 and good 80, on average 90.
  expect(service.dailySummary).toMatchObject({ reviewedCount: 2, totalCount: 2, completionRate: 1, averageHealth: 90 });
  await service.completeReview(1, poor);
  // A second rating of note 1 replaces its 100 by 20, so the average is (20 + 80) / 2 = 50. The
  // count stays at 2 because it goes by notes, not by ratings.
  expect(service.dailySummary).toMatchObject({ reviewedCount: 2, totalCount: 2, averageHealth: 50 });
  // There is no record for note 99, and a rating does not create one.
  expect(await service.completeReview(99, good)).toBe(false);
  expect(await stored(1)).toEqual(service.getMemoryHealth(1)?.toJson());

  // A rated test counts as a review although the note was not due, so the total grows along with
  // the count.
  await service.recordTest({ noteId: 3, startTime: noon, duration: 60 }, good);
  expect(service.dailySummary).toMatchObject({ reviewedCount: 3, totalCount: 3, totalDuration: 60 });
  await service.removeMemoryHealth(1, 2);
  expect(service).toMatchObject({ completedReviewCount: 1, todayTotalCount: 1, todayReviewList: [] });
});

test('the list is empty after the last rating, and a note comes back by itself when its time has come', async () => {
  await service.init();
  await service.startPlan(1);
  const lists: string[] = [];
  // The autorun notes the list at once and again at each change, which shows too that nothing
  // flickers in between. It returns its own disposer, which is run when the test ends.
  onTestFinished(autorun(() => lists.push(service.todayReviewList.join())));
  vi.advanceTimersByTime(5 * 60_000);
  await service.completeReview(1, good);
  vi.advanceTimersByTime(29 * 60_000);
  // The first step of the plan is five minutes and the next thirty. After 29 of these the list is
  // still empty.
  expect(lists).toEqual(['', '1', '']);
  vi.advanceTimersByTime(60_000);
  expect(lists).toEqual(['', '1', '', '1']);
});

// Each row holds a name, the way back from the pause, and what the record must then show. Both
// ways of starting the plan keep the old due time, so an overdue review is not put off.
test.each<[string, () => Promise<unknown>, object]>([
  ['the menu', () => service.startPlan(1), { reviewIntervals: defaultReviewIntervals, nextReviewTime: hours(-1) }],
  ['the plan page', () => service.startPlan(1, weekly), { reviewIntervals: weekly, nextReviewTime: hours(-1) }],
  ['a test', () => service.recordTest({ noteId: 1, startTime: noon, duration: 60 }, good), { reviewDuration: 60 }],
])('a paused note is one without a plan, and %s goes on with its reviews', async (_, goOn, expected) => {
  await store.saveMemoryHealth(reviewed(1, hours(-48), ReviewStatus.pending));
  await service.init();
  expect(service.todayReviewList).toEqual([1]);
  await service.pausePlan(1);
  // Without a rating the test leaves a paused note alone: the duration of 60 does not reach the
  // row.
  await service.recordTest({ noteId: 1, startTime: noon, duration: 60 });
  expect(service.getMemoryHealth(1)).toBeNull();
  expect(service).toMatchObject({ todayReviewList: [], todayTotalCount: 0 });
  // Status 2 stands for paused. The row is still there although the service answers null for the
  // note.
  expect(await stored(1)).toMatchObject({ reviewStatus: 2, reviewDuration: 0 });

  await goOn();
  expect(service.getMemoryHealth(1)).toMatchObject(expected);
  // The review from before the pause is still the first one, so resuming did not begin a new
  // record.
  expect(service.getMemoryHealth(1)!.reviewHistory[0]!.reviewDate).toEqual(hours(-48));
});

test('a score is the same on each day, however often the application was started since the review', async () => {
  await service.init();
  await service.createOrUpdateMemoryHealth(1, { overrideNextReviewTime: noon });
  await service.completeReview(1, excellent);
  const shown: number[] = [];
  for (let day = 1; day <= 22; day++) {
    vi.advanceTimersByTime(24 * 3_600_000);
    // A second service starts on the same store each day, while the first runs on. If a start
    // wrote the lowered score back, the losses would add up and the two would drift apart.
    const started = await new ReviewService(store).init();
    const score = started.getMemoryHealth(1)!.score;
    expect(service.getMemoryHealth(1)!.score).toBe(score);
    shown.push(Math.round(score));
    started.onClose();
  }
  // The index is one less than the day: from 100 the score falls to 92 on day 5, 86 on day 10 and
  // 73 on day 22.
  expect([shown[4], shown[9], shown[21]]).toEqual([92, 86, 73]);
});

test('what was removed while the records were read stays away, and so do the notes that are gone', async () => {
  for (const noteId of [1, 2, 3]) await store.saveMemoryHealth(reviewed(noteId, hours(-24), ReviewStatus.completed));
  // Deliberately not awaited, so that the removal falls into the time of reading. The rows that
  // arrive afterwards must not bring note 1 back.
  const start = service.init();
  await service.removeMemoryHealth(1);
  await start;
  expect([...service.memoryHealthMap.keys()]).toEqual([2, 3]);
  expect(await stored(1)).toBeUndefined();

  // If the lookup of the notes fails, nothing is known to be lost, so the error is passed on and
  // the list stays whole.
  const failure = service.removeLostNotes(() => Promise.reject(new Error('disk')));
  await expect(failure).rejects.toThrow('disk');
  expect(service.todayReviewList).toEqual([2, 3]);
  // The callback is given note ids and answers with those that are gone, not with those that
  // remain.
  await service.removeLostNotes(async (noteIds) => noteIds.filter((noteId) => noteId === 3));
  expect(service.todayReviewList).toEqual([2]);
  expect(await stored(3)).toBeUndefined();
});

test('a review lasts from the first touch, or else from some seconds after the note has appeared', async () => {
  await service.init();
  const review = async (noteId: number, look: () => void) => {
    await service.createOrUpdateMemoryHealth(noteId);
    service.handleNoteChange(noteId);
    look();
    // Five minutes pass between the note's appearance and the rating. Untouched, the review counts
    // 292 seconds, as the first eight are left out; touched at once, it counts all 300.
    vi.advanceTimersByTime(300_000);
    await service.completeReview(noteId, good);
    return service.getMemoryHealth(noteId)!.reviewDuration;
  };
  expect(await review(1, () => {})).toBe(292);
  // The method is handed over without its service, so it has to work when called as a plain
  // function.
  expect(await review(2, service.recordUserInteraction)).toBe(300);
});

// Three of four is 75 percent and too few, four of five is exactly the 80 that suffice. Ten are
// enough whatever the total, and two of two are all. With nothing reviewed the answer is no, even
// though 0 of 0 would pass as all.
test.each([
  [0, 0, false],
  [2, 2, true],
  [3, 4, false],
  [4, 5, true],
  [9, 39, false],
  [10, 40, true],
])('with %i of %i notes reviewed the summary is offered: %s', (reviewed, total, expected) => {
  expect(isDayNearlyDone(reviewed, total)).toBe(expected);
});

test('at the start only reviews of today count as done', async () => {
  const yesterday = reviewed(1, hours(-24), ReviewStatus.completed);
  const today = reviewed(2, hours(-2), ReviewStatus.pending);
  await store.saveAllMemoryHealth(new Map([yesterday, today].map((health) => [health.noteId, health])));
  await service.init();
  // The date of the last review decides, not the stored status: note 2 counts though marked
  // pending, and note 1 does not though marked completed.
  expect(service.todayCompletedReviews.map((health) => health.noteId)).toEqual([2]);
  expect(service.dailySummary).toMatchObject({ reviewedCount: 1, totalCount: 2 });
  // The reopening reaches the row as well, where 0 is pending.
  expect(await stored(1)).toMatchObject({ reviewStatus: 0 });
});

test('what could not be stored is written later, and nothing else with it', async () => {
  await service.init();
  for (const noteId of [1, 2, 3, 4]) {
    await service.createOrUpdateMemoryHealth(noteId, { overrideNextReviewTime: noon });
  }
  await refuse('UPDATE');
  // The row exists already, so the upsert turns into an UPDATE and meets the trigger. The answer
  // false tells that the rating is not stored.
  expect(await service.completeReview(1, excellent)).toBe(false);
  expect(await service.pausePlan(4)).toBe(false);
  // Still the score from before the rating.
  expect(await stored(1)).toMatchObject({ score: 70 });
  await accept();

  // Another hand in the file shows what is written.
  await (await store.ready).execute('UPDATE MemoryHealth SET score = 1 WHERE note_id = 2');
  await refuse('DELETE');
  await service.removeMemoryHealth(3);
  // The service has dropped the note, but its row could not be deleted and waits for another try.
  expect(await stored(3)).toBeDefined();
  expect(service.todayReviewList).not.toContain(3);
  await accept();

  // The student has made room on the phone meanwhile.
  for (const isInForeground of [false, true]) world.find(MemoryLifecycle).setInForeground(isInForeground);
  // Nothing returns a promise for this later writing, so the row is polled. On each check waitFor
  // also moves the fake timers on a little.
  await vi.waitFor(async () => expect(await stored(1)).toMatchObject({ score: 100, reviewStatus: 1 }));
  expect(await stored(4)).toMatchObject({ reviewStatus: 2 });
  // The 1 would be overwritten if the service wrote all its records instead of just those that had
  // failed.
  expect(await stored(2)).toMatchObject({ score: 1 });
  expect(await stored(3)).toBeUndefined();
});

test('while the reviews cannot be read none is made; later a stored history is taken up, not replaced', async () => {
  await store.saveMemoryHealth(reviewed(1, hours(-48), ReviewStatus.pending));
  await store.saveMemoryHealth(reviewed(3, hours(-48), ReviewStatus.pending));
  const database = await store.ready;
  // The table is moved away under an open connection, so reads fail while the rows stay intact.
  await database.execute('ALTER TABLE MemoryHealth RENAME TO Away');
  await service.init();
  expect(service).toMatchObject({ hasLoaded: false, hasFailed: true });
  // A fresh record made now could later replace the stored history, so the call rejects.
  await expect(service.createOrUpdateMemoryHealth(1)).rejects.toThrow("can't be read");
  expect(await service.completeReview(3, excellent)).toBe(false);
  await database.execute('ALTER TABLE Away RENAME TO MemoryHealth');
  // Both calls start before the records are loaded. They must end up on the one stored record,
  // with its history and the new time.
  await Promise.all([service.createOrUpdateMemoryHealth(1), service.updateNextReviewTime(1, hours(1))]);
  expect(service.getMemoryHealth(1)?.reviewHistory).toHaveLength(1);
  // An empty object matches any entry, so this checks only that there is exactly one review.
  expect(await stored(1)).toMatchObject({ nextReviewTime: hours(1).getTime(), reviewHistory: [{}] });
  await service.completeReview(3, excellent);
  expect(await stored(3)).toMatchObject({ score: 100, reviewHistory: [{}, {}] });

  // A list that can't be read anew stays.
  vi.spyOn(store, 'getTodayReviewList').mockRejectedValueOnce(new Error('full'));
  const { todayReviewList } = service;
  // Guards the test itself: with an empty list, the comparison below would pass even if the
  // failure had cleared it.
  expect(todayReviewList).not.toEqual([]);
  await service.refreshTodayReviewList();
  expect(service.todayReviewList).toEqual(todayReviewList);
});

test("moving a review changes today's list; a removed note leaves it at once", async () => {
  await service.init();
  // Moving the review of a note without a record creates one. Thirty hours after noon is tomorrow
  // evening, so today's list stays empty.
  await service.updateNextReviewTime(1, hours(30));
  expect(service.getMemoryHealth(1)).toMatchObject({ score: 61, reviewStatus: ReviewStatus.pending });
  expect(service.todayReviewList).toEqual([]);
  await service.updateNextReviewTime(1, hours(0));
  expect(service.todayReviewList).toEqual([1]);

  // Checked before the promise is awaited: the note leaves the service in the same step as the
  // call, not after the row is deleted.
  const removal = service.removeMemoryHealth(1);
  expect([service.todayReviewList, service.getMemoryHealth(1)]).toEqual([[], null]);
  await removal;
  expect(await stored(1)).toBeUndefined();
});

test('midnight forgets a little, opens all reviews again and begins the count anew', async () => {
  await store.saveMemoryHealth(reviewed(1, hours(-24 * 14), ReviewStatus.pending));
  await service.init();
  await service.createOrUpdateMemoryHealth(2, { overrideNextReviewTime: hours(-1) });
  await service.completeReview(2, poor);
  await service.createOrUpdateMemoryHealth(3);
  expect(service.todayReviewList).toEqual([1]);

  // Goes exactly to the next midnight, so the change of day has to come from the service's own
  // timer.
  vi.advanceTimersByTime(startOfDay(noon, 1).getTime() - noon.getTime());
  // Note 1 was overdue, note 2 is open again, and note 3, made at noon, has now become due.
  await vi.waitFor(() => expect(service.todayReviewList).toHaveLength(3));
  expect(service).toMatchObject({ completedReviewCount: 0, dailySummary: null, shouldShowSummary: false });
  // Two thirds of 80 is about 53.3. This is only what is shown; the row keeps 80, so nothing is
  // subtracted twice.
  expect(service.getMemoryHealth(1)!.score).toBeCloseTo((80 * 2) / 3);
  expect(await stored(1)).toMatchObject({ score: 80 });
  expect(await stored(2)).toMatchObject({ score: 20, reviewStatus: 0 });
});

// The clock is set right either under the running service or between closing it and starting a new
// one on the same store.
test.each([
  ['is open', async () => vi.setSystemTime(hours(1))],
  [
    'was closed',
    async () => {
      service.onClose();
      vi.setSystemTime(hours(1));
      service = new ReviewService(store);
      await service.init();
    },
  ],
])(
  'what a clock that was ahead has dated counts as done when it is set right: the application %s',
  async (_, correct) => {
    // These three dates are genuine and must survive the correction; only what is rated after the
    // jump gets a wrong date.
    const history = [48, 47, 12].map((before) => new ReviewRecord(good, hours(-before), 0));
    await store.saveMemoryHealth(new MemoryHealth(1, { firstLearnedAt: hours(-50), reviewHistory: history }));
    await service.init();
    // The clock runs 90 days ahead from here, and the ratings below are dated by it.
    vi.setSystemTime(hours(24 * 90));
    for (const isInForeground of [false, true]) world.find(MemoryLifecycle).setInForeground(isInForeground);
    await service.startPlan(2);
    await service.completeReview(1, good);
    await service.startPlan(3);
    vi.advanceTimersByTime(5 * 60_000);
    await service.completeReview(3, good);
    vi.advanceTimersByTime(30 * 60_000);
    await service.completeReview(3, good);

    await correct();
    for (const isInForeground of [false, true]) world.find(MemoryLifecycle).setInForeground(isInForeground);
    await vi.waitFor(async () => expect((await stored(3))!.firstLearnedAt).toBeLessThan(hours(1).getTime()));
    const dueOf = (noteId: number) => service.getMemoryHealth(noteId)!.nextReviewTime.getTime();
    // Measured from the corrected time and rounded to hours, so a first step of five minutes shows
    // as 0.
    const inHours = (noteId: number) => Math.round((dueOf(noteId) - hours(1).getTime()) / 3_600_000);
    // The first one was practised before its time, the third has climbed two steps, half an hour apart.
    expect([1, 2, 3].map(inHours)).toEqual([24, 0, 12]);
    expect(service.getMemoryHealth(1)!.reviewHistory.slice(0, 3)).toEqual(history);
    for (const noteId of [1, 3]) expect(service.isDone(noteId)).toBe(true);
    // Six minutes after the corrected time, the first step of note 2 has passed, while the other
    // two are not due for hours.
    vi.setSystemTime(hours(1.1));
    await service.refreshTodayReviewList();
    expect(service.todayReviewList).toEqual([2]);

    // An empty battery sets the clock back by decades, for a moment.
    const known = service.getMemoryHealth(1)!.toJson();
    // Seen from 1970, all the dates lie in the future. Correcting them now would ruin a good
    // history, so a service started at this moment must leave them alone.
    vi.setSystemTime(new Date(1970, 0, 2));
    const { reviewHistory, nextReviewTime } = known;
    const read = (await new ReviewService(store).init()).getMemoryHealth(1)!.toJson();
    expect(read).toMatchObject({ reviewHistory, nextReviewTime });
  },
);

test('a hundred reviews that are moved at once are each written once, and the list is not read for each', async () => {
  await service.init();
  // Both spies let the real methods run and merely count, so the saving and reading still happen.
  const repeated = vi.spyOn(store, 'saveAllMemoryHealth');
  const reading = vi.spyOn(store, 'getTodayReviewList');
  const noteIds = Array.from({ length: 100 }, (_, index) => index + 1);
  await Promise.all(noteIds.map((noteId) => service.updateNextReviewTime(noteId, noon)));
  // All hundred are due at once, as their new time is the present one.
  expect(service.todayReviewList).toHaveLength(100);
  expect(repeated).not.toHaveBeenCalled();
  // Leaves room for a few reads while the moves come in, but rules out one for each note.
  expect(reading.mock.calls.length).toBeLessThan(20);
});
