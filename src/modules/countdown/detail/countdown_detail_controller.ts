import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import type { Subscription } from 'rxjs';
import { firstTap } from '@/base/first_tap';
import { CountdownModel } from '@/models/countdown_model';
import type { ReminderModel } from '@/models/reminder_model';
import type { CountdownHomeController } from '../countdown_home_controller';

/** The countdown of one detail page and of its reminder sheet: always the stored one, whether or not a list has it. */
export class CountdownDetailController {
  /** Undefined until it is read; null when there is none. */
  countdown: CountdownModel | null | undefined;
  hasFailed = false;
  readonly #home: CountdownHomeController;
  readonly #tap = firstTap();
  #id = '';
  #following: Subscription | undefined;

  constructor(shown: CountdownModel | string | undefined, home: CountdownHomeController) {
    this.#home = home;
    makeAutoObservable(this, { countdown: observableRef }, { autoBind: true });
    const isWhole = shown instanceof CountdownModel;
    this.countdown = isWhole ? shown : shown === undefined ? null : undefined;
    if (shown !== undefined) this.follow(isWhole ? shown.id : shown);
  }

  onClose(): void {
    this.#following?.unsubscribe();
  }

  /** Out of a demonstration row comes a countdown with an id of its own. */
  follow(id: string): void {
    this.#following?.unsubscribe();
    this.#id = id;
    this.hasFailed = false;
    this.#following = this.#home.onCountdown(id, this._fail).subscribe((countdown) => {
      runInAction(() => {
        this.countdown = countdown;
      });
    });
  }

  readAgain(): void {
    this.follow(this.#id);
  }

  async switchPin(): Promise<void> {
    await this.#tap(async () => {
      const countdown = this.countdown!;
      const look = { color: countdown.getCategoryColor(), icon: null };
      await this.#home.switchPin(countdown, { duration: 2000, look });
    });
  }

  /** Answers whether it is gone. */
  async delete(): Promise<boolean> {
    const countdown = this.countdown!;
    // The page is about to close: it shall not say first that there is nothing to show.
    this.#following?.unsubscribe();
    const isGone = await this.#home.deleteCountdown(countdown);
    if (!isGone) this.follow(countdown.id);
    return isGone;
  }

  /** Answers whether it is stored. */
  addReminder(reminder: ReminderModel): Promise<boolean> {
    return this._changeReminders((stored) => [...stored, reminder]);
  }

  /** Of equal ones the first. */
  removeReminder(reminder: ReminderModel): Promise<boolean> {
    return this._changeReminders((stored) => {
      const index = stored.findIndex((other) => `${other}` === `${reminder}`);
      return index < 0 ? stored : stored.toSpliced(index, 1);
    });
  }

  private _fail(): void {
    this.hasFailed = true;
  }

  private async _changeReminders(
    change: (stored: readonly ReminderModel[]) => readonly ReminderModel[],
  ): Promise<boolean> {
    const { id } = this.countdown!;
    const changed = await this.#home.updateCountdownWithNotifications(id, (stored) => {
      const reminders = change(stored.reminders ?? []);
      return stored.copyWith({ reminders: reminders.length > 0 ? reminders : null });
    });
    if (changed && changed.id !== id) this.follow(changed.id);
    return changed !== null;
  }
}
