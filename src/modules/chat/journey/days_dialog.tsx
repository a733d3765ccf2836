/*
 * Asks for a range of days in a dialog and hands it back as a promise. The dialog keeps the range
 * and whether its second end is still awaited; taps in the calendar change both, and a context
 * carries the range to the day cells, which mark its ends and what lies between. The journey is
 * not touched from here: the caller applies the result.
 */
import Button from '@mui/material/Button';
import { PickerDay, type PickerDayProps } from '@mui/x-date-pickers/PickerDay';
import { createContext, useContext, useState } from 'react';
import { dayKey, startOfDay } from '@/base/clock';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { DialogFrame } from '@/widgets/dialogs';
import { MonthCalendar } from '@/widgets/month_calendar';
import styles from './days_dialog.module.css';

interface Days {
  first: Date;
  last: Date;
}

interface DaysDialogProps extends Days {
  earliest: Date;
  latest: Date;
}

/** The first and the last day that the student chooses; undefined when they back out. */
export function chooseDays(options: DaysDialogProps): Promise<Days | undefined> {
  return navigator.dialog<Days>((dialog) => <DaysDialog dialog={dialog} {...options} />, { label: '选择日期范围' })
    .result;
}

/**
 * The calendar creates the day cells itself, so the range reaches them by context. RangeDay can
 * then stay one fixed component; one made anew in each render would be mounted again each time.
 */
const ChosenDays = createContext<Days | null>(null);

function DaysDialog(props: DaysDialogProps & { dialog: OverlayHandle<Days> }) {
  const { dialog, earliest, latest } = props;
  // Times are cut off so that the comparisons of days below are not upset by the hour.
  const [days, setDays] = useState<Days>({ first: startOfDay(props.first), last: startOfDay(props.last) });
  const [hasBegun, setBegun] = useState(false);

  /** The first tap begins a range, the second ends it, in whichever order. */
  const choose = (tapped: Date | null) => {
    if (!tapped) return;
    const day = startOfDay(tapped);
    // Tapping 19 gives [19, 19]; tapping 17 next lies before it and gives [17, 19], while 21 would
    // give [19, 21]. The same day twice stays a range of one day.
    const [first, last] = hasBegun && day < days.first ? [day, days.first] : [hasBegun ? days.first : day, day];
    setDays({ first, last });
    // After a finished range this turns false, so a third tap starts a new range.
    setBegun(!hasBegun);
  };
  // While the second end is awaited the title shows "…" for it, but confirming already works and
  // returns the one tapped day as both ends.
  return (
    <DialogFrame
      title={<span className={styles.title}>{`${dayKey(days.first)} - ${hasBegun ? '…' : dayKey(days.last)}`}</span>}
      actions={
        <>
          <Button onClick={() => dialog.close()}>取消</Button>
          <Button variant="contained" onClick={() => dialog.close(days)}>
            确定
          </Button>
        </>
      }
    >
      <ChosenDays value={days}>
        <MonthCalendar
          value={days.last}
          minDate={earliest}
          maxDate={latest}
          onChange={(day, state) => state === 'finish' && choose(day)}
          slots={{ day: RangeDay }}
        />
      </ChosenDays>
    </DialogFrame>
  );
}

function RangeDay(props: PickerDayProps) {
  const { first, last } = useContext(ChosenDays)!;
  const day = startOfDay(props.day as Date);
  // Compared by key, since two Date objects for the same day are not equal under ===.
  const [isFirst, isLast] = [dayKey(day) === dayKey(first), dayKey(day) === dayKey(last)];
  // A range of one day gets no band, only the marks of its two ends on the same cell.
  const classes = [
    first < last && day >= first && day <= last && styles.inRange,
    isFirst && styles.first,
    isLast && styles.last,
  ];
  return <PickerDay {...props} selected={isFirst || isLast} className={classes.filter(Boolean).join(' ')} />;
}
