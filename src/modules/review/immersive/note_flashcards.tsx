/*
 * Fetches the flashcards of a note and shows them on a detail page, whose start button replaces
 * that page with a test. A busy dialog covers the loading. An empty result or a failure ends in a
 * message at the bottom of the screen instead of a page.
 */
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { tellFailure } from '@/core/tell_failure';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { openFlashcardTest } from '@/modules/flashcard/test/open_test';
import { showBusy } from '@/widgets/dialogs';

const atBottom = { position: 'bottom', duration: 2000 } as const;

/** Opens the saved cards of the note, from which its test begins. */
export async function showNoteFlashcards(noteId: number): Promise<void> {
  const busy = showBusy('正在加载题卡...');
  try {
    // The page's module is loaded on demand, side by side with the cards. If either fails, the
    // pair rejects and the catch below reports it.
    const [cards, { FlashcardDetailPage }] = await Promise.all([
      registry.find(FlashcardProvider).getNoteFlashcards(noteId),
      import('@/modules/flashcard/cards/flashcard_detail_page'),
    ]);
    if (cards.length === 0) {
      navigator.snackbar('无题卡', '当前笔记没有题卡', atBottom);
      return;
    }
    const page = navigator.to(
      {
        view: () => (
          <FlashcardDetailPage
            cards={cards}
            title="复习题卡"
            onStartTest={(current) => {
              // The card page goes first, so that the test opens in its place and not on top of
              // it.
              page.close();
              openFlashcardTest({ cards: current, noteId });
            }}
          />
        ),
      },
      { name: 'FlashcardDetailPage', transition: 'slide-left' },
    );
  } catch (error) {
    tellFailure('加载失败', '无法加载题卡: ', error, atBottom);
  } finally {
    // Runs after the early return for an empty list as well, so the busy dialog goes away on each
    // path.
    busy.close();
  }
}
