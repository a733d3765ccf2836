import { navigator, type PageHandle } from '@/core/navigator';
import type { FlashcardModel } from '@/models/flashcard_model';

export interface FlashcardTest {
  /** In the order of the test. What the test changes on a card, the caller's object shows, too. */
  cards: readonly FlashcardModel[];
  /** The note that all cards belong to: time and result of the test count for its review. */
  noteId?: number;
  /** The library's tests offer no review at their end. */
  fromCardLibrary?: boolean;
}

/** The one way into a test. */
export function openFlashcardTest(test: FlashcardTest): PageHandle {
  return navigator.to(async () => (await import('./flashcard_test_page')).page, {
    name: 'FlashcardTestPage',
    arguments: test,
    transition: 'slide-left',
    duration: 300,
  });
}
