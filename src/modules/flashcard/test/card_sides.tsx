/*
 * These are the two sides of a card in a test. The question side reports a tapped option, and the
 * caller keeps the choice and passes it to both sides as `chosen`. The answer side shows a verdict
 * on that choice, the text with its blanks filled, or the plain answer. `hasRightOption` steers
 * both sides, so a card that can't be judged neither takes a choice nor gets a verdict.
 */
import Cancel from '@mui/icons-material/Cancel';
import CheckCircle from '@mui/icons-material/CheckCircle';
import type { CSSProperties, ReactNode } from 'react';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { fillBlanks, shownKeywords } from '@/models/card_blanks';
import { type FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { OptimizedImage } from '@/widgets/images/optimized_image';
import { explanationOf, hasRightOption, isSameLetter } from '../card_choices';
import { CardOptions, CardQuestion } from '../card_view';
import styles from './card_sides.module.css';

const teal = 'light-dark(#00695c, #80cbc4)';

/** The badges of a test have colours of their own. */
const badges: Readonly<Record<FlashcardType, { name: string; color: string }>> = {
  [FlashcardType.fillInBlank]: { name: '填空题', color: 'light-dark(#3a59c7, #a9bcff)' },
  [FlashcardType.multipleChoice]: { name: '选择题', color: 'light-dark(#5e35b1, #b39ddb)' },
  [FlashcardType.questionAnswer]: { name: '问答题', color: teal },
  [FlashcardType.manualEntry]: { name: '图片题', color: teal },
};

const green = 'light-dark(#1b5e20, #81c784)';

/**
 * The colour goes in as a custom property, which `CSSProperties` doesn't know, hence the cast.
 */
const Badge = ({ color, children }: { color: string; children: ReactNode }) => (
  <span className={styles.badge} style={{ '--badge': color } as CSSProperties}>
    {children}
  </span>
);

interface QuestionSideProps {
  card: FlashcardModel;
  chosen: string;
  /**
   * An option is reported by its index, but `chosen` is compared with the answer as a letter, so
   * the caller has to turn one into the other.
   */
  onChoose: (index: number) => void;
}

/**
 * Without a right option there is no `onChoose`, and the options are there only to be read.
 */
export function QuestionSide({ card, chosen, onChoose }: QuestionSideProps) {
  const { name, color } = badges[card.type];
  return (
    <>
      <Badge color={color}>{name}</Badge>
      <Photo card={card} />
      <CardQuestion card={card} />
      <CardOptions card={card} chosen={chosen} onChoose={hasRightOption(card) ? onChoose : undefined} />
    </>
  );
}

/**
 * Whether there is a right option is asked before the kind. A multiple choice card without one
 * therefore ends in the last branch, with its options and its answer as text, instead of a verdict
 * that could only be wrong.
 */
export function AnswerSide({ card, chosen }: { card: FlashcardModel; chosen: string }) {
  return (
    <>
      <Badge color={green}>参考答案</Badge>
      {hasRightOption(card) ? (
        <SolvedChoice card={card} chosen={chosen} />
      ) : card.type === FlashcardType.fillInBlank ? (
        <FilledBlanks card={card} />
      ) : (
        <>
          <Photo card={card} />
          <CardOptions card={card} isSolved />
          {MarkdownStyleProvider.buildQuestionAnswerMarkdown(card.answer)}
        </>
      )}
    </>
  );
}

/** As wide as the card: it is there to be read, and a tap turns the card. */
const Photo = ({ card }: { card: FlashcardModel }) =>
  card.hasImage && <OptimizedImage imagePath={card.imagePath!} fit="contain" errorText="图片加载失败" />;

function SolvedChoice({ card, chosen }: { card: FlashcardModel; chosen: string }) {
  const isRight = isSameLetter(chosen, card.answer);
  // `data-right` is left out for a wrong answer, because React would write false as the text
  // "false", and a selector for the mere attribute would still match.
  return (
    <>
      <div className={styles.solved}>
        <CardQuestion card={card} />
      </div>
      <p className={styles.verdict} data-right={isRight || undefined}>
        {isRight ? <CheckCircle /> : <Cancel />}
        {isRight ? '回答正确' : '回答错误'}
      </p>
      <CardOptions card={card} chosen={chosen} isSolved />
      <Explanation card={card} />
    </>
  );
}

function FilledBlanks({ card }: { card: FlashcardModel }) {
  const { question } = card;
  // The filled text and the list below it use the same keywords, so an older card, whose words
  // come from its answer, shows the same ones in both places.
  const keywords = keywordsOf(card);
  return (
    <>
      {MarkdownStyleProvider.buildQuestionAnswerMarkdown(fillBlanks(question, keywords))}
      <p className={styles.label}>填空答案:</p>
      <ul className={styles.keywords}>
        {shownKeywords(question, keywords).map((keyword, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two blanks may hide the same word
          <li key={index}>{MarkdownStyleProvider.buildQuestionAnswerMarkdown(keyword, { style: {} })}</li>
        ))}
      </ul>
      <Explanation card={card} />
    </>
  );
}

function Explanation({ card }: { card: FlashcardModel }) {
  const text = explanationOf(card);
  // An empty text is returned as it is, and React draws nothing for it.
  return text && MarkdownStyleProvider.buildQuestionAnswerMarkdown(text);
}

/** Older cards name their words only in the answer. */
function keywordsOf({ blankKeywords, answer }: FlashcardModel): readonly string[] {
  // Keywords of the card's own win, and the answer is then not split at all.
  if (blankKeywords.length > 0) return blankKeywords;
  const words = answer.split(',').map((word) => word.trim());
  // Words are counted before the empty ones go: "a, b," splits into three and gives a and b. An
  // answer without a comma comes back whole and untrimmed, so one blank can hold a phrase with
  // spaces.
  return words.length > 1 ? words.filter(Boolean) : [answer];
}
