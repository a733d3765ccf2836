import { log } from '@/base/log';

/** Notifications of one kind; on a phone the student can silence each kind apart. */
export interface NotificationChannel {
  readonly id: string;
  readonly name: string;
  readonly description: string;
  /** The name of a file in `assets/public/sounds/`, without its ending. */
  readonly sound: string;
}

export interface LocalNotification {
  /** A later notification with the same number takes the place of this one. */
  readonly id: number;
  readonly channel: NotificationChannel;
  readonly title: string;
  readonly body: string;
  /** For the tap: the name of the feature, then "|" and what it needs to know. */
  readonly payload?: string;
}

/** Notifications that the device shows by itself. `AppPermissions` asks whether the student wants them. */
export abstract class LocalNotifications {
  readonly #handlers = new Map<string, (payload: string) => void>();

  abstract openChannel(channel: NotificationChannel): Promise<void>;
  /** False when the student will not see it. */
  abstract show(notification: LocalNotification): Promise<boolean>;
  /** Shows it at that time, whether the application still runs or not. False where the device can't do that. */
  abstract schedule(notification: LocalNotification, time: Date): Promise<boolean>;
  /** Takes back what is scheduled under this number. */
  abstract cancel(id: number): Promise<void>;

  /** Hands the taps on one feature's notifications to it, with the whole payload. Gives the end of that. */
  onTap(feature: string, handler: (payload: string) => void): () => void {
    this.#handlers.set(feature, handler);
    return () => {
      if (this.#handlers.get(feature) === handler) this.#handlers.delete(feature);
    };
  }

  protected reportTap({ payload }: LocalNotification): void {
    if (payload) this.#handlers.get(payload.split('|', 1)[0]!)?.(payload);
  }
}

/** A page can notify only while it is open. It plays the sounds itself, also where notifications are not allowed. */
export class BrowserNotifications extends LocalNotifications {
  readonly #sounds = new Map<string, HTMLAudioElement>();

  override async openChannel({ sound }: NotificationChannel): Promise<void> {
    if (this.#sounds.has(sound)) return;
    // Loads at once: there may be no network when it is needed.
    const audio = new Audio(`/sounds/${sound}.wav`);
    audio.preload = 'auto';
    this.#sounds.set(sound, audio);
  }

  override async show(notification: LocalNotification): Promise<boolean> {
    const { id, channel, title, body } = notification;
    this.#sounds
      .get(channel.sound)
      ?.play()
      .catch((error) => log('⚠️ 提示音播放失败: ', error));
    if (typeof Notification === 'undefined' || Notification.permission !== 'granted') return false;
    try {
      const shown = new Notification(title, { body, tag: String(id), icon: '/images/icon.svg', silent: true });
      shown.onclick = () => {
        window.focus();
        shown.close();
        this.reportTap(notification);
      };
      return true;
    } catch (error) {
      // Browsers on phones let only a background script notify.
      log('⚠️ 通知显示失败: ', error);
      return false;
    }
  }

  override async schedule(): Promise<boolean> {
    return false;
  }

  override async cancel(): Promise<void> {}
}
