import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { AwesomeNotificationService } from './awesome_notification_service';

/** Asks for the permission where it is missing. False says that no reminder comes until the student gives it. */
export async function checkNotifications(): Promise<boolean> {
  const notifications = registry.find(AwesomeNotificationService);
  if (!notifications.notificationsEnabled) await notifications.initializeNotifications();
  return notifications.notificationsEnabled;
}

/** For reminders that are stored already: nothing waits for the student's answer. */
export async function tellIfSilent(): Promise<void> {
  if (await checkNotifications()) return;
  navigator.snackbar('提醒已保存', '在设置中开启通知权限后，手机才会提醒', { tone: 'warning', once: true });
}
