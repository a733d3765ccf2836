/*
 * Loads the test page on demand and opens it with the given test as its arguments, returning the
 * page's handle.
 */
import { navigator, type PageHandle } from '@/core/navigator';
import type { FlashcardTest } from './flashcard_test_controller';

/** The one way into a test. */
export function openFlashcardTest(test: FlashcardTest): PageHandle {
  return navigator.to(async () => (await import('./flashcard_test_page')).page, {
    name: 'FlashcardTestPage',
    arguments: test,
    transition: 'slide-left',
    duration: 300,
  });
}
