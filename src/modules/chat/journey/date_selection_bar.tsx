/*
 * Draws a strip of day buttons, newest first, with a button for the calendar dialog. Both ways end
 * in the journey's selectDays, which starts the search; the strip keeps no choice of its own and
 * reads the pressed day back from the journey. Because thisDay is observable, the days move on
 * when the date changes.
 */
import CalendarMonth from '@mui/icons-material/CalendarMonth';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';
import { dayKey, startOfDay } from '@/base/clock';
import { shortDay } from '@/base/time_texts';
import styles from './date_selection_bar.module.css';
import { chooseDays } from './days_dialog';
import { nearDayName, thisDay } from './journey_days';
import type { LearningJourneyController } from './learning_journey_controller';

/**
 * Index 0 is today, so the strip reaches back 14 days.
 */
const shownDays = 15;
const weekdays = ['周日', '周一', '周二', '周三', '周四', '周五', '周六'];
const earliestDay = new Date(2023, 0, 1);

/** The last days, the newest first, and the way to all others. */
export const DateSelectionBar = observer(({ journey }: { journey: LearningJourneyController }) => {
  const { selectedDate, selectedEndDate, selectDays } = journey;
  // A range presses no button, even if its days are in the strip.
  const chosen = selectedDate && !selectedEndDate ? dayKey(selectedDate) : null;
  const list = useRef<HTMLDivElement>(null);
  // The journey may have been left on a day that lies further back.
  useEffect(() => {
    // No button is pressed for a range, the whole history or a day older than the strip; the
    // scroll position is then left alone.
    const chip = list.current!.querySelector<HTMLElement>('[aria-pressed=true]');
    // Centres the button: at offset 600 and 60 wide, in a strip 300 wide, it scrolls to 600 - 150
    // + 30 = 480.
    if (chip) list.current!.scrollLeft = chip.offsetLeft - list.current!.clientWidth / 2 + chip.offsetWidth / 2;
  }, []);

  const openCalendar = async () => {
    const latest = thisDay();
    // With no day chosen the dialog opens on today; with a single day, that day is both ends.
    const days = await chooseDays({
      first: selectedDate ?? latest,
      last: selectedEndDate ?? selectedDate ?? latest,
      earliest: earliestDay,
      latest,
    });
    if (days) selectDays(days.first, days.last);
  };
  return (
    <nav className={styles.bar} aria-label="日期">
      <div ref={list} className={styles.days}>
        {Array.from({ length: shownDays }, (_, index) => startOfDay(thisDay(), -index)).map((day) => (
          <button
            key={dayKey(day)}
            type="button"
            className={styles.day}
            aria-pressed={dayKey(day) === chosen}
            onClick={() => selectDays(day)}
          >
            <span>{nearDayName(day) ?? weekdays[day.getDay()]}</span>
            <strong>{shortDay(day)}</strong>
          </button>
        ))}
      </div>
      <button type="button" className={styles.calendar} onClick={() => void openCalendar()}>
        <CalendarMonth />
        日历
      </button>
    </nav>
  );
});
