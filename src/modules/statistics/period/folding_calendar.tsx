import ExpandLess from '@mui/icons-material/ExpandLess';
import ExpandMore from '@mui/icons-material/ExpandMore';
import type { DateCalendarProps } from '@mui/x-date-pickers/DateCalendar';
import { PickersCalendarHeader, type PickersCalendarHeaderProps } from '@mui/x-date-pickers/PickersCalendarHeader';
import { type CSSProperties, createContext, type TouchEvent, useContext, useRef, useState } from 'react';
import { clock } from '@/base/clock';
import { MonthCalendar } from '@/widgets/month_calendar';
import styles from './folding_calendar.module.css';

/** How many weeks there are to see: a month has six at the most. */
const folds = [6, 2, 1];
const swipeDistance = 40;

interface Place {
  readonly month: Date;
  /** The first that is seen while the calendar is folded, from 0. */
  readonly week: number;
}

/** Weeks start on Sunday. */
const weekOf = (day: Date) =>
  Math.floor((day.getDate() - 1 + new Date(day.getFullYear(), day.getMonth(), 1).getDay()) / 7);
const weeksIn = (month: Date) => weekOf(new Date(month.getFullYear(), month.getMonth() + 1, 0)) + 1;
const placeOf = (day: Date): Place => ({ month: new Date(day.getFullYear(), day.getMonth(), 1), week: weekOf(day) });

interface Folding extends Place {
  readonly weeks: number;
  readonly turnTo: (place: Place) => void;
}
const Folding = createContext<Folding | null>(null);

/** A month to choose a day from. Swiping up folds it to two weeks and to one, swiping down unfolds it. */
export function FoldingCalendar(props: DateCalendarProps) {
  const { value } = props;
  const [place, setPlace] = useState(() => placeOf(value ?? clock.now()));
  const [fold, setFold] = useState(0);
  const startY = useRef<number | null>(null);
  const weeks = folds[fold]!;
  const week = Math.max(0, Math.min(place.week, weeksIn(place.month) - weeks));

  const foldTo = (next: number) => {
    if (!(next in folds)) return;
    // The chosen day stays in sight.
    if (value && +placeOf(value).month === +place.month) setPlace(placeOf(value));
    setFold(next);
  };
  const onTouchEnd = ({ changedTouches }: TouchEvent) => {
    if (startY.current === null) return;
    const swiped = changedTouches[0]!.clientY - startY.current;
    if (Math.abs(swiped) >= swipeDistance) foldTo(fold - Math.sign(swiped));
  };
  return (
    <div
      className={styles.calendar}
      style={{ '--weeks': weeks, '--week': week } as CSSProperties}
      onTouchStart={({ touches, target }) => {
        // The list of years scrolls.
        const isOnDays = touches.length === 1 && (target as Element).closest('[role=grid]');
        startY.current = isOnDays ? touches[0]!.clientY : null;
      }}
      onTouchEnd={onTouchEnd}
    >
      <Folding value={{ ...place, week, weeks, turnTo: setPlace }}>
        <MonthCalendar
          {...props}
          onMonthChange={(month) => setPlace({ month, week: 0 })}
          slots={{ calendarHeader: Header }}
        />
      </Folding>
      <button
        type="button"
        className={styles.handle}
        aria-label={weeks === 1 ? '展开日历' : '收起日历'}
        onClick={() => foldTo((fold + 1) % folds.length)}
      >
        {weeks === 1 ? <ExpandMore /> : <ExpandLess />}
      </button>
    </div>
  );
}

/** Its arrows lead to the next month, and through the weeks of a folded one. */
function Header(props: PickersCalendarHeaderProps) {
  const { month, week, weeks, turnTo } = useContext(Folding)!;
  if (weeks === folds[0]) return <PickersCalendarHeader {...props} />;

  const turn = (neighbour: Date) => {
    const next = neighbour > month ? week + weeks : week - weeks;
    if (next > -weeks && next < weeksIn(month)) turnTo({ month, week: next });
    else {
      props.onMonthChange(neighbour);
      turnTo({ month: neighbour, week: neighbour > month ? 0 : weeksIn(neighbour) });
    }
  };
  const named = (name: string) => ({ title: name, 'aria-label': name });
  return (
    <PickersCalendarHeader
      {...props}
      // The limits are those of months; the other weeks of this one can be reached in any case.
      minDate={week > 0 ? new Date(0) : props.minDate}
      maxDate={week + weeks < weeksIn(month) ? new Date(9999, 0) : props.maxDate}
      onMonthChange={turn}
      slotProps={{ previousIconButton: named('往前'), nextIconButton: named('往后') }}
    />
  );
}
