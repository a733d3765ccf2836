/*
 * Shows the kinds of range, the ready-made options of the selected kind and a button that opens
 * the matching picker. The state lives in StatisticsController: clicks call its methods, and the
 * observer renders again when the values read here change. While a custom range is set, no option
 * appears pressed and a button to clear it is shown.
 */
import CalendarMonth from '@mui/icons-material/CalendarMonth';
import Close from '@mui/icons-material/Close';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import { optionNames, periodOptions, TimeRange } from '../period';
import type { StatisticsController } from '../statistics_controller';
import { openDatePicker } from './date_picker_dialog';
import styles from './date_range_selector.module.css';
import { openMonthPicker } from './month_picker_dialog';
import { openWeekPicker } from './week_picker_dialog';

/**
 * Ties each kind of range to its label and its picker. The order here is the order of the buttons,
 * and the pickers share one signature so that a single button can open whichever fits.
 */
const ranges = [
  { range: TimeRange.day, name: '按日', picker: '选择日期', open: openDatePicker },
  { range: TimeRange.week, name: '按周', picker: '选择周', open: openWeekPicker },
  { range: TimeRange.month, name: '按月', picker: '选择月份', open: openMonthPicker },
];

/** Where the student says which days the figures are about. */
export const DateRangeSelector = observer(({ statistics }: { statistics: StatisticsController }) => {
  // The methods are called without their object, so they must not depend on how they are called.
  // Clearing passes the range already selected to setTimeRange, which therefore has to drop the
  // custom days even if the range stays the same.
  const { selectedTimeRange, selectedOption, isCustomRange, setTimeRange, selectOption } = statistics;
  // A TimeRange without an entry above would make this line throw.
  const { picker, open } = ranges.find(({ range }) => range === selectedTimeRange)!;
  return (
    <div>
      <div className={styles.ranges}>
        {ranges.map(({ range, name }) => (
          <button
            key={range}
            type="button"
            className="touch"
            aria-pressed={range === selectedTimeRange}
            onClick={() => setTimeRange(range)}
          >
            {name}
          </button>
        ))}
      </div>
      <div className={styles.options}>
        {periodOptions[selectedTimeRange].map((option) => (
          <button
            key={option}
            type="button"
            aria-pressed={option === selectedOption && !isCustomRange}
            onClick={() => selectOption(option)}
          >
            {optionNames[option]}
          </button>
        ))}
        <IconButton color="primary" aria-label={picker} onClick={() => open(statistics)}>
          <CalendarMonth />
        </IconButton>
        {isCustomRange && (
          <button type="button" className={`${styles.clear} touch`} onClick={() => setTimeRange(selectedTimeRange)}>
            清除
            <Close />
          </button>
        )}
      </div>
    </div>
  );
});
