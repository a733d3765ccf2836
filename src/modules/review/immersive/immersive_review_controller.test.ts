/*
 * Tests the controller of the immersive review without drawing its page. Each test starts with
 * four stored notes and opens reviews through the navigator, as the controller needs the handle of
 * its page to close it and to know when it can be read. The tests cover which notes are chosen,
 * where a rating leads, how the current note survives changes, and what is measured or kept.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { EventService, type ReviewProgressEvent } from '@/core/event_service';
import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { MemoryHealthProvider } from '@/data/review/memory_health_provider';
import { ReviewService } from '@/data/review/review_service';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { MasteryLevel } from '@/models/mastery';
import { MemoryHealth } from '@/models/memory_health';
import { ReviewRecord } from '@/models/review_ladder';
import { newNote } from '@/testing/records';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { ReviewController } from '../review_controller';
import { type ImmersiveReviewArguments, ImmersiveReviewController } from './immersive_review_controller';
import { getLastReviewTimeDescription } from './review_times';

const { good, poor } = MasteryLevel;
let world: TestWorld;
let notes: NoteProvider;
let service: ReviewService;
let page: PageHandle;

beforeEach(async () => {
  world = await testWorld({ stores: true, expectedErrors: /磁盘/ });
  notes = world.find(NoteProvider);
  service = await world.find(ReviewService).init();
  world.put(ReviewController, new ReviewController());
  // The notes are saved one after the other into new stores, so the tests can call them by the ids
  // 1 to 4.
  for (const title of ['一', '二', '三', '四']) await notes.saveNote(newNote({ title }));
});

const makeDue = async (...noteIds: number[]) => {
  for (const noteId of noteIds) await world.find(ReviewController).addNoteToImmediateReviewList(noteId);
};

/**
 * Each call opens a further page and leaves the earlier ones open. The variable page refers to the
 * latest.
 */
async function openReview(given?: ImmersiveReviewArguments): Promise<ImmersiveReviewController> {
  // The controller is registered while the page is being opened, so it belongs to that page's
  // scope and is found there below.
  const binding = (handle: PageHandle) => {
    registry.put(ImmersiveReviewController, new ImmersiveReviewController(handle, given));
  };
  page = navigator.to({ view: () => null, binding }, { name: '/review_immersive' });
  const review = page.scope.find(ImmersiveReviewController);
  // Loading starts with the controller and ends later; before that the list of notes can't be
  // judged.
  await vi.waitFor(() => expect(review.isLoading).toBe(false));
  return review;
}
const titles = (review: ImmersiveReviewController) => review.immersiveNotes.map(({ title }) => title).join('');

test('a review shows the notes due, those of a group, or one note before all that are due', async () => {
  await makeDue(1, 2);
  // Note 1 stays in the plan but no longer exists, so a review has to pass over it.
  await notes.deleteNote(1);
  expect(titles(await openReview())).toBe('二');
  // The order given is kept, and the deleted note is dropped from the middle.
  expect(titles(await openReview({ noteIds: [4, 1, 3] }))).toBe('四三');
  // Note 3 isn't due but was asked for, so it leads. Note 2 follows as the one still due.
  expect(titles(await openReview({ noteId: 3 }))).toBe('三二');
  // When the note asked for is gone, the notes due don't take its place.
  expect(titles(await openReview({ noteId: 1 }))).toBe('');
  expect(titles(await openReview({ noteIds: [1] }))).toBe('');
  expect(navigator.snackbars.map(({ message }) => message)).toEqual(['没有找到可复习的笔记']);

  // One failure only: the same controller must recover on its second load.
  vi.spyOn(notes, 'getNotesByIds').mockRejectedValueOnce(new Error('磁盘'));
  const review = await openReview();
  expect(review.hasFailed).toBe(true);
  await review.loadImmersiveNotes();
  expect(review).toMatchObject({ hasFailed: false, immersiveNotes: [{ title: '二' }] });
});

test('a rating is that of its note, leads on from it, and ends the review after the last one', async () => {
  const events: unknown[] = [];
  world.find(EventService).stream.subscribe((event) => events.push((event as ReviewProgressEvent).reviewedNoteIds));
  const review = await openReview({ noteIds: [1, 2, 3] });
  const [one, two, three] = review.immersiveNotes;
  expect(await review.completeImmersiveReview(one!, good)).toBe(true);
  expect(review.currentNote).toBe(two);

  // The student turns to the last note while the rating is being stored.
  const rating = review.completeImmersiveReview(two!, poor);
  // Places count from zero, so this is the third note. The rating of the second, still being
  // stored, must neither move the review on from there nor close the page.
  review.switchToNote(2);
  await rating;
  expect([review.currentNote, page.isOpen]).toEqual([three, true]);
  await review.completeImmersiveReview(three!, good);
  expect(page.isOpen).toBe(false);
  // Each event carries all notes reviewed so far in this review, not just the latest, with the ids
  // as strings. The wait allows for events that arrive after the rating.
  await vi.waitFor(() => expect(events).toEqual([['1'], ['1', '2'], ['1', '2', '3']]));

  // None of them was in the plan before.
  const stored = await world.find(MemoryHealthProvider).getAllMemoryHealth();
  // Rating a note without a record creates one. The poor rating must be found with the second
  // note, although the third was on screen when it was stored.
  expect([...stored.values()].map(({ reviewHistory }) => reviewHistory[0]?.masteryLevel)).toEqual([good, poor, good]);
});

