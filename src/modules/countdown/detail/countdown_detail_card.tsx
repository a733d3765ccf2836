/*
 * Draws the heading, the count of days and the target date of one countdown.
 */
import CheckCircle from '@mui/icons-material/CheckCircle';
import { observer } from 'mobx-react-lite';
import { today } from '@/core/today';
import type { CountdownModel } from '@/models/countdown_model';
import styles from './countdown_detail_page.module.css';

/** What the student waits for, how long still, and until when. */
export const CountdownDetailCard = observer(({ countdown }: { countdown: CountdownModel }) => {
  // The days left change at midnight though the record doesn't; reading the key makes the observer
  // draw again.
  void today.key;
  // Completed goes before expired: a countdown that is both shows the congratulation and no
  // number. Otherwise -5 is shown as 5, marked as over.
  const { title, isCompleted, isExpired, daysRemaining } = countdown;
  return (
    <section className={styles.card}>
      <h2 className={styles.heading}>{isCompleted || isExpired ? `${title} 已结束` : `距离${title}还有`}</h2>
      {isCompleted ? (
        <p className={styles.completed}>
          <CheckCircle />
          恭喜完成目标！
        </p>
      ) : (
        <p className={styles.days} data-over={isExpired || undefined}>
          <strong>{Math.abs(daysRemaining)}</strong>天
        </p>
      )}
      <p className={styles.date}>{countdown.formattedTargetDate}</p>
    </section>
  );
});
