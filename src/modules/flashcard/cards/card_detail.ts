import type { OverlayHandle } from '@/core/navigator';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { shownAnswer } from '@/models/card_choices';
import type { FlashcardModel } from '@/models/flashcard_model';
import { showFlashcardDetailBottomSheet } from './flashcard_detail_bottom_sheet';

/** Opens the sheet with the card's question, as it is stored, and its answer. */
export function showCardDetail(card: FlashcardModel, color: string, title?: string): OverlayHandle {
  const markdown = MarkdownStyleProvider.buildQuestionAnswerMarkdown;
  const [question, answer] = [markdown(card.question), markdown(shownAnswer(card))];
  return showFlashcardDetailBottomSheet(card, { getTypeColor: () => color, question, answer, title });
}
