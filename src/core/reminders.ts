import { compareStructural, reaction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { hashOf } from '@/base/text';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { type LocalNotification, LocalNotifications } from '@/platform/local_notifications';
import { NotificationPermission } from './notification_permission';
import { registry } from './registry';
import { observeMinutes } from './today';

type Texts = Pick<LocalNotification, 'title' | 'body'>;

export interface Reminder extends Texts, Pick<LocalNotification, 'channel'> {
  /** Names it within its feature, in later runs, too. */
  readonly key: string;
  readonly time: Date;
  /** What a tap hands to `onTap`. */
  readonly opens?: string;
  /** What the open application shows where the device can't, perhaps long after the time; null for nothing. */
  readonly textsAt?: (moment: Date) => Texts | null;
}

const minute = 60_000;
/** Phones take 500 of one application, and other features need some, too. */
const mostReminders = 400;
/** The end of a focus session, which phones have always held under this number, and without the name of its feature. */
const fixedNumbers: ReadonlyMap<string, number> = new Map([['focus|end', 0]]);

/**
 * The reminders of one feature, found by its name: `registry.find(Reminders, 'homework')`. The device shows them at their
 * time, whether the application runs or not; where it can't do that, the application does while it is open.
 */
export class Reminders {
  static readonly lives = 'always';
  /** What the device holds, by number; undefined stands for what an earlier run has left there. */
  readonly #scheduled = new Map<number, Reminder | undefined>();
  #knowsEarlierRuns = false;
  /** What the device has not taken, or not yet. */
  readonly #own = new Map<number, Reminder>();
  #timer: ReturnType<typeof setTimeout> | undefined;
  readonly #cleanups = new Cleanups();
  readonly #device = registry.find(LocalNotifications);
  readonly #feature: string;

  constructor(feature: string) {
    this.#feature = feature;
  }

  onInit(): void {
    this.#cleanups.add(() => clearTimeout(this.#timer));
    const now = () => {
      observeMinutes();
      return clock.now();
    };
    this.#cleanups.add(reaction(now, () => this.#showDue()));
    // What the device has refused, it may take now.
    const [lifecycle, permission] = [registry.find(AppLifecycle), registry.find(NotificationPermission)];
    const isWelcome = () => lifecycle.isInForeground && permission.isGranted;
    this.#cleanups.add(reaction(isWelcome, (isNow) => isNow && void this.#offerAll()));
  }

  onClose(): void {
    this.#cleanups.run();
  }

  /** Hands over what the tapped reminder opens, also when the tap has started the application. Gives the end of that. */
  onTap(open: (what: string) => void): () => void {
    return this.#device.onTap(this.#feature, (payload) => open(payload.slice(this.#feature.length + 1)));
  }

  /** Takes the place of an earlier one with the same key. One whose time has come is shown at once. */
  async set(reminder: Reminder): Promise<void> {
    this.#want(reminder);
    await this.#offer(reminder);
    this.#showDue();
  }

  /** Also one that an earlier run has set. */
  takeBack(key: string): void {
    this.#cancel(this.#numberOf(key));
  }

  /**
   * Sets those that lie ahead, and takes back all others of the feature, also those of earlier runs: the device knows by
   * what they open whose they are. Fails when it doesn't tell.
   */
  async setAll(reminders: readonly (Reminder & { readonly opens: string })[]): Promise<void> {
    if (!this.#knowsEarlierRuns) {
      for (const id of await this.#device.pendingIds(this.#feature)) {
        if (!this.#scheduled.has(id)) this.#scheduled.set(id, undefined);
      }
      this.#knowsEarlierRuns = true;
    }
    // What has come due while the device slept is no longer among them.
    this.#showDue();
    const present = clock.now();
    const next = reminders.filter(({ time }) => time > present).sort(byTime);
    const wanted = new Map(next.slice(0, mostReminders).map((reminder) => [this.#numberOf(reminder.key), reminder]));
    for (const id of new Set([...this.#scheduled.keys(), ...this.#own.keys()])) {
      if (wanted.has(id)) continue;
      const known = this.#scheduled.get(id);
      // One that has come may not have been read yet, and would vanish from the phone's screen.
      if (known && known.time <= present) this.#scheduled.delete(id);
      else this.#cancel(id);
    }
    for (const reminder of wanted.values()) this.#want(reminder);
    await this.#offerAll();
    this.#showDue();
  }

  #want(reminder: Reminder): void {
    const id = this.#numberOf(reminder.key);
    const known = this.#scheduled.get(id);
    if (known && compareStructural({ ...known, textsAt: null }, { ...reminder, textsAt: null })) return;
    this.#scheduled.delete(id);
    this.#own.set(id, reminder);
  }

  async #offerAll(): Promise<void> {
    for (const reminder of [...this.#own.values()]) await this.#offer(reminder);
  }

  /** Asks the device at once, so that whatever is wanted a moment later reaches it later, too. */
  async #offer(reminder: Reminder): Promise<void> {
    const { key, channel, time } = reminder;
    const id = this.#numberOf(key);
    const isWanted = () => this.#own.get(id) === reminder;
    if (!isWanted()) return;
    try {
      const [, isTaken] = await Promise.all([
        this.#device.openChannel(channel),
        time > clock.now() && this.#device.schedule(this.#notificationOf(reminder, reminder), time),
      ]);
      if (!isTaken || !isWanted()) return;
      this.#own.delete(id);
      this.#scheduled.set(id, reminder);
    } catch (error) {
      log('❌ 预约提醒失败: ', error);
    }
  }

  #cancel(id: number): void {
    this.#own.delete(id);
    this.#scheduled.delete(id);
    this.#device.cancel(id).catch((error) => log('❌ 取消提醒失败: ', error));
  }

  /**
   * Runs each minute, too, and on return to the foreground: a timer for a far day would fire at once, and any timer stands
   * still while the device sleeps.
   */
  #showDue(): void {
    clearTimeout(this.#timer);
    const moment = clock.now();
    for (const reminder of [...this.#own.values()].sort(byTime)) {
      const wait = reminder.time.getTime() - moment.getTime();
      if (wait > 0) {
        if (wait < minute) this.#timer = setTimeout(() => this.#showDue(), wait);
        return;
      }
      this.#own.delete(this.#numberOf(reminder.key));
      const texts = reminder.textsAt ? reminder.textsAt(moment) : reminder;
      if (!texts) continue;
      this.#device.show(this.#notificationOf(reminder, texts)).catch((error) => log('❌ 显示提醒失败: ', error));
    }
  }

  #notificationOf({ key, channel, opens }: Reminder, { title, body }: Texts): LocalNotification {
    const payload = opens === undefined ? undefined : `${this.#feature}|${opens}`;
    return { id: this.#numberOf(key), channel, title, body, payload };
  }

  /** The same in every run, and another one for each feature. */
  #numberOf(key: string): number {
    const name = `${this.#feature}|${key}`;
    return fixedNumbers.get(name) ?? (hashOf(name) % 2_147_483_646) + 1;
  }
}

const byTime = (a: Reminder, b: Reminder) => a.time.getTime() - b.time.getTime();
