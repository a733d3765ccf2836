import { type LocalNotificationSchema, LocalNotifications as plugin } from '@capacitor/local-notifications';
import { inOrder } from '@/base/in_order';
import { log } from '@/base/log';
import { type LocalNotification, LocalNotifications, type NotificationChannel } from '../local_notifications';

const importance = { high: 4, max: 5 } as const;

/** The phone shows these by itself, whether the application runs or not. */
export class ShellNotifications extends LocalNotifications {
  /** A `cancel` right after what it takes back must not overtake it. */
  readonly #inOrder = inOrder();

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
    return this.#inOrder(() => post(schemaOf(notification)));
  }

  override async schedule(notification: LocalNotification, at: Date): Promise<boolean> {
    // Without the last setting a sleeping phone stays silent.
    return this.#inOrder(() => post({ ...schemaOf(notification), schedule: { at, allowWhileIdle: true } }));
  }

  override async cancel(id: number): Promise<void> {
    await this.#inOrder(() => plugin.cancel({ notifications: [{ id }] }));
  }

  override async pendingIds(feature: string): Promise<number[]> {
    const { notifications } = await plugin.getPending();
    return notifications.filter(({ extra }) => extra?.payload?.startsWith(`${feature}|`)).map(({ id }) => id);
  }
}

/** For what the student has not allowed, the plug-in itself would ask, whatever is on the screen at that moment. */
async function post(notification: LocalNotificationSchema): Promise<boolean> {
  if (!(await plugin.areEnabled()).value) return false;
  const isExactNotification = (await plugin.checkExactNotificationSetting()).exact_alarm === 'granted';
  await plugin.schedule({ notifications: [{ ...notification, isExactNotification }] });
  return true;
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
