import { NotificationPermission } from '@/core/notification_permission';
import { registry } from '@/core/registry';
import { tellFailure } from '@/core/tell_failure';
import type { ReminderModel } from '@/models/reminder_model';
import { CountdownRepository } from '../countdown_repository';
import { AwesomeNotificationService } from './awesome_notification_service';

/** Asks for the permission where it is missing. False says that no reminder would ever come. */
export async function checkNotifications(): Promise<boolean> {
  const notifications = registry.find(AwesomeNotificationService);
  if (!notifications.notificationsEnabled) await notifications.initializeNotifications();
  return notifications.notificationsEnabled;
}

/** Gives them to the stored countdown once the student allows notifications, unless it has others or is gone by then. */
export async function remindOnceAllowed(id: string, reminders: readonly ReminderModel[]): Promise<void> {
  try {
    if (!(await registry.find(NotificationPermission).ask())) return;
    await registry
      .find(CountdownRepository)
      .updateCountdown(id, (stored) => (stored.reminders ? stored : stored.copyWith({ reminders })));
  } catch (error) {
    tellFailure('操作失败', '提醒没有保存: ', error);
  }
}
