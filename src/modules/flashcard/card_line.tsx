import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { truncateMarkdown } from '@/markdown_text/truncate_markdown';
import { hideKeywords } from '@/models/card_blanks';
import type { FlashcardModel } from '@/models/flashcard_model';
import styles from './card_line.module.css';

/** A card's question on one line, cut where the line ends. */
export function CardLine({ card }: { card: FlashcardModel }) {
  const question = truncateMarkdown(hideKeywords(card.question, card.blankKeywords).trim(), 200);
  return (
    <div className={styles.line}>{MarkdownStyleProvider.buildQuestionAnswerMarkdown(question, { style: {} })}</div>
  );
}
