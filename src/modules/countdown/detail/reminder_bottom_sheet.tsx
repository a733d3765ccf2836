import Add from '@mui/icons-material/Add';
import Close from '@mui/icons-material/Close';
import NotificationsOff from '@mui/icons-material/NotificationsOff';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { useDoubleTapGuard } from '@/widgets/double_tap_guard';
import { Notice } from '@/widgets/draft_notice';
import { EmptyState } from '@/widgets/empty_state';
import { useService } from '@/widgets/navigation/page_context';
import { SheetHeader } from '@/widgets/sheet_header';
import { AwesomeNotificationService } from '../reminders/awesome_notification_service';
import { formatDaysBefore } from '../reminders/days_before';
import { checkNotifications } from '../reminders/notification_check';
import { chooseReminder } from '../reminders/reminder_picker';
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
  const reminders = countdown?.reminders ?? [];
  const { notificationsEnabled } = useService(AwesomeNotificationService);
  const [isAsking, setAsking] = useState(false);
  // After a removal the next one lies under the finger.
  const guard = useDoubleTapGuard(reminders.length);
  if (!countdown) return null;

  const color = countdown.getCategoryColor();
  const ask = async () => {
    setAsking(true);
    const isAllowed = await checkNotifications();
    setAsking(false);
    // The student may take long to answer, and go on elsewhere.
    if (!sheet.isOpen) return false;
    if (!isAllowed) navigator.snackbar('权限不足', '请在设置中开启通知权限', { tone: 'error' });
    return isAllowed;
  };
  const add = async () => {
    if (!(await ask())) return;
    const reminder = await chooseReminder(color);
    if (reminder) await detail.addReminder(reminder);
  };
  return (
    <>
      <SheetHeader title="提醒设置" sheet={sheet}>
        {reminders.length > 0 && <span className={styles.count}>共 {reminders.length} 个提醒</span>}
      </SheetHeader>
      {reminders.length > 0 && !notificationsEnabled && (
        <Notice text="通知权限未开启，不会提醒" action="开启" onTap={() => void ask()} />
      )}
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
          <Button
            variant="contained"
            size="large"
            fullWidth
            startIcon={<Add />}
            loading={isAsking}
            onClick={() => void add()}
          >
            添加提醒
          </Button>
        </div>
      </div>
    </>
  );
});
