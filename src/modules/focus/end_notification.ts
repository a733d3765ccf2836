import { atMost } from '@/base/at_most';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { type LocalNotification, LocalNotifications } from '@/platform/local_notifications';
import { AppPermissions } from '@/platform/permissions';

const name = '晴窗手帐专注通知';

const notification: LocalNotification = {
  id: 0,
  channel: {
    id: 'focus_assistant_channel',
    name,
    description: '专注时间结束提醒',
    importance: 'max',
    sound: 'festival_reminder',
  },
  title: name,
  body: '您的专注时间已结束',
};

/** How long a session waits until the student has answered the system's question. */
const patience = 3000;

/** Tells the student that a session is over, also while the phone sleeps and no timer of the application runs. */
export class EndNotification {
  readonly #notifications = registry.find(LocalNotifications);
  readonly #permissions = registry.find(AppPermissions);
  #isScheduled = Promise.resolve(false);

  /** False when there can be no notifications. A refused permission is no failure: they are then just not shown. */
  async prepare(): Promise<boolean> {
    try {
      await atMost(patience, this.#permissions.request('notifications'), null);
      await this.#notifications.openChannel(notification.channel);
      return true;
    } catch (error) {
      log('❌ 通知初始化失败: ', error);
      return false;
    }
  }

  schedule(time: Date): void {
    this.#isScheduled = this.#notifications.schedule(notification, time).catch((error) => {
      log('❌ 专注结束通知预约失败: ', error);
      return false;
    });
  }

  takeBack(): void {
    this.#isScheduled = Promise.resolve(false);
    this.#notifications.cancel(notification.id).catch((error) => log('❌ 专注结束通知取消失败: ', error));
  }

  /** At the end of a session. What is scheduled comes by itself. */
  async show(): Promise<void> {
    try {
      if (!(await this.#isScheduled)) await this.#notifications.show(notification);
    } catch (error) {
      log('❌ 专注结束通知显示失败: ', error);
    }
  }
}
