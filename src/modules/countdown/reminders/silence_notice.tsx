/*
 * Shows a notice for as long as the permission is missing, and asks for it on a tap; being an
 * observer, it goes away by itself once the permission is granted.
 */
import { observer } from 'mobx-react-lite';
import { navigator } from '@/core/navigator';
import { Notice } from '@/widgets/draft_notice';
import { useService } from '@/widgets/navigation/page_context';
import { AwesomeNotificationService } from './awesome_notification_service';
import { checkNotifications } from './notification_check';

/** Says beside reminders that none of them will come as things are. */
export const SilenceNotice = observer(() => {
  const { notificationsEnabled } = useService(AwesomeNotificationService);
  if (notificationsEnabled) return null;
  return <Notice text="通知权限未开启，不会提醒" action="开启" onTap={() => void allow()} />;
});

async function allow(): Promise<void> {
  // Where the permission is granted nothing needs saying, as the notice disappears. Otherwise the
  // student is sent to the settings.
  if (await checkNotifications()) return;
  navigator.snackbar('权限不足', '请在设置中开启通知权限', { tone: 'error', once: true });
}
