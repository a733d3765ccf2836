/*
 * Lets the student pick a single day in a dialog and hands it to the statistics as a custom range.
 * The choice stays in the dialog until it is confirmed, so cancelling leaves the figures as they
 * were.
 */
import Button from '@mui/material/Button';
import { useState } from 'react';
import { clock } from '@/base/clock';
import type { OverlayHandle } from '@/core/navigator';
import type { StatisticsController } from '../statistics_controller';
import { FoldingCalendar } from './folding_calendar';
import { openPicker } from './picker_dialog';
import styles from './picker_dialog.module.css';

const earliest = new Date(2020, 0, 1);

export function openDatePicker(statistics: StatisticsController): void {
  openPicker({
    title: '选择日期',
    children: (dialog) => <DatePicker statistics={statistics} dialog={dialog} />,
  });
}

function DatePicker({ statistics, dialog }: { statistics: StatisticsController; dialog: OverlayHandle }) {
  // Starts with the custom start date; without one nothing is chosen and the confirm button stays
  // disabled.
  const [day, setDay] = useState(statistics.customStartDate);
  const confirm = () => {
    // One day is a range that starts and ends on the same date.
    if (day) statistics.setCustomDateRange(day, day);
    dialog.close();
  };
  // Serves as the upper limit, so no future day can be chosen.
  const now = clock.now();
  return (
    <>
      <FoldingCalendar
        value={day}
        referenceDate={now}
        minDate={earliest}
        maxDate={now}
        // Choosing a year only leads to its days.
        onChange={(chosen: Date | null, progress) => progress === 'finish' && setDay(chosen)}
      />
      <div className={styles.actions}>
        <Button onClick={() => dialog.close()}>取消</Button>
        <Button variant="contained" disabled={!day} onClick={confirm}>
          确定
        </Button>
      </div>
    </>
  );
}
