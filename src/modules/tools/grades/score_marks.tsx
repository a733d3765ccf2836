import type { CSSProperties } from 'react';
import { ExamTypes } from '@/models/exam_type';
import { formatScore, type ScoreModel } from '@/models/score_model';
import { colorOfScore, examTypeColors } from './score_colors';
import styles from './score_marks.module.css';

const tinted = (color: string) => ({ '--tint': color }) as CSSProperties;

/** What kind of exam it was. */
export function ExamTypeChip({ score: { examType } }: { score: ScoreModel }) {
  return (
    <span className={styles.chip} style={tinted(examTypeColors[examType])}>
      {ExamTypes.label(examType)}
    </span>
  );
}

interface ScoreTextProps {
  score: ScoreModel;
  isHidden: boolean;
  /** Stands below the score, and is hidden with it. */
  hasPercentage?: boolean;
}

/** The points reached, in the colour that tells how good they are. */
export function ScoreText({ score, isHidden, hasPercentage }: ScoreTextProps) {
  if (isHidden) return <span className={styles.hidden}>***</span>;
  return (
    <span className={styles.score} style={tinted(colorOfScore(score))}>
      {formatScore(score.score)}
      {hasPercentage && <small>{score.percentage.toFixed(1)}%</small>}
    </span>
  );
}
