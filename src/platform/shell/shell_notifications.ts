import { type LocalNotificationSchema, LocalNotifications as plugin } from '@capacitor/local-notifications';
import { log } from '@/base/log';
import { type LocalNotification, LocalNotifications, type NotificationChannel } from '../local_notifications';

const importance = { high: 4, max: 5 } as const;

/** The phone shows these by itself, whether the application runs or not. */
export class ShellNotifications extends LocalNotifications {
  constructor() {
    super();
    plugin
      .addListener('localNotificationActionPerformed', ({ notification }) => this.reportTap(notification.extra ?? {}))
      .catch((error) => log('❌ 无法接收通知点击: ', error));
  }

  override async openChannel(channel: NotificationChannel): Promise<void> {
    const { id, name, description, sound } = channel;
    await plugin.createChannel({
      id,
      name,
      description,
      sound: `${sound}.wav`,
      importance: importance[channel.importance],
      vibration: true,
      lights: false,
    });
  }

  override async show(notification: LocalNotification): Promise<boolean> {
    return post(schemaOf(notification));
  }

  override async schedule(notification: LocalNotification, at: Date): Promise<boolean> {
    // Without the last setting a sleeping phone stays silent.
    return post({ ...schemaOf(notification), schedule: { at, allowWhileIdle: true } });
  }

  override async cancel(id: number): Promise<void> {
    await plugin.cancel({ notifications: [{ id }] });
  }

  override async pendingIds(feature: string): Promise<number[]> {
    const { notifications } = await plugin.getPending();
    return notifications.filter(({ extra }) => extra?.payload?.startsWith(`${feature}|`)).map(({ id }) => id);
  }
}

/** Asks for nothing first: a `cancel` right after it would overtake it, and a session that is over would still ring. */
async function post(notification: LocalNotificationSchema): Promise<boolean> {
  try {
    await plugin.schedule({ notifications: [notification] });
    return true;
  } catch (error) {
    // The plug-in fails where the student has forbidden notifications.
    if (!(await plugin.areEnabled()).value) return false;
    throw error;
  }
}

const schemaOf = ({ id, channel, title, body, payload }: LocalNotification) => ({
  id,
  channelId: channel.id,
  title,
  body,
  // Android shows one line of the text, and all of it when the student opens it.
  largeBody: body,
  extra: { payload },
});
