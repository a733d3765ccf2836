import { atMost } from '@/base/at_most';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { NotificationPermission } from '@/core/notification_permission';
import { registry } from '@/core/registry';
import { Reminders } from '@/core/reminders';

const name = '晴窗手帐专注通知';

const reminder = {
  key: 'end',
  channel: {
    id: 'focus_assistant_channel',
    name,
    description: '专注时间结束提醒',
    importance: 'max',
    sound: 'festival_reminder',
  },
  title: name,
  body: '您的专注时间已结束',
} as const;

/** How long a session waits until the student has answered the system's question. */
const patience = 3000;

/** Tells the student that a session is over, also while the phone sleeps and no timer of the application runs. */
export class EndNotification {
  readonly #reminders = registry.find(Reminders, 'focus');
  readonly #permission = registry.find(NotificationPermission);
  #isSet = false;

  /** False when there can be no notifications. A refused permission is no failure: they are then just not shown. */
  async prepare(): Promise<boolean> {
    try {
      await atMost(patience, this.#permission.ask(), null);
      return true;
    } catch (error) {
      log('❌ 通知初始化失败: ', error);
      return false;
    }
  }

  schedule(time: Date): void {
    this.#isSet = true;
    void this.#reminders.set({ ...reminder, time });
  }

  takeBack(): void {
    this.#isSet = false;
    this.#reminders.takeBack(reminder.key);
  }

  /** At the end of a session. What is scheduled comes by itself. */
  show(): void {
    if (!this.#isSet) this.schedule(clock.now());
  }
}
