/*
 * Prepares 300 due notes in a browser database and puts functions into the window that open and
 * close a review of them and the popup about them. The services are registered before the pages
 * are shown, and the health records are saved before `reviews.init()` runs. The notes stay the
 * same throughout; a call chooses how many of them take part. Each opening has to be followed by
 * its closing, because the openings wait for elements that a page or popup left open would already
 * show.
 */
import { runInAction } from 'mobx';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { writeNoteRow } from '@/data/note/note_writes';
import { TagProvider } from '@/data/note/tag_provider';
import { MemoryHealthProvider } from '@/data/review/memory_health_provider';
import { ReviewService } from '@/data/review/review_service';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { MemoryHealth } from '@/models/memory_health';
import { NoteFormat, NoteModel } from '@/models/note_model';
import { openReviewStats } from '@/modules/review/bulb/review_stats_popup';
import { ImmersiveReviewController } from '@/modules/review/immersive/immersive_review_controller';
import { page } from '@/modules/review/immersive/immersive_review_page';
import { ReviewController } from '@/modules/review/review_controller';
import { AppLifecycle, BrowserLifecycle } from '@/platform/app_lifecycle';
import { MemoryBackStack } from '@/platform/back_stack';
import { BrowserDatabaseFactory } from '@/platform/database/browser_database';
import { AppFiles, MemoryFiles } from '@/platform/files';
import { MemoryPreferences, Preferences } from '@/platform/preferences';
import { nextFrame, showPages } from './phone_screen';

declare global {
  interface Window {
    /** Opens a review of so many notes and waits until the first one can be read. */
    openReview(count: number): Promise<void>;
    /** Is done when all of its notes are read. */
    closeReview(): Promise<void>;
    /** Opens the popup of the bulb with so many notes due, and waits until it has counted their subjects. */
    openStats(count: number): Promise<void>;
    closeStats(): Promise<void>;
  }
}

const paragraph = '物块与传送带共速的那一刻，摩擦力可能**突变**：大小、方向都要重新判断，$f = \\mu N$。\n\n';
const time = new Date();

const factory = registry.put(BrowserDatabaseFactory, new BrowserDatabaseFactory(), { permanent: true });
const files = registry.put(AppFiles, new MemoryFiles(), { permanent: true });
registry.put(Preferences, new MemoryPreferences(), { permanent: true });
registry.put(AppLifecycle, new BrowserLifecycle(), { permanent: true });
const notes = registry.put(NoteProvider, new NoteProvider(factory, files), { permanent: true });
const cards = registry.put(FlashcardProvider, new FlashcardProvider(factory, notes), { permanent: true });
registry.put(NoteSupplementProvider, new NoteSupplementProvider(factory, files, cards), { permanent: true });
const healthStore = new MemoryHealthProvider(factory);
const reviews = new ReviewService(healthStore);
registry.put(ReviewService, reviews, { permanent: true });
registry.put(ReviewController, new ReviewController(), { permanent: true });
const tags = await new TagProvider(factory).getTags();

const noteIds: number[] = [];
// The ids are collected in the order of writing, so that later the first `count` of them can be
// taken. The tags are dealt out in turn: with ten tags, the notes 1, 11 and 21 would share one.
await (await notes.ready).transaction(async (transaction) => {
  for (let number = 1; number <= 300; number++) {
    const content = `# 第${number}课\n\n${paragraph.repeat(180)}`;
    const fields = { title: `第${number}课`, content, format: NoteFormat.markdown, createTime: time, updateTime: time };
    const noteTags = [tags[number % tags.length]!];
    noteIds.push((await writeNoteRow(transaction, new NoteModel({ ...fields, tags: noteTags }))).id!);
  }
});
/**
 * Due from this moment on, so each of the 300 can be in a review.
 */
const records = new Map(noteIds.map((noteId) => [noteId, new MemoryHealth(noteId, { nextReviewTime: new Date() })]));
await healthStore.saveAllMemoryHealth(records);
await reviews.init();

// `openReview` goes to the page by this name, so the route has to be attached first.
navigator.attach([{ name: '/review_immersive', load: () => page }] as never, new MemoryBackStack());
showPages();

window.openReview = async (count) => {
  navigator.toNamed('/review_immersive', { arguments: { noteIds: noteIds.slice(0, count) } });
  // An article alone isn't enough: it has to hold a paragraph or a block with `data-md-id`, which
  // means that there is text to read.
  while (!document.querySelector('article p, article [data-md-id]')) await nextFrame();
};

window.closeReview = async () => {
  const review = navigator.topPage!;
  // Taken from the scope of the page on top, so the review has to be the topmost page when this is
  // called.
  const controller = review.scope.find(ImmersiveReviewController);
  // The first note can be read before the others are loaded. Waiting here keeps the rest of that
  // work out of the next opening.
  while (controller.isLoading) await nextFrame();
  // One more frame, so that what was loaded last is drawn before the articles are counted.
  await nextFrame();
  const drawn = document.querySelectorAll('article').length;
  // However many notes a review has, no more than three may be drawn at once. Otherwise the run
  // ends with an error instead of a time.
  if (drawn > 3) throw new Error(`${drawn} pages are drawn`);
  review.close();
  // The next `openReview` would take an article still on the screen for its own.
  while (document.querySelector('article')) await nextFrame();
};

window.openStats = async (count) => {
  // With a `count` of 3, the notes 0 to 2 were due an hour ago and the other 297 are due in an
  // hour. In a single action, observers react once and not 300 times.
  runInAction(() => {
    for (const [index, noteId] of noteIds.entries()) {
      reviews.getMemoryHealth(noteId)!.nextReviewTime = new Date(Date.now() + (index < count ? -1 : 1) * 3_600_000);
    }
  });
  // Not awaited: the first list item in the dialog is the sign that the subjects are counted.
  void openReviewStats();
  while (!document.querySelector('[role=dialog] li')) await nextFrame();
};

window.closeStats = async () => {
  await navigator.back();
  // A dialog that is still there would end the wait of the next `openStats` too early.
  while (document.querySelector('[role=dialog]')) await nextFrame();
};
