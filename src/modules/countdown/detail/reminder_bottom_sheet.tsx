/*
 * Lists the reminders of the countdown held by the detail controller and lets the student add or
 * remove them. Nothing is kept in the sheet itself: a change goes to the controller, and the list
 * is drawn again from the countdown found there. Adding runs through the picker first, then the
 * controller, then a check whether notifications can be noticed at all.
 */
import Add from '@mui/icons-material/Add';
import Close from '@mui/icons-material/Close';
import NotificationsOff from '@mui/icons-material/NotificationsOff';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import type { OverlayHandle } from '@/core/navigator';
import { useDoubleTapGuard } from '@/widgets/double_tap_guard';
import { EmptyState } from '@/widgets/empty_state';
import { SheetHeader } from '@/widgets/sheet_header';
import { formatDaysBefore } from '../reminders/days_before';
import { tellIfSilent } from '../reminders/notification_check';
import { chooseReminder } from '../reminders/reminder_picker';
import { SilenceNotice } from '../reminders/silence_notice';
import { typeColor } from '../type_color';
import type { CountdownDetailController } from './countdown_detail_controller';
import styles from './reminder_bottom_sheet.module.css';

interface ReminderBottomSheetProps {
  detail: CountdownDetailController;
  sheet: OverlayHandle;
}

/** The reminders of a countdown. Each change is stored at once. */
export const ReminderBottomSheet = observer(({ detail, sheet }: ReminderBottomSheetProps) => {
  const { countdown } = detail;
  // The empty list stands in for a countdown that is gone, so that the guard below can be called
  // on every draw. React needs the same hooks in the same order, which is why the return for a
  // missing countdown comes after it.
  const reminders = countdown?.reminders ?? [];
  // After a removal the next one lies under the finger.
  const guard = useDoubleTapGuard(reminders.length);
  if (!countdown) return null;

  const color = countdown.getCategoryColor();
  const add = async () => {
    // A picker left without a choice ends it here. The check for silence follows a reminder that
    // was really stored, and isn't waited for.
    const reminder = await chooseReminder(color);
    if (reminder && (await detail.addReminder(reminder))) void tellIfSilent();
  };
  return (
    <>
      <SheetHeader title="提醒设置" sheet={sheet}>
        {reminders.length > 0 && <span className={styles.count}>共 {reminders.length} 个提醒</span>}
      </SheetHeader>
      {reminders.length > 0 && <SilenceNotice />}
      <div {...typeColor(color)}>
        <div className={styles.list} onClickCapture={guard}>
          {reminders.length === 0 && (
            <EmptyState icon={<NotificationsOff />} title="还没有设置提醒" text="点击下方按钮添加提醒" />
          )}
          {reminders.map((reminder, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two may be equal
            <div key={index} className={styles.row}>
              <span>
                {formatDaysBefore(reminder.daysBefore)}
                <small>{reminder.formattedTime}</small>
              </span>
              <IconButton
                color="error"
                aria-label={`删除 ${formatDaysBefore(reminder.daysBefore)} ${reminder.formattedTime}`}
                onClick={() => void detail.removeReminder(reminder)}
              >
                <Close fontSize="small" />
              </IconButton>
            </div>
          ))}
        </div>
        <div className={styles.footer}>
          <Button variant="contained" size="large" fullWidth startIcon={<Add />} onClick={() => void add()}>
            添加提醒
          </Button>
        </div>
      </div>
    </>
  );
});
