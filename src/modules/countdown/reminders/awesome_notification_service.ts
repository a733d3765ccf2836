import { makeAutoObservable, reaction, runInAction } from 'mobx';
import { atMost } from '@/base/at_most';
import { Cleanups } from '@/base/cleanups';
import { daysBetween } from '@/base/clock';
import { log } from '@/base/log';
import { sharedRuns } from '@/base/shared_runs';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { Reminders } from '@/core/reminders';
import type { CountdownModel } from '@/models/countdown_model';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { AppPermissions } from '@/platform/permissions';
import { CountdownRepository } from '../countdown_repository';
import { type NotificationSettings, readNotificationSettings } from './notification_settings';
import { channels, reminderTexts } from './reminder_texts';

/** How long the student may think about the system's question. Browsers let it stand unanswered for ever. */
const patience = 10_000;

/** Makes the phone remind of countdowns as they are stored, after each start and each change. */
export class AwesomeNotificationService {
  static readonly lives = 'always';
  /** Only while the student allows notifications. */
  notificationsEnabled = false;
  readonly #cleanups = new Cleanups();
  readonly #store = registry.find(CountdownRepository);
  readonly #reminders = registry.find(Reminders, 'countdown_reminder');
  readonly #permissions = registry.find(AppPermissions);
  readonly #lifecycle = registry.find(AppLifecycle);
  readonly #align = sharedRuns(() => this._align());

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true });
  }

  onInit(): void {
    const open = (countdown: string) =>
      void navigator.toNamed('/countdown/detail', { arguments: countdown.split('|')[0]! });
    this.#cleanups.add(this.#reminders.onTap(open));
    this.#cleanups.add(this.#store.writtenIds.subscribe(() => void this.#align()));
    // The permission may have been given or taken in the system's settings.
    this.#cleanups.add(reaction(() => this.#lifecycle.isInForeground, this._readPermission, { fireImmediately: true }));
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
      const countdowns = await this.#store.getReminding();
      const settings = readNotificationSettings();
      const isAllowed = () => this.notificationsEnabled;
      await this.#reminders.setAll(countdowns.flatMap((countdown) => remindersOf(countdown, settings, isAllowed)));
    } catch (error) {
      log('❌ 更新倒数日提醒失败: ', error);
    }
  }
}

function remindersOf(countdown: CountdownModel, settings: NotificationSettings, isAllowed: () => boolean) {
  const { id, title, type, targetDate } = countdown;
  const channel = channels.get(type);
  if (!channel) return [];
  const rings = (countdown.reminders ?? [])
    .filter(({ enabled }) => enabled)
    .map((reminder) => ({ key: `${id}_${reminder}`, time: reminder.momentFor(targetDate) }))
    .filter(({ time }) => settings.allows(time))
    .sort((a, b) => a.time.getTime() - b.time.getTime());
  const textsOn = (day: Date) => reminderTexts(countdown, daysBetween(day, targetDate), settings.customMessage);
  return rings.map(({ key, time }) => ({
    key,
    time,
    channel,
    opens: `${id}|${title}`,
    ...textsOn(time),
    textsAt(moment: Date) {
      // After a night's sleep much may be due: the last one says it all, unless the day is over by now.
      const isLast = rings.findLast((ring) => ring.time <= moment)?.key === key;
      const isOver = countdown.isExpired && daysBetween(time, moment) > 0;
      return isAllowed() && isLast && !isOver ? textsOn(moment) : null;
    },
  }));
}
