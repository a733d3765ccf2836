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

/** The phone is asked anew only when its clock was set, or when many seconds were a little too long. */
const tolerance = 5000;

/** How long a session waits until the student has answered the system's question. */
const patience = 3000;

/** Tells the student that a session is over, also while the phone sleeps and no timer of the application runs. */
export class EndNotification {
  readonly #reminders = registry.find(Reminders, 'focus');
  readonly #permission = registry.find(NotificationPermission);
  /** For which moment it is set, by the phone's clock. */
  #time: number | null = null;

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

  /** May be called as often as one likes. */
  schedule(time: Date): void {
    if (this.#time !== null && Math.abs(time.getTime() - this.#time) < tolerance) return;
    this.#time = time.getTime();
    void this.#reminders.set({ ...reminder, time });
  }

  takeBack(): void {
    this.#time = null;
    this.#reminders.takeBack(reminder.key);
  }

  /** At the end of a session. What is scheduled for now comes by itself. */
  show(): void {
    const now = clock.now();
    if (this.#time === null || this.#time > now.getTime()) this.schedule(now);
  }
}
