import { reaction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { registry } from './registry';

/**
 * Measures how long something lasts. The phone's own clock may be set at any moment, and its uptime stands still while it
 * sleeps. But it only sleeps with a dark screen: any other leap of its clock is no time that has passed.
 */
export class SteadyClock {
  static readonly lives = 'always';
  #shown = clock.now().getTime();
  #uptime = clock.uptime();
  #wasDark = false;
  #time = this.#shown;
  readonly #lifecycle = registry.find(AppLifecycle);
  readonly #cleanups = new Cleanups();

  onInit(): void {
    this.#cleanups.add(reaction(() => this.#lifecycle.isInForeground, this.now));
  }

  onClose(): void {
    this.#cleanups.run();
  }

  /** Milliseconds since some moment. They never run backwards. */
  readonly now = (): number => {
    const [shown, uptime, isDark] = [clock.now().getTime(), clock.uptime(), !this.#lifecycle.isInForeground];
    const awake = Math.max(0, uptime - this.#uptime);
    this.#time += isDark || this.#wasDark ? Math.max(awake, shown - this.#shown) : awake;
    this.#shown = shown;
    this.#uptime = uptime;
    this.#wasDark = isDark;
    return this.#time;
  };

  /** What the phone's clock, as it is set now, shows at a moment of this one. */
  dateOf(time: number): Date {
    return new Date(Math.round(clock.now().getTime() + time - this.now()));
  }

  /** The moment at which the phone's clock, as it is set now, shows this date. */
  timeOf(date: Date): number {
    return this.now() + date.getTime() - clock.now().getTime();
  }
}
