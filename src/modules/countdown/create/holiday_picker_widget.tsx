/*
 * Draws one button for each holiday and reports a tap to the owner, who keeps the choice.
 */
import CheckCircle from '@mui/icons-material/CheckCircle';
import { nearDate } from '@/base/time_texts';
import type { Holiday } from '@/models/calendar_service';
import { CalendarType } from '@/models/countdown_type';
import styles from './create_page.module.css';

interface HolidayPickerWidgetProps {
  /**
   * Names have to differ, as they are the React keys.
   */
  holidays: readonly Holiday[];
  /**
   * Compared by identity, so it has to be an object out of holidays: an equal copy would leave its
   * button unpressed. With null none is pressed.
   */
  chosen: Holiday | null;
  onHolidaySelected: (holiday: Holiday) => void;
}

/** The holidays of the year, each with its next date. */
export const HolidayPickerWidget = ({ holidays, chosen, onHolidaySelected }: HolidayPickerWidgetProps) => (
  <div className={styles.holidays}>
    {holidays.map((holiday) => (
      <button
        key={holiday.name}
        type="button"
        className={styles.holiday}
        aria-pressed={holiday === chosen}
        onClick={() => onHolidaySelected(holiday)}
      >
        <span className={styles.emoji}>{holiday.emoji}</span>
        <span className={styles.holidayTexts}>
          {holiday.name}
          {holiday.calendarType === CalendarType.lunar && <i>农历</i>}
          <small>{nearDate(holiday.date)}</small>
        </span>
        <CheckCircle />
      </button>
    ))}
  </div>
);
