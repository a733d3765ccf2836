/*
 * Draws the parts around a test: the rating buttons and progress bar while it runs, then the
 * figures and the list of wrong cards. The components keep no state. They draw what their props
 * give them and report taps through callbacks, so counting and judging stay with the caller.
 */
import CheckCircle from '@mui/icons-material/CheckCircle';
import PriorityHigh from '@mui/icons-material/PriorityHigh';
import Button from '@mui/material/Button';
import type { FlashcardModel } from '@/models/flashcard_model';
import { MasteryLevel } from '@/models/mastery';
import { CardLine } from '../card_line';
import styles from './test_panels.module.css';

interface TestEvaluationPanelProps {
  card: FlashcardModel;
  /**
   * Receives poor or good from the two buttons. The test controller takes good as known, but still
   * counts a choice card as wrong if the chosen letter is not the right one.
   */
  onRate: (level: MasteryLevel) => void;
  onAnalysis: (card: FlashcardModel) => void;
}

/** Stays below every card, from the start. */
export function TestEvaluationPanel({ card, onRate, onAnalysis }: TestEvaluationPanelProps) {
  return (
    <footer className={styles.evaluation}>
      <Button onClick={() => onAnalysis(card)}>试题分析</Button>
      <Button variant="contained" className={styles.poor} onClick={() => onRate(MasteryLevel.poor)}>
        不会
      </Button>
      <Button variant="contained" className={styles.good} onClick={() => onRate(MasteryLevel.good)}>
        会了
      </Button>
    </footer>
  );
}

/** The part of the cards that is rated: the one on the screen is not. */
export function TestProgressBar({ current, total }: { current: number; total: number }) {
  // With three cards, the second one has current 1 and fills a third of the bar; on the last card
  // it stands at two thirds. A progress element needs a max above zero, hence at least 1 for an
  // empty test.
  return <progress className={styles.progress} aria-label="测试进度" value={current} max={Math.max(1, total)} />;
}

interface TestResultStatsCardProps {
  questionCount: number;
  correctCount: number;
  incorrectCount: number;
  /** From 0 to 1. */
  accuracy: number;
}

export function TestResultStatsCard(props: TestResultStatsCardProps) {
  const { questionCount, correctCount, incorrectCount, accuracy } = props;
  // The labels double as React keys below, so they must differ from each other. Accuracy becomes a
  // percentage with one decimal: two right out of three is 0.666… and shows as 66.7%.
  const numbers = [
    { label: '题目总数', value: questionCount, color: 'light-dark(#3f51b5, #9fa8da)' },
    { label: '正确数量', value: correctCount, color: 'light-dark(#2e7d32, #81c784)' },
    { label: '错误数量', value: incorrectCount, color: 'var(--mui-palette-error-main)' },
    { label: '正确率', value: `${(accuracy * 100).toFixed(1)}%`, color: 'light-dark(#7b1fa2, #ce93d8)' },
  ];
  return (
    <dl className={styles.stats}>
      {numbers.map(({ label, value, color }) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd style={{ color }}>{value}</dd>
        </div>
      ))}
    </dl>
  );
}

/** What the wrong cards ask, in the order of the test. */
export function KnowledgeGapsSection({ incorrectCards }: { incorrectCards: readonly FlashcardModel[] }) {
  if (incorrectCards.length === 0) {
    return (
      <div className={styles.noGaps}>
        <CheckCircle />
        <strong>恭喜你！</strong>
        你已全部掌握这些知识点
      </div>
    );
  }
  return (
    <section className={styles.gaps}>
      <h2>需要加强的知识点</h2>
      <ul>
        {incorrectCards.map((card, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a card may stand in a test twice
          <li key={index} className={styles.gap}>
            <PriorityHigh />
            <CardLine card={card} />
          </li>
        ))}
      </ul>
    </section>
  );
}
