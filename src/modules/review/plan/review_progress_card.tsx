import ArrowDownward from '@mui/icons-material/ArrowDownward';
import ArrowUpward from '@mui/icons-material/ArrowUpward';
import Schedule from '@mui/icons-material/Schedule';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { clock, daysBetween } from '@/base/clock';
import { today } from '@/core/today';
import type { MemoryHealth } from '@/models/memory_health';
import { FigureCard } from '@/widgets/figures';
import { useService } from '@/widgets/navigation/page_context';
import { masteryColors } from '../mastery_colors';
import { ReviewController } from '../review_controller';
import { plannedReviewTimes } from './planned_review_times';
import styles from './review_progress_card.module.css';
import { compareWithPlan, formatPlannedTime } from './review_times';

interface ProgressCardProps {
  memoryHealth: MemoryHealth;
  /** Without it the card has no button. */
  onStartReview?: () => void;
}

/** How far the note has come in its plan, and when it is due. */
export const ReviewProgressCard = observer(({ memoryHealth, onStartReview }: ProgressCardProps) => {
  // Another day, and the return to the application, draw the card anew.
  void today.key;
  const now = clock.now();
  const { reviewHistory, reviewIntervals, nextReviewTime, masteryLevel, masteryLevelText } = memoryHealth;
  const stateOf = (time: Date, index: number) =>
    index < reviewHistory.length ? 'done' : time < now ? 'overdue' : 'upcoming';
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
        {plannedReviewTimes(memoryHealth).map((time, index) => (
          <i key={time.getTime()} className={styles.dot} data-state={stateOf(time, index)} />
        ))}
        <span>
          {reviewHistory.length}/{reviewIntervals.length}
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

const legend = [
  ['done', '已完成'],
  ['overdue', '待复习'],
  ['upcoming', '未来计划'],
] as const;

const PlanComparison = observer(({ noteId }: { noteId: number }) => {
  const reviews = useService(ReviewController);
  const planned = reviews.getPlannedNextReviewTime(noteId);
  const actual = reviews.getDynamicNextReviewTime(noteId);
  const comparison = planned && actual && compareWithPlan(planned, actual);
  if (!comparison) return null;
  return (
    <p className={styles.comparison} data-earlier={comparison.isEarlier || undefined}>
      {comparison.isEarlier ? <ArrowDownward /> : <ArrowUpward />}
      {comparison.text}
    </p>
  );
});
