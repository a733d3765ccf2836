import type { OverlayHandle } from '@/core/navigator';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import type { FlashcardModel } from '@/models/flashcard_model';
import { shownAnswer } from '../card_choices';
import { CardPhoto } from '../card_photo';
import { CardOptions } from '../card_view';
import { showFlashcardDetailBottomSheet } from './flashcard_detail_bottom_sheet';

/** Opens the sheet with the whole card: its photo, the question as it is stored, all options, and the answer. */
export function showCardDetail(card: FlashcardModel, color: string, title?: string): OverlayHandle {
  const markdown = MarkdownStyleProvider.buildQuestionAnswerMarkdown;
  const question = (
    <>
      <CardPhoto card={card} />
      {markdown(card.question)}
      <CardOptions card={card} isSolved />
    </>
  );
  return showFlashcardDetailBottomSheet(card, {
    getTypeColor: () => color,
    question,
    answer: markdown(shownAnswer(card)),
    title,
  });
}
