/*
 * Offers the months back to January 2023 in a dialog; a click sets the whole month as the custom
 * range and closes it, without a separate confirmation.
 */
import Check from '@mui/icons-material/Check';
import { useState } from 'react';
import { clock } from '@/base/clock';
import type { OverlayHandle } from '@/core/navigator';
import type { StatisticsController } from '../statistics_controller';
import { type CalendarChoice, holds, monthsUntilNow } from './calendar_choices';
import { openPicker } from './picker_dialog';
import styles from './picker_dialog.module.css';

export function openMonthPicker(statistics: StatisticsController): void {
  openPicker({
    title: '选择月份',
    hint: '点击选择月份',
    children: (dialog) => <MonthPicker statistics={statistics} dialog={dialog} />,
  });
}

function MonthPicker({ statistics, dialog }: { statistics: StatisticsController; dialog: OverlayHandle }) {
  // Passing the function itself builds the list once per opening, not on each render.
  const [months] = useState(monthsUntilNow);
  // Without a custom range the present month is marked. A start before 2023 marks none.
  const shown = statistics.customStartDate ?? clock.now();
  const select = ({ first, last }: CalendarChoice) => {
    statistics.setCustomDateRange(first, last);
    dialog.close();
  };
  return (
    <div className={styles.months}>
      {months.map((month, index) => {
        const isSelected = holds(month, shown);
        return (
          <button
            key={month.text}
            ref={isSelected ? bringIntoView : undefined}
            type="button"
            className={styles.choice}
            aria-pressed={isSelected}
            aria-current={index === 0 ? 'date' : undefined}
            onClick={() => select(month)}
          >
            {month.text}
            {isSelected && <Check />}
          </button>
        );
      })}
    </div>
  );
}

/**
 * React calls this with the element when it mounts and with null when it goes. Being defined
 * outside the component it stays the same function, so later renders don't scroll again.
 */
const bringIntoView = (element: HTMLElement | null) => element?.scrollIntoView({ block: 'center' });
