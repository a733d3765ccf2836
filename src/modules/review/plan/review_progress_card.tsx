/*
 * Shows a note's progress as a row of dots, one for each step of its ladder, with the time of the
 * next review below. The dots follow the steps climbed at present, and their states are the same
 * ones that the timeline uses. A separate observer asks the review controller for the planned and
 * the actual next review and adds a line when they differ enough. The start button appears only if
 * the caller passes a handler.
 */
import ArrowDownward from '@mui/icons-material/ArrowDownward';
import ArrowUpward from '@mui/icons-material/ArrowUpward';
import Schedule from '@mui/icons-material/Schedule';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { clock, daysBetween } from '@/base/clock';
import { observeMinutes } from '@/core/today';
import type { MemoryHealth } from '@/models/memory_health';
import { FigureCard } from '@/widgets/figures';
import { useService } from '@/widgets/navigation/page_context';
import { masteryColors } from '../mastery_colors';
import { ReviewController } from '../review_controller';
import styles from './review_progress_card.module.css';
import type { PointState } from './review_timeline';
import { compareWithPlan, formatPlannedTime } from './review_times';

interface ProgressCardProps {
  memoryHealth: MemoryHealth;
  /** Without it the card has no button. */
  onStartReview?: () => void;
}

/** How far the note has come in its plan, and when it is due. */
export const ReviewProgressCard = observer(({ memoryHealth, onStartReview }: ProgressCardProps) => {
  observeMinutes();
  // Read once for the whole render, so that the word 今天 and the formatted time agree on what today
  // is. On the same day the time has no date, and 今天 stands in its place.
  const now = clock.now();
  const { reviewIntervals, nextReviewTime, isDue, masteryLevel, masteryLevelText } = memoryHealth;
  // Steps and not reviews: after a poor rating the note goes back down, and dots that were done
  // become open again.
  const climbed = memoryHealth.progress.steps.length;
  // At most one dot is overdue, the one right after the climbed steps. With 3 climbed and the note
  // due, dots 0 to 2 are done, 3 is overdue and the rest are upcoming. With the whole ladder
  // climbed there is no such dot, even when the note is due.
  const stateOf = (index: number): PointState =>
    index < climbed ? 'done' : isDue && index === climbed ? 'overdue' : 'upcoming';
  return (
    <FigureCard
      title="复习进度"
      action={
        onStartReview && (
          <Button size="small" onClick={onStartReview}>
            开始复习
          </Button>
        )
      }
    >
      <div className={styles.progress}>
        {reviewIntervals.map((_, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a dot is its place
          <i key={index} className={styles.dot} data-state={stateOf(index)} />
        ))}
        <span>
          {climbed}/{reviewIntervals.length}
        </span>
      </div>
      <p className={styles.next}>
        <Schedule />
        下次复习：{daysBetween(now, nextReviewTime) === 0 && '今天 '}
        {formatPlannedTime(nextReviewTime, now)}
        <span className={styles.level} style={{ '--level': masteryColors[masteryLevel] } as CSSProperties}>
          {masteryLevelText}
        </span>
      </p>
      <PlanComparison noteId={memoryHealth.noteId} />
      <p className={styles.legend}>
        {legend.map(([state, text]) => (
          <span key={state}>
            <i className={styles.dot} data-state={state} />
            {text}
          </span>
        ))}
      </p>
    </FigureCard>
  );
});

/**
 * The first entries are the values of data-state, so the legend's dots take their look from the
 * same styles as the dots above.
 */
const legend = [
  ['done', '已完成'],
  ['overdue', '待复习'],
  ['upcoming', '未来计划'],
] as const;

/**
 * Compares the date by the ladder with the date that really applies. If the ladder says 30 minutes
 * from now and the actual review comes in 45, the line reads 较原计划延后15分钟.
 */
const PlanComparison = observer(({ noteId }: { noteId: number }) => {
  const reviews = useService(ReviewController);
  const planned = reviews.getPlannedNextReviewTime(noteId);
  const actual = reviews.getDynamicNextReviewTime(noteId);
  // Either time can be missing, for a note without a plan, and compareWithPlan gives null up to
  // ten minutes; in each case nothing is drawn.
  const comparison = planned && actual && compareWithPlan(planned, actual);
  if (!comparison) return null;
  return (
    <p className={styles.comparison} data-earlier={comparison.isEarlier || undefined}>
      {comparison.isEarlier ? <ArrowDownward /> : <ArrowUpward />}
      {comparison.text}
    </p>
  );
});
