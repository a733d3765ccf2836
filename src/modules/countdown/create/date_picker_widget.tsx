/*
 * Turns a date into three wheels and each turn back into a whole date for onDateChanged. It keeps
 * no date of its own: the owner has to pass the new one back in. The rows of month and day depend
 * on the other parts, as the earliest date cuts them only in its own year and month.
 */
import { observer } from 'mobx-react-lite';
import { clock, startOfDay } from '@/base/clock';
import { today } from '@/core/today';
import { WheelColumn, WheelColumns } from '../wheel_column';
import styles from './create_page.module.css';

interface DatePickerWidgetProps {
  date: Date;
  earliest: Date;
  onDateChanged: (date: Date) => void;
}

const upTo = (last: number, first = 1) => Array.from({ length: last - first + 1 }, (_, index) => first + index);

/** Year, month and day on three wheels, which offer nothing before the earliest. */
export const DatePickerWidget = observer(({ date, earliest, onDateChanged }: DatePickerWidgetProps) => {
  // Read so that the observer draws again when the day changes, which moves the last year and the
  // mark on today.
  void today.key;
  const now = startOfDay(clock.now());
  const [firstYear, firstMonth, firstDay] = partsOf(earliest);
  const [year, month, day] = partsOf(date);
  const isFirstYear = year === firstYear;
  const isFirstMonth = isFirstYear && month === firstMonth;

  const change = (year: number, month: number, day: number) => {
    // Without the cut, 31 February 2027 would roll over to 3 March; so it becomes the 28th.
    const chosen = new Date(year, month - 1, Math.min(day, lastDay(year, month)));
    onDateChanged(chosen < earliest ? earliest : chosen);
  };
  return (
    <WheelColumns>
      <WheelColumn
        label="年"
        isWide
        items={upTo(now.getFullYear() + 9, firstYear)}
        value={year}
        onChange={(year) => change(year, month, day)}
      />
      <WheelColumn
        label="月"
        items={upTo(12, isFirstYear ? firstMonth : 1)}
        value={month}
        onChange={(month) => change(year, month, day)}
      />
      <WheelColumn
        label="日"
        items={upTo(lastDay(year, month), isFirstMonth ? firstDay : 1)}
        value={day}
        onChange={(day) => change(year, month, day)}
      >
        {(day) => (+new Date(year, month - 1, day) === +now ? <span className={styles.today}>{day}</span> : day)}
      </WheelColumn>
    </WheelColumns>
  );
});

const partsOf = (date: Date) => [date.getFullYear(), date.getMonth() + 1, date.getDate()] as const;

/**
 * Day 0 is the day before the first of the following month: lastDay(2028, 2) is 29.
 */
const lastDay = (year: number, month: number) => new Date(year, month, 0).getDate();