test('the note on screen stays there while others change, come or go', async () => {
  const review = await openReview({ noteIds: [1, 2, 3] });
  // Shows note 2, the middle one of three.
  review.switchToNote(1);
  await notes.updateNote(2, (note) => note.copyWith({ title: '新' }));
  // The note before the current one goes, which moves note 2 from place 1 to place 0. A controller
  // that held on to the place would now show 三.
  await notes.deleteNote(1);
  await vi.waitFor(() => expect(titles(review)).toBe('新三'));
  expect(review.currentNote?.title).toBe('新');
  // When the current note itself is deleted, the one after it takes over.
  await notes.deleteNote(2);
  await vi.waitFor(() => expect(review.currentNote?.title).toBe('三'));
  await notes.deleteNote(3);
  await vi.waitFor(() => expect(review.currentNote).toBeNull());
});

test('reading is measured from the first note on, and only while it can be read', async () => {
  // Date and performance are faked along with the timers, so whichever clock measures the reading
  // moves with them.
  vi.useFakeTimers({ toFake: ['Date', 'performance', 'setTimeout', 'setInterval', 'clearTimeout', 'clearInterval'] });
  const review = await openReview({ noteIds: [1, 2] });
  vi.advanceTimersByTime(200_000);
  // A second page covers the review for 300 seconds, in which nothing can be read.
  const cover = navigator.to({ view: () => null });
  vi.advanceTimersByTime(300_000);
  cover.close();
  vi.advanceTimersByTime(100_000);
  await review.completeImmersiveReview(review.currentNote!, good);
  const seconds = service.getMemoryHealth(1)!.reviewDuration;
  // Readable were 200 and 100 seconds. Counting the covered time as well would give about 600, so
  // the upper bound catches that, while the lower one shows that both readable stretches count.
  expect(seconds).toBeGreaterThan(280);
  expect(seconds).toBeLessThanOrEqual(300);
});

test('a thought is kept with the note on screen, or said not to be', async () => {
  const review = await openReview({ noteIds: [2] });
  const ideas = world.find(NoteSupplementProvider);
  expect(await review.saveThought(' 为什么？')).not.toBeNull();
  // The text is kept as typed, with its leading space.
  expect(await ideas.getNoteInspirations(2)).toMatchObject([{ category: 'noteIdea', content: ' 为什么？' }]);
  // The provider reports a failure by null instead of throwing, and the controller has to pass
  // that on.
  vi.spyOn(ideas, 'saveInspiration').mockResolvedValueOnce(null);
  expect(await review.saveThought('再想想')).toBeNull();
});

test('the menu shows itself on the first three visits; titles keep their size', async () => {
  const review = await openReview({ noteIds: [1] });
  expect(review.showBottomMenu).toBe(true);
  // Nine steps end at 32. The fourth visit, with a new controller, starts with the same size, so
  // it was stored.
  for (let size = 0; size < 9; size++) review.increaseFontSize();
  expect(review.fontSize).toBe(32);
  // The second and third visits only use up the count; the menu stays away on the fourth.
  await openReview();
  await openReview();
  expect(await openReview()).toMatchObject({ showBottomMenu: false, fontSize: 32 });
});

// The first two rows tell calendar days apart, the others show that larger units are cut: 8 days
// are one week, 45 days one month, 400 days one year.
test.each([
  [0.1, '今天'],
  [0.9, '昨天'],
  [6, '6天前'],
  [8, '1周前'],
  [45, '1个月前'],
  [400, '1年前'],
])('a review %d days ago reads %s', (days, text) => {
  // Seen from noon, 0.1 days earlier is 9:36 on the same day, and 0.9 days earlier is 14:24 on the
  // day before. That reads as yesterday although less than 24 hours have passed.
  world.now = new Date(2027, 2, 1, 12);
  const time = new Date(world.now.getTime() - days * 86_400_000);
  const reviewed = new MemoryHealth(1, { reviewHistory: [new ReviewRecord(good, time, 0)] });
  expect(getLastReviewTimeDescription(reviewed)).toBe(text);
});
