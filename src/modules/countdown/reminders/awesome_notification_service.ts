import { reaction } from 'mobx';
import { atMost } from '@/base/at_most';
import { Cleanups } from '@/base/cleanups';
import { daysBetween } from '@/base/clock';
import { log } from '@/base/log';
import { sharedRuns } from '@/base/shared_runs';
import { navigator, type PageOf } from '@/core/navigator';
import { NotificationPermission } from '@/core/notification_permission';
import { registry } from '@/core/registry';
import { Reminders } from '@/core/reminders';
import { today } from '@/core/today';
import type { CountdownModel } from '@/models/countdown_model';
import { CountdownRepository } from '../countdown_repository';
import { type NotificationSettings, readNotificationSettings } from './notification_settings';
import { channels, reminderTexts } from './reminder_texts';

/** How long the student may think about the system's question. Browsers let it stand unanswered for ever. */
const patience = 10_000;

/** Makes the phone remind of countdowns as they are stored, after each start, each change and each midnight. */
export class AwesomeNotificationService {
  static readonly lives = 'always';
  readonly #cleanups = new Cleanups();
  readonly #store = registry.find(CountdownRepository);
  readonly #reminders = registry.find(Reminders, 'countdown_reminder');
  readonly #permission = registry.find(NotificationPermission);
  readonly #align = sharedRuns(() => this._align());

  onInit(): void {
    this.#cleanups.add(this.#reminders.onTap((opens) => openCountdown(opens.split('|')[0]!)));
    this.#cleanups.add(this.#store.writtenIds.subscribe(() => void this.#align()));
    const align = () => void this.#align();
    this.#cleanups.add(reaction(() => today.key, align, { fireImmediately: true }));
  }

  onClose(): void {
    this.#cleanups.run();
  }

  /** Observable. Only while the student allows notifications. */
  get notificationsEnabled(): boolean {
    return this.#permission.isGranted;
  }

  /** Lets the system ask for the permission, where it is still to be asked; `notificationsEnabled` is the answer. */
  async initializeNotifications(): Promise<void> {
    try {
      await atMost(patience, this.#permission.ask(), false);
    } catch (error) {
      log('❌ 通知服务初始化失败: ', error);
    }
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

/** Several reminders tapped in turn leave one page of each countdown. */
function openCountdown(id: string): void {
  const isShown = ({ arguments: shown }: PageOf<'/countdown/detail'>) =>
    (typeof shown === 'string' ? shown : shown.id) === id;
  const open = navigator.openPages('/countdown/detail').find(isShown);
  if (open && open === navigator.topPage) return;
  navigator.toNamed('/countdown/detail', { arguments: id });
  open?.close();
}

function remindersOf(countdown: CountdownModel, settings: NotificationSettings, isAllowed: () => boolean) {
  const { id, title, type, targetDate } = countdown;
  const channel = channels.get(type);
  if (!channel) return [];
  const rings = (countdown.reminders ?? [])
    .filter(({ enabled }) => enabled)
    .map((reminder) => reminder.momentFor(targetDate))
    .map((time) => ({ key: `${id}_${time.getTime()}`, time }))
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
      const isOver = daysBetween(moment, targetDate) < 0 && daysBetween(time, moment) > 0;
      return isAllowed() && isLast && !isOver ? textsOn(moment) : null;
    },
  }));
}
