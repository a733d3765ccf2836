/*
 * Lists the reviews of a note's plan under headings such as today and this week. reviewTimeline
 * does the sorting into sections and works out the texts; the components here only lay them out. A
 * finished review shows when it was due, how far off it was and when it was done, while an open
 * one shows its state or the time left.
 */
import Check from '@mui/icons-material/Check';
import { observer } from 'mobx-react-lite';
import { clock } from '@/base/clock';
import { formatClock } from '@/base/time_texts';
import { observeMinutes } from '@/core/today';
import type { MemoryHealth } from '@/models/memory_health';
import { FigureCard } from '@/widgets/figures';
import { reviewTimeline, type TimelinePoint } from './review_timeline';
import styles from './review_timeline_view.module.css';
import { formatPlannedTime } from './review_times';

/** All planned reviews of a note, one below the other. */
export const ReviewTimelineView = observer(({ memoryHealth }: { memoryHealth: MemoryHealth }) => {
  // The content depends on the clock and not only on memoryHealth: a review due at minute 5 reads
  // 还有4分钟 at minute 1 and is overdue later, though the record is unchanged.
  observeMinutes();
  // All items get the same moment, so they agree on which times are today's and need no date.
  const now = clock.now();
  return (
    <FigureCard title="复习计划时间线">
      {reviewTimeline(memoryHealth).map(({ title, points }) => (
        <section key={title}>
          <h3 className={styles.section}>{title}</h3>
          <ol className={styles.points}>
            {points.map((point) => (
              <TimelineItem key={point.index} point={point} now={now} />
            ))}
          </ol>
        </section>
      ))}
    </FigureCard>
  );
});

/**
 * The index that serves as its key is the step's place in the ladder. Done steps come first and
 * coming ones count on from there, so it is unique across the sections.
 */
function TimelineItem({ point, now }: { point: TimelinePoint; now: Date }) {
  // time is when the review was due, also for a finished one; reviewedAt is when it was done. A
  // review due on 1 March at 21:34 but done on 3 March at nine shows 03/01 21:34, then 延迟1天11小时
  // and 09:00. remaining is set only for an upcoming review less than a day away.
  const { time, title, interval, isShortTerm, state, reviewedAt, deviation, remaining } = point;
  return (
    <li className={styles.point} data-state={state}>
      <span className={styles.marker}>{state === 'done' && <Check />}</span>
      <span className={styles.texts}>
        <span className={styles.title}>
          <time>{formatPlannedTime(time, now)}</time> {title}
        </span>
        <small>
          <span className={styles.term} data-short={isShortTerm || undefined}>
            {isShortTerm ? '短期记忆' : '长期记忆'}
          </span>
          {interval}
        </small>
      </span>
      <span className={styles.state}>
        {state === 'done' && <span className={styles.chip}>已完成 ✓</span>}
        {state === 'overdue' && <span className={styles.chip}>待复习</span>}
        {remaining && <span className={styles.chip}>{remaining}</span>}
        {deviation && <small>{deviation}</small>}
        {reviewedAt && <small>{formatClock(reviewedAt)}</small>}
      </span>
    </li>
  );
}
