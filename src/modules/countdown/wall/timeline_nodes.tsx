/*
 * Draws the three kinds of rows on the time wall: year, month and entry. The rows arrive already
 * grouped, so nothing here looks at its neighbours; even the end of a year's line comes in as
 * isLast. A tap on an entry opens its sheet with the same countdown.
 */
import Check from '@mui/icons-material/Check';
import Schedule from '@mui/icons-material/Schedule';
import type { CSSProperties } from 'react';
import { fullDate } from '@/base/time_texts';
import { navigator } from '@/core/navigator';
import type { CountdownModel } from '@/models/countdown_model';
import { typeLooks } from '@/models/countdown_type';
import { EntrySheet, statusOf, waitedDays } from './entry_sheet';
import { timeWallDate } from './timeline';
import styles from './timeline_nodes.module.css';

export const YearNode = ({ year }: { year: number }) => <h2 className={styles.year}>{year}</h2>;

/**
 * The count is that of the month's entries among the records that were grouped, so it can grow as
 * more are loaded.
 */
export const MonthNode = ({ month, count }: { month: number; count: number }) => (
  <h3 className={styles.month}>
    {month}月<small>{count}个</small>
  </h3>
);

/** An entry of the time wall, beside the line of its year. */
export function EventCard({ countdown, isLast }: { countdown: CountdownModel; isLast: boolean }) {
  const { type, title, createdAt, completedAt } = countdown;
  // Colour and name of the status come from the function that the sheet uses too. The name is read
  // out in place of the icon, which has no text.
  const { color, name } = statusOf(countdown);
  const Icon = countdown.isCompleted ? Check : Schedule;
  // React leaves out an attribute that is undefined but would write false as text, and a selector
  // for the bare attribute would match that. The second date is the one the entry is grouped by:
  // the completion, or the target date without one.
  return (
    <div className={styles.event} data-last={isLast || undefined}>
      <button
        type="button"
        className={styles.card}
        style={{ '--type': countdown.getCategoryColor(), '--status': color } as CSSProperties}
        onClick={() => navigator.sheet((sheet) => <EntrySheet countdown={countdown} sheet={sheet} />, { label: title })}
      >
        <span className={styles.head}>
          <span aria-hidden>{typeLooks[type].emoji}</span>
          <strong translate="no" className={styles.title}>
            {title}
          </strong>
          <span className={styles.status} role="img" aria-label={name}>
            <Icon />
          </span>
        </span>
        <span className={styles.info}>
          <span>创建：{fullDate(createdAt)}</span>
          <span>完成：{fullDate(timeWallDate(countdown))}</span>
          {completedAt && <span>持续：{waitedDays(createdAt, completedAt)}</span>}
        </span>
      </button>
    </div>
  );
}
