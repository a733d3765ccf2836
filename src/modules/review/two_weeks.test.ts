/*
 * Plays two weeks of evening reviews with eight planned notes and checks after each studied
 * evening that the service, the immersive page and ReviewController report the same state. An
 * evening sets the clock, refreshes today's list, opens the page, rates notes through it and then
 * compares the figures. Ratings come from a fixed formula, so a failure repeats on the next run.
 * The notes rated poor are carried over to the next studied evening, which expects them to be due.
 */
import { expect, test, vi } from 'vitest';
import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { ReviewService } from '@/data/review/review_service';
import { MasteryLevel, masteryRules } from '@/models/mastery';
import { stepAt } from '@/models/review_ladder';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { newNote } from '@/testing/records';
import { testWorld } from '@/testing/test_world';
import { type ImmersiveReviewArguments, ImmersiveReviewController } from './immersive/immersive_review_controller';
import { reviewTimeline } from './plan/review_timeline';
import { ReviewController } from './review_controller';

/**
 * Unpacked before the table of answers, which uses the short names.
 */
const { poor, moderate, good, excellent } = MasteryLevel;
const minute = 60_000;
/**
 * Months count from 0, so 2 is March; the hour is 20:00 local time.
 */
const evening = (day: number) => new Date(2027, 2, day, 20);

/** Some notes are harder than others, and some evenings better. */
const answers = [good, poor, moderate, good, excellent, good, moderate, poor, excellent, good, good];
/**
 * Note 1 on day 1 gives 3 + 5 = 8, which is excellent. Neither 3 nor 5 shares a factor with the 11
 * answers, so a neighbouring note or day takes another place in the table.
 */
const answerOf = (noteId: number, day: number) => answers[(noteId * 3 + day * 5) % answers.length]!;

/**
 * A skipped day leaves the forgotten notes untouched: what was rated poor on day 8 is expected on
 * day 11.
 */
const skippedDays = [5, 9, 10];
/** Before the exam the student goes through all notes, due or not. */
const examDays = [11, 12];
/** On these the student stops early. */
const shortDays = [3, 7];

test('through two weeks all screens agree each evening, and what was forgotten comes back on the next', async () => {
  const world = await testWorld({ stores: true, now: new Date(2027, 2, 1, 19) });
  const service = await world.find(ReviewService).init();
  // The controller looks up ReviewService while it is constructed, so the world has to exist
  // first.
  const reviews = world.put(ReviewController, new ReviewController()) as ReviewController;
  const noteIds: number[] = [];
  for (let number = 1; number <= 8; number++) {
    const noteId = await world.find(NoteProvider).saveNote(newNote({ title: `笔记${number}` }));
    await service.startPlan(noteId);
    noteIds.push(noteId);
  }

  // The binding registers the controller for the new page, from whose scope it is then fetched.
  // Loading is asynchronous, so the notes may be read only after the wait.
  const openReview = async (given?: ImmersiveReviewArguments) => {
    const binding = (page: PageHandle) => {
      registry.put(ImmersiveReviewController, new ImmersiveReviewController(page, given));
    };
    const page = navigator.to({ view: () => null, binding }, { name: '/review_immersive' });
    const review = page.scope.find(ImmersiveReviewController);
    await vi.waitFor(() => expect(review.isLoading).toBe(false));
    return { page, review };
  };

  let forgotten: number[] = [];
  for (let day = 1; day <= 14; day++) {
    if (skippedDays.includes(day)) continue;
    world.now = evening(day);
    // The application goes to the background and returns, as between two evenings.
    for (const isInForeground of [false, true]) world.find(MemoryLifecycle).setInForeground(isInForeground);
    await service.refreshTodayReviewList();
    // Other notes may be due as well, so the list only has to contain the forgotten ones.
    expect(service.todayReviewList).toEqual(expect.arrayContaining(forgotten));

    const { page, review } = await openReview(examDays.includes(day) ? { noteIds } : undefined);
    const notes = review.immersiveNotes;
    // With eight notes on a short day the first six are rated. With one or none the negative end
    // of the slice still yields an empty list.
    const rated = notes.slice(0, notes.length - (shortDays.includes(day) ? 2 : 0)).map((note) => note.id!);
    for (const noteId of rated) {
      // Time moves on before each rating, so no two reviews share a moment.
      world.passTime(minute);
      await review.completeImmersiveReview(notes.find(({ id }) => id === noteId)!, answerOf(noteId, day));
    }
    forgotten = rated.filter((noteId) => answerOf(noteId, day) === poor);

    const left = notes.map((note) => note.id!).filter((noteId) => !rated.includes(noteId));
    const total = notes.length;
    // The page is expected to close by itself once nothing is left, also when nothing was due at
    // all.
    expect(page.isOpen).toBe(left.length > 0);
    expect(review.reviewedNotes).toHaveLength(rated.length);
    // Compares the order, too: the unrated notes keep the sequence the page showed.
    expect(service.todayReviewList).toEqual(left);
    expect(reviews.todayReviewCount).toBe(left.length);
    // Six of eight rated gives 0.75; an evening without notes counts as finished, 1.
    expect(reviews.reviewProgress).toBeCloseTo(total === 0 ? 1 : rated.length / total);
    if (total > 0) expect(service.dailySummary).toMatchObject({ reviewedCount: rated.length, totalCount: total });
    // After a short day the page is still open and must not reach into the next evening.
    page.close();

    for (const noteId of noteIds) {
      const health = service.getMemoryHealth(noteId)!;
      const states = reviewTimeline(health).flatMap(({ points }) => points.map(({ state }) => state));
      // A note left unrated shows exactly one overdue point in its timeline, a rated one none.
      expect(states.filter((state) => state === 'overdue')).toHaveLength(left.includes(noteId) ? 1 : 0);
      expect(service.isDone(noteId)).toBe(rated.includes(noteId));

      // Needs a review for all eight notes, so the first evening must already have brought them
      // all.
      const { masteryLevel, reviewDate } = health.reviewHistory.at(-1)!;
      // The duration is in seconds, so dividing by 60 gives minutes, the unit of the distance
      // below.
      const step = stepAt(health.reviewIntervals, health.progress.steps.length).toDuration() / 60;
      const distance = (health.nextReviewTime.getTime() - reviewDate.getTime()) / minute;
      // The last rating stretches or shortens the step: with a factor of 1.5, 1440 minutes would
      // become 2160.
      expect(distance).toBe(Math.round(step * masteryRules[masteryLevel].intervalFactor));
      // Nobody climbs higher within two weeks, however much is practised before the exam.
      expect(distance).toBeLessThanOrEqual(7 * 1.5 * 1440);
    }
  }
});
