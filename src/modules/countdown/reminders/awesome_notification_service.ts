import { compareStructural, makeAutoObservable, reaction, runInAction } from 'mobx';
import { atMost } from '@/base/at_most';
import { Cleanups } from '@/base/cleanups';
import { clock, daysBetween } from '@/base/clock';
import { log } from '@/base/log';
import { sharedRuns } from '@/base/shared_runs';
import { hashOf } from '@/base/text';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { observeMinutes } from '@/core/today';
import type { CountdownModel } from '@/models/countdown_model';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { type LocalNotification, LocalNotifications, type NotificationChannel } from '@/platform/local_notifications';
import { AppPermissions } from '@/platform/permissions';
import { CountdownRepository } from '../countdown_repository';
import { type NotificationSettings, readNotificationSettings } from './notification_settings';
import { channels, reminderTexts } from './reminder_texts';

interface Ring {
  readonly id: number;
  readonly countdown: CountdownModel;
  readonly channel: NotificationChannel;
  readonly customMessage: string | null;
  readonly time: Date;
}

interface Scheduled {
  readonly notification: LocalNotification;
  readonly time: Date;
}

/** Names this feature in what a tap brings back. */
const feature = 'countdown_reminder';
/** How long the student may think about the system's question. Browsers let it stand unanswered for ever. */
const patience = 10_000;
/** Phones take 500 of one application, and others need some, too. */
const mostRings = 400;

/**
 * Makes the phone remind of countdowns as they are stored: after each start and each change, what lies ahead is
 * scheduled, and what has gone is taken back. Where the device can't ring by itself, the open application does.
 */
export class AwesomeNotificationService {
  static readonly lives = 'always';
  /** Only while the student allows notifications. */
  notificationsEnabled = false;
  /** What the phone holds, by number, as far as it is known; null until the phone has been asked. */
  #scheduled: Map<number, Scheduled | undefined> | null = null;
  /** What this application has to ring itself, and the last moment at which it looked. */
  #ownRings: readonly Ring[] = [];
  #lastLook = clock.now();
  readonly #cleanups = new Cleanups();
  readonly #store = registry.find(CountdownRepository);
  readonly #phone = registry.find(LocalNotifications);
  readonly #permissions = registry.find(AppPermissions);
  readonly #lifecycle = registry.find(AppLifecycle);
  readonly #align = sharedRuns(() => this._align());

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true });
  }

  onInit(): void {
    const open = (payload: string) =>
      void navigator.toNamed('/countdown/detail', { arguments: payload.split('|')[1]! });
    this.#cleanups.add(this.#phone.onTap(feature, open));
    this.#cleanups.add(this.#store.writtenIds.subscribe(() => void this.#align()));
    // The permission may have been given or taken in the system's settings.
    this.#cleanups.add(reaction(() => this.#lifecycle.isInForeground, this._readPermission, { fireImmediately: true }));
    this.#cleanups.add(reaction(now, this._ringDue));
    void this.#align();
  }

  onClose(): void {
    this.#cleanups.run();
  }

  /** Lets the system ask for the permission, where it is still to be asked; `notificationsEnabled` is the answer. */
  async initializeNotifications(): Promise<void> {
    await this._takePermission(atMost(patience, this.#permissions.request('notifications'), 'denied'));
    // What the phone refused before, it may take now.
    void this.#align();
  }

  private async _readPermission(): Promise<void> {
    await this._takePermission(this.#permissions.status('notifications'));
  }

  private async _takePermission(answer: Promise<string>): Promise<void> {
    const status = await answer.catch((error) => log('❌ 通知服务初始化失败: ', error));
    runInAction(() => {
      this.notificationsEnabled = status === 'granted';
    });
  }

  private async _align(): Promise<void> {
    try {
      const rings = ringsOf(await this.#store.getReminding(), readNotificationSettings());
      const wanted = new Set(rings.map(({ id }) => id));
      this.#scheduled ??= new Map((await this.#phone.pendingIds(feature)).map((id) => [id, undefined]));
      for (const [id, known] of [...this.#scheduled]) {
        if (wanted.has(id)) continue;
        // One that has rung may not have been read yet, and would vanish from the phone's screen.
        if (!known || known.time > clock.now()) await this.#phone.cancel(id);
        this.#scheduled.delete(id);
      }
      this.#ownRings = await this._schedule(rings, this.#scheduled);
    } catch (error) {
      log('❌ 更新倒数日提醒失败: ', error);
    }
  }

  /** Gives what the phone doesn't ring by itself. */
  private async _schedule(rings: readonly Ring[], scheduled: Map<number, Scheduled | undefined>): Promise<Ring[]> {
    const left: Ring[] = [];
    for (const ring of rings) {
      const { id, channel, time } = ring;
      const notification = notificationOf(ring, time);
      if (compareStructural(scheduled.get(id), { notification, time })) continue;
      await this.#phone.openChannel(channel);
      if (await this.#phone.schedule(notification, time)) scheduled.set(id, { notification, time });
      else left.push(ring);
    }
    return left;
  }

  /** A timer for a far day would fire at once, so this looks each minute for what has become due since the last look. */
  private _ringDue(moment: Date): void {
    const due = this.#ownRings.filter(({ time }) => time > this.#lastLook && time <= moment);
    this.#lastLook = moment;
    if (!this.notificationsEnabled) return;
    // After a night's sleep much may be due: of each countdown the last one says it all, unless its day is over by now.
    for (const ring of new Map(due.map((ring) => [ring.countdown.id, ring])).values()) {
      if (ring.countdown.isExpired && daysBetween(ring.time, moment) > 0) continue;
      this.#phone.show(notificationOf(ring, moment)).catch((error) => log('❌ 倒数日提醒显示失败: ', error));
    }
  }
}

function now(): Date {
  observeMinutes();
  return clock.now();
}

/** The reminders that lie ahead, the next ones first. Two equal ones of a countdown are one. */
function ringsOf(countdowns: readonly CountdownModel[], settings: NotificationSettings): Ring[] {
  const present = clock.now();
  const rings = new Map<number, Ring>();
  for (const countdown of countdowns) {
    const channel = channels.get(countdown.type);
    for (const reminder of countdown.reminders ?? []) {
      const time = reminder.momentFor(countdown.targetDate);
      if (!channel || !reminder.enabled || time <= present || !settings.allows(time)) continue;
      const id = numberOf(`${countdown.id}_${reminder}`);
      rings.set(id, { id, countdown, channel, customMessage: settings.customMessage, time });
    }
  }
  return [...rings.values()].sort((a, b) => a.time.getTime() - b.time.getTime()).slice(0, mostRings);
}

/** As it is to be read at that moment. */
function notificationOf({ id, countdown, channel, customMessage }: Ring, moment: Date): LocalNotification {
  const texts = reminderTexts(countdown, daysBetween(moment, countdown.targetDate), customMessage);
  return { id, channel, ...texts, payload: `${feature}|${countdown.id}|${countdown.title}` };
}

/** The same for the same text in every run, from 1 on: 0 is the end of a focus session. */
const numberOf = (text: string) => (hashOf(text) % 2_147_483_646) + 1;
