/*
 * Lists reminders with a button to remove each and one to add another. It changes nothing itself:
 * the owner alters the list and passes it in again.
 */
import Add from '@mui/icons-material/Add';
import Close from '@mui/icons-material/Close';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import type { ReminderModel } from '@/models/reminder_model';
import { useDoubleTapGuard } from '@/widgets/double_tap_guard';
import { formatDaysBefore } from '../reminders/days_before';
import { SilenceNotice } from '../reminders/silence_notice';
import styles from './create_page.module.css';

interface ReminderListWidgetProps {
  reminders: readonly ReminderModel[];
  /**
   * Gets the position and not the reminder, since two equal ones could not be told apart
   * otherwise. It holds only for the list as drawn, so the owner has to apply it to that same
   * list.
   */
  onRemove: (index: number) => void;
  onAdd: () => void;
}

/** The reminders of a countdown that isn't saved yet. */
export function ReminderListWidget({ reminders, onRemove, onAdd }: ReminderListWidgetProps) {
  // Serves as the row's text and, after 删除, as the name of its button, as in 删除 当天 09:30 提醒.
  const texts = reminders.map(
    ({ daysBefore, formattedTime }) => `${formatDaysBefore(daysBefore)} ${formattedTime} 提醒`,
  );
  return (
    // After a removal the next one lies under the finger.
    <div className={styles.reminders} onClickCapture={useDoubleTapGuard(reminders.length)}>
      {texts.length > 0 && <SilenceNotice />}
      {texts.map((text, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two may be equal
        <div key={index} className={styles.reminder}>
          {text}
          <IconButton aria-label={`删除 ${text}`} onClick={() => onRemove(index)}>
            <Close fontSize="small" />
          </IconButton>
        </div>
      ))}
      <Button startIcon={<Add />} onClick={onAdd}>
        添加提醒
      </Button>
    </div>
  );
}
