/*
 * Offers the weeks back to the start of 2023 in a virtual list with month headings, opened at the
 * selected week. A click sets Monday to Sunday as the custom range and closes the dialog at once.
 */
import Check from '@mui/icons-material/Check';
import { useState } from 'react';
import { clock } from '@/base/clock';
import type { OverlayHandle } from '@/core/navigator';
import { VirtualList } from '@/widgets/list/virtual_list';
import type { StatisticsController } from '../statistics_controller';
import { type CalendarChoice, holds, weeksUntilNow } from './calendar_choices';
import { openPicker } from './picker_dialog';
import styles from './picker_dialog.module.css';

export function openWeekPicker(statistics: StatisticsController): void {
  openPicker({
    title: '选择周',
    hint: '点击选择周期',
    children: (dialog) => <WeekPicker statistics={statistics} dialog={dialog} />,
  });
}

function WeekPicker({ statistics, dialog }: { statistics: StatisticsController; dialog: OverlayHandle }) {
  // Built once per opening, so the indexes used below stay valid while the dialog is shown.
  const [weeks] = useState(weeksUntilNow);
  // The week that holds the custom start, otherwise the present one at index 0. For a start before
  // the oldest week this is -1, and no week is marked.
  const selected = weeks.findIndex((week) => holds(week, statistics.customStartDate ?? clock.now()));
  const select = ({ first, last }: CalendarChoice) => {
    statistics.setCustomDateRange(first, last);
    dialog.close();
  };
  // Week texts carry no year and can recur, so the key adds it. A heading appears where the month
  // differs from that of the week above; the first week has none above it and so gets one. The
  // week from 28 December 2026 to 3 January 2027 stands under December.
  return (
    <div className={styles.weeks}>
      <VirtualList items={weeks} keyOf={({ text, first }) => `${first.getFullYear()} ${text}`} startAt={selected}>
        {(week, index) => (
          <>
            {monthOf(week) !== monthOf(weeks[index - 1]) && <h3 className={styles.month}>{monthOf(week)}</h3>}
            <button
              type="button"
              className={`${styles.choice} ${styles.week}`}
              aria-pressed={index === selected}
              onClick={() => select(week)}
            >
              {week.text}
              {index === 0 && <span className={styles.current}>当前</span>}
              {index === selected && <Check />}
            </button>
          </>
        )}
      </VirtualList>
    </div>
  );
}

/** A week stands below the month in which it begins. */
const monthOf = (week: CalendarChoice | undefined) =>
  week && `${week.first.getFullYear()}年${week.first.getMonth() + 1}月`;
