import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { hideKeywords } from '@/models/card_blanks';
import type { FlashcardModel } from '@/models/flashcard_model';
import styles from './card_line.module.css';

/** A card's question on one line, cut where the line ends. */
export function CardLine({ card }: { card: FlashcardModel }) {
  const question = hideKeywords(card.question, card.blankKeywords).trim();
  return (
    <div className={styles.line}>{MarkdownStyleProvider.buildQuestionAnswerMarkdown(question, { style: {} })}</div>
  );
}
