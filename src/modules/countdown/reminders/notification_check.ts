import { registry } from '@/core/registry';
import { AwesomeNotificationService } from './awesome_notification_service';

/** Asks for the permission where it is missing. False says that no reminder would ever come. */
export async function checkNotifications(): Promise<boolean> {
  const notifications = registry.find(AwesomeNotificationService);
  if (!notifications.notificationsEnabled) await notifications.initializeNotifications();
  return notifications.notificationsEnabled;
}
