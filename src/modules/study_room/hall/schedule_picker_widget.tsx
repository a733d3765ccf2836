/*
 * Lets the student choose focus time, break and number of cycles from fixed lists. It keeps no
 * state: the schedule comes from the parent, and each choice goes back to it as a new
 * StudySchedule.
 */
import { StudySchedule } from '@/models/study_schedule';
import styles from './form_rows.module.css';

interface SchedulePickerWidgetProps {
  schedule: StudySchedule;
  onChange: (schedule: StudySchedule) => void;
}

export function SchedulePickerWidget({ schedule, onChange }: SchedulePickerWidgetProps) {
  // Each row replaces one of these values and passes on the other two: choosing 60 minutes in (40,
  // 10, 2) gives (60, 10, 2).
  const { focusMinutes, breakMinutes, cycles } = schedule;
  return (
    <>
      <NumberRow
        label="专注时长"
        numbers={[25, 30, 40, 50, 60]}
        unit="分钟"
        value={focusMinutes}
        onChange={(minutes) => onChange(new StudySchedule(minutes, breakMinutes, cycles))}
      />
      <NumberRow
        label="休息时长"
        numbers={[5, 10, 15]}
        unit="分钟"
        value={breakMinutes}
        onChange={(minutes) => onChange(new StudySchedule(focusMinutes, minutes, cycles))}
      />
      <NumberRow
        label="自习节数"
        numbers={[1, 2, 3, 4]}
        unit="节"
        value={cycles}
        onChange={(count) => onChange(new StudySchedule(focusMinutes, breakMinutes, count))}
      />
    </>
  );
}

interface NumberRowProps {
  label: string;
  numbers: readonly number[];
  unit: string;
  /**
   * Should be one of the numbers, as the list has no option to mark for another value.
   */
  value: number;
  /**
   * Gets a number, although a select element reports its value as text: "60" arrives as 60.
   */
  onChange: (value: number) => void;
}

/** Opens the phone's own list. */
export const NumberRow = ({ label, numbers, unit, value, onChange }: NumberRowProps) => (
  <label className={styles.row}>
    {label}
    <select value={value} onChange={(event) => onChange(Number(event.target.value))}>
      {numbers.map((number) => (
        <option key={number} value={number}>
          {number}
          {unit}
        </option>
      ))}
    </select>
  </label>
);
