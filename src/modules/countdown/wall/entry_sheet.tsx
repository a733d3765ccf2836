/*
 * Shows the dates of one countdown from the time wall in a sheet, and provides the status and the
 * waiting time that its card on the wall shows as well. Sharing these two keeps card and sheet
 * from contradicting each other. The sheet only reads the countdown it was given.
 */
import type { CSSProperties } from 'react';
import { daysBetween } from '@/base/clock';
import { fullDate } from '@/base/time_texts';
import type { OverlayHandle } from '@/core/navigator';
import type { CountdownModel } from '@/models/countdown_model';
import { typeLooks } from '@/models/countdown_type';
import { CardStack } from '@/widgets/list_card';
import { SheetHeader } from '@/widgets/sheet_header';
import styles from './entry_sheet.module.css';

/**
 * Whatever is not completed counts as expired, which fits only countdowns that are over already.
 */
export const statusOf = ({ isCompleted }: CountdownModel) =>
  isCompleted ? { color: '#FFD700', name: '已完成' } : { color: '#EF4444', name: '已过期' };

/** By the calendar, like the days that are left of a countdown, and like their sum for the year. */
export const waitedDays = (from: Date, to: Date) => `${Math.max(0, daysBetween(from, to))}天`;

/** The history of one entry of the time wall. */
export function EntrySheet({ countdown, sheet }: { countdown: CountdownModel; sheet: OverlayHandle }) {
  const { type, title, description, createdAt, targetDate, completedAt } = countdown;
  const { color, name } = statusOf(countdown);
  // The completion rows depend on completedAt, not on isCompleted, so there are two rows or four.
  // Created on 1 March and completed on the 11th gives 10天; a completion before the creation gives
  // 0天. The labels serve as keys below and must differ from each other.
  const dates = [
    ['创建日期', fullDate(createdAt)],
    ['目标日期', fullDate(targetDate)],
    ...(completedAt
      ? [
          ['完成日期', fullDate(completedAt)],
          ['持续时长', waitedDays(createdAt, completedAt)],
        ]
      : []),
  ];
  return (
    <div style={{ '--status': color } as CSSProperties}>
      <SheetHeader
        icon={<span className={styles.emoji}>{typeLooks[type].emoji}</span>}
        title={title}
        text={<span className={styles.status}>{name}</span>}
        sheet={sheet}
      />
      <CardStack>
        {description && <p className={styles.description}>{description}</p>}
        <section className={styles.history}>
          <h3>完整的倒数历程</h3>
          <dl>
            {dates.map(([label, value]) => (
              <div key={label}>
                <dt>{label}</dt>
                <dd>{value}</dd>
              </div>
            ))}
          </dl>
        </section>
      </CardStack>
    </div>
  );
}
