import { markdownToPlainText } from '@/markdown_text/markdown_plain_text';
import { truncateMarkdown } from '@/markdown_text/truncate_markdown';
import { hideKeywords } from '@/models/card_blanks';
import type { FlashcardModel } from '@/models/flashcard_model';
import styles from './card_line.module.css';

/**
 * A card's question on one line, cut where the line ends. It is plain text: of a formula, browsers would still paint the
 * exponents and fractions behind the cut.
 */
export function CardLine({ card }: { card: FlashcardModel }) {
  const question = truncateMarkdown(hideKeywords(card.question, card.blankKeywords).trim(), 200);
  return (
    <div translate="no" className={styles.line}>
      {markdownToPlainText(question)}
    </div>
  );
}
