/*
 * Fills a browser database with 20,000 flashcards, shows the application's pages, and puts two
 * functions into the window that open and close the mistake book. The functions come last, after
 * the rows, the first filling and the formula renderer, because `withPage` takes `openBook` in the
 * window as the sign that the page is ready. Each closing also fills the book for the next
 * opening, so the two have to be called in turns.
 */
import { when } from 'mobx';
import { NavigationController } from '@/core/navigation_controller';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { MistakeBookProvider } from '@/data/supplement/mistake_book_provider';
import { MistakeBookController } from '@/modules/flashcard/mistakes/mistake_book_controller';
import { page } from '@/modules/flashcard/mistakes/mistake_book_page';
import { BrowserDatabaseFactory } from '@/platform/database/browser_database';
import { MemoryFiles } from '@/platform/files';
import { loadFormulaRenderer } from '@/widgets/katex/formula';
import { nextFrame, showPages } from './phone_screen';

declare global {
  interface Window {
    /** Opens the book as on its first visit, until its first cards are drawn. */
    openBook(): Promise<void>;
    /** Is done when all of its cards are read; the next book has so many. */
    closeBook(count: number, next: number): Promise<void>;
  }
}

const cards = 20_000;
const factory = new BrowserDatabaseFactory();
const notes = new NoteProvider(factory, new MemoryFiles());
const store = new FlashcardProvider(factory, notes);
const permanent = { permanent: true };
registry.put(FlashcardProvider, store, permanent);
registry.put(MistakeBookProvider, new MistakeBookProvider(factory, store), permanent);
registry.put(NavigationController, {} as never, permanent);

const database = await store.ready;
await database.rawInsert(
  `INSERT INTO Note (id, title, content, format, create_time, update_time) VALUES (1, '', '', '', ?1, ?1)`,
  ['2027-01-01T00:00:00.000'],
);
/** Written by SQLite itself: one statement for each row would take half a minute. */
await database.rawInsert(
  `WITH RECURSIVE numbers (number) AS (SELECT 1 UNION ALL SELECT number + 1 FROM numbers WHERE number < ${cards})
   INSERT INTO Flashcard (id, note_id, type, question, answer, options, blank_keywords, tags, error_attributions,
     create_time, update_time, subject_tag_id, mistake_count)
   SELECT number, 1, number % 3, '已知函数$f(x)=\\frac{x^{' || number || '}}{2}+\\sqrt{x}$，求它的导数。', 'B',
     iif(number % 3 = 1, '["增函数","减函数"]', '[]'), '[]', '[]',
     '[{"type":"other","comment":"","timestamp":"2027-01-01T00:00:00.000"}]', time, time, 1 + number % 11, 1
   FROM (SELECT number, strftime('%Y-%m-%dT%H:%M:%S.000', 1.8e9 + number * 60, 'unixepoch') AS time FROM numbers)`,
);
/**
 * The step is 20,000 / `count`: 2,000 cards are the ids 10, 20, 30 and so on, 20 cards are 1000,
 * 2000 and so on. As each row is set to 1 or 0, nothing of the former filling stays. `count` has
 * to divide 20,000, since `closeBook` waits for exactly that many records.
 */
const fillBook = (count: number) =>
  database.execute(`UPDATE Flashcard SET is_in_mistake_book = (id % ${cards / count} = 0)`);
await fillBook(2000);

const host = showPages();
navigator.to({ view: () => null });
// Awaited here so that loading the renderer is no part of an opening.
await loadFormulaRenderer();

window.openBook = async () => {
  navigator.to(page as never);
  while (!host.querySelector('article')) await nextFrame();
};

window.closeBook = async (count, next) => {
  // Looked up while the controller is still registered, as it is removed below. The book opens
  // before it has read its cards to the end, and refilling the table during that would mix two
  // counts.
  const { pages } = registry.find(MistakeBookController).list;
  await when(() => pages.records.length === count && !pages.isLoading);
  navigator.topPage!.close();
  registry.remove(MistakeBookController);
  await fillBook(next);
  // An article left over would end the loop of `openBook` at once.
  while (host.querySelector('article')) await nextFrame();
};
