import Cancel from '@mui/icons-material/Cancel';
import CheckCircle from '@mui/icons-material/CheckCircle';
import type { CSSProperties, ReactNode } from 'react';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { hideKeywords } from '@/models/card_blanks';
import { type FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { isRightLetter, isSameLetter, optionLetter, shownAnswer } from './card_choices';
import styles from './card_view.module.css';

const questionStyle: CSSProperties = { fontSize: '1rem', fontWeight: 500, lineHeight: 1.5 };
const optionStyle: CSSProperties = { fontSize: '0.9375rem', lineHeight: 1.5 };
const answerStyle: CSSProperties = { fontSize: '0.9375rem', lineHeight: 1.6 };

const answerLabels: Partial<Record<FlashcardType, string>> = {
  [FlashcardType.fillInBlank]: '填空答案：',
  [FlashcardType.multipleChoice]: '正确答案：',
};

const markdown = (text: string, style: CSSProperties) =>
  MarkdownStyleProvider.buildQuestionAnswerMarkdown(text, { style });

interface CardViewProps {
  card: FlashcardModel;
  number: number;
  /** Stands below the question. */
  picture?: ReactNode;
  /** Buttons at the card's end. */
  actions?: ReactNode;
}

/** A flashcard with everything on it: question, options and answer. */
export function CardView({ card, number, picture, actions }: CardViewProps) {
  return (
    <CardFrame actions={actions}>
      <CardQuestion card={card} number={number} />
      {picture}
      <CardOptions card={card} />
      <CardAnswer card={card} />
    </CardFrame>
  );
}

/** The question, with its blanks hidden wherever their words still stand. */
export function CardQuestion({ card, number }: { card: FlashcardModel; number?: number }) {
  return (
    <div className={styles.question}>
      {number !== undefined && <CardNumber number={number} />}
      {markdown(hideKeywords(card.question, card.blankKeywords), questionStyle)}
    </div>
  );
}

interface CardOptionsProps {
  card: FlashcardModel;
  /** Marks what is right. */
  isSolved?: boolean;
  /** The letter that the student chose; marked as wrong where the card is solved and it is not the right one. */
  chosen?: string;
  /** Lets the student choose. */
  onChoose?: (index: number) => void;
}

/** The options of a choice card in their order; nothing for other cards. */
export function CardOptions({ card, isSolved, chosen = '', onChoose }: CardOptionsProps) {
  if (card.options.length === 0) return null;
  const markOf = (letter: string) => {
    if (isSolved && isRightLetter(letter, card)) return 'right';
    if (isSameLetter(letter, chosen)) return isSolved ? 'wrong' : 'chosen';
  };
  return (
    <ol className={styles.options}>
      {card.options.map((option, index) => {
        const letter = optionLetter(index);
        const mark = markOf(letter);
        const content = (
          <>
            <span className={styles.letter}>{letter}</span>
            {markdown(option, optionStyle)}
            {mark === 'right' && <CheckCircle titleAccess="正确答案" />}
            {mark === 'wrong' && <Cancel titleAccess="我的答案" />}
          </>
        );
        return (
          <li key={letter} data-mark={mark}>
            {onChoose ? (
              <button type="button" className="touch" aria-pressed={mark === 'chosen'} onClick={() => onChoose(index)}>
                {content}
              </button>
            ) : (
              content
            )}
          </li>
        );
      })}
    </ol>
  );
}

/** The box with the answer. Some lists name it in other words. */
export function CardAnswer({ card, label = answerLabels[card.type] ?? '' }: { card: FlashcardModel; label?: string }) {
  return (
    <div className={styles.answer} data-marked={card.type === FlashcardType.multipleChoice || undefined}>
      {markdown(`${label}${shownAnswer(card)}`, answerStyle)}
    </div>
  );
}

/** The ground of a card in a list, with its buttons at the end. */
export function CardFrame({ children, actions }: { children: ReactNode; actions?: ReactNode }) {
  return (
    <article className={styles.card}>
      {children}
      {actions && <footer className={styles.actions}>{actions}</footer>}
    </article>
  );
}

export const CardNumber = ({ number }: { number: number }) => <span className={styles.number}>{number}</span>;
