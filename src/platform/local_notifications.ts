import { log } from '@/base/log';
import type { sounds } from '../../scripts/make_sounds.mjs';

/** Notifications of one kind; on a phone the student can silence each kind apart. */
export interface NotificationChannel {
  readonly id: string;
  readonly name: string;
  readonly description: string;
  /** Whether it only sounds or also covers a part of the screen. */
  readonly importance: 'high' | 'max';
  readonly sound: keyof typeof sounds;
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

/** Notifications as the device can show them. Features go through `Reminders` and `NotificationPermission`. */
export abstract class LocalNotifications {
  readonly #handlers = new Map<string, (payload: string) => void>();
  /** Taps that nobody has asked for yet: one may have started the application. */
  readonly #taps = new Map<string, string>();

  abstract openChannel(channel: NotificationChannel): Promise<void>;
  /** False when the student will not see it. */
  abstract show(notification: LocalNotification): Promise<boolean>;
  /** Shows it at that time, whether the application still runs or not. False where the device can't do that. */
  abstract schedule(notification: LocalNotification, time: Date): Promise<boolean>;
  /** Takes back what is scheduled under this number. */
  abstract cancel(id: number): Promise<void>;
  /** The numbers under which the device holds notifications of this feature, also from earlier runs. */
  abstract pendingIds(feature: string): Promise<number[]>;

  /**
   * Hands the taps on one feature's notifications to it, with the whole payload; the last one also when it came before
   * anybody listened. Gives the end of that.
   */
  onTap(feature: string, handler: (payload: string) => void): () => void {
    this.#handlers.set(feature, handler);
    const payload = this.#taps.get(feature);
    this.#taps.delete(feature);
    if (payload !== undefined) handler(payload);
    return () => {
      if (this.#handlers.get(feature) === handler) this.#handlers.delete(feature);
    };
  }

  protected reportTap({ payload }: Pick<LocalNotification, 'payload'>): void {
    if (!payload) return;
    const feature = payload.split('|', 1)[0]!;
    const handler = this.#handlers.get(feature);
    if (handler) handler(payload);
    else this.#taps.set(feature, payload);
  }
}

/** A page can notify only while it is open. It plays the sounds itself, also where notifications are not allowed. */
export class BrowserNotifications extends LocalNotifications {
  readonly #sounds = new Map<string, HTMLAudioElement>();

  constructor() {
    super();
    // Notifications that the background script has shown come back through it, or with the address that it opens.
    navigator.serviceWorker?.addEventListener('message', ({ data }) => this.reportTap({ payload: data?.tap }));
    const payload = new URLSearchParams(location.search).get('tap');
    if (payload === null) return;
    history.replaceState(history.state, '', location.pathname);
    this.reportTap({ payload });
  }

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
    const options = { body, tag: String(id), icon: '/images/icon-512.png', silent: true };
    try {
      // Browsers on phones let only a background script notify.
      const worker = await navigator.serviceWorker?.getRegistration();
      if (worker?.active) {
        await worker.showNotification(title, { ...options, data: notification.payload });
        return true;
      }
      const shown = new Notification(title, options);
      shown.onclick = () => {
        window.focus();
        shown.close();
        this.reportTap(notification);
      };
      return true;
    } catch (error) {
      log('⚠️ 通知显示失败: ', error);
      return false;
    }
  }

  override async schedule(): Promise<boolean> {
    return false;
  }

  override async cancel(): Promise<void> {}

  override async pendingIds(): Promise<number[]> {
    return [];
  }
}
