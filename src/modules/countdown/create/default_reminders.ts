import { clock, daysBetween } from '@/base/clock';
import { ReminderModel } from '@/models/reminder_model';

const minute = 60_000;

/** What a countdown to this day reminds of unless the student says otherwise: the further away, the earlier. */
export function getDefaultReminders(targetDate: Date): ReminderModel[] {
  const now = clock.now();
  const days = daysBetween(now, targetDate);
  if (days < 0) return [];
  if (days === 0) {
    return [3, 30, 60]
      .map((minutes) => new Date(now.getTime() + minutes * minute))
      .filter((time) => daysBetween(now, time) === 0)
      .map((time) => new ReminderModel(0, { hour: time.getHours(), minute: time.getMinutes() }));
  }
  const daysBefore = days === 1 ? [0] : days <= 7 ? [1, 0] : days <= 30 ? [3, 1, 0] : [7, 1, 0];
  return daysBefore.map((days) => new ReminderModel(days, { hour: 9, minute: 0 }));
}
