import { createAtom, reaction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock, dayKey, startOfDay } from '@/base/clock';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { registry } from './registry';

/** Tells its observers when the next span of time begins, or on return to the foreground when the phone slept over it. */
class TimeSpans {
  readonly #atom = createAtom(
    'TimeSpans',
    () => this.#watch(),
    () => this.#cleanups.run(),
  );
  readonly #cleanups = new Cleanups();
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly _endOf: (now: Date) => number) {}

  observe(): void {
    this.#atom.reportObserved();
  }

  #watch(): void {
    this.#waitForEnd();
    this.#cleanups.add(() => clearTimeout(this.#timer));
    const isInForeground = () => registry.findOrNull(AppLifecycle)?.isInForeground;
    this.#cleanups.add(reaction(isInForeground, () => this.#beginSpan()));
  }

  #beginSpan(): void {
    this.#waitForEnd();
    this.#atom.reportChanged();
  }

  #waitForEnd(): void {
    // A timer stands still while the phone sleeps, and would come too late by as much.
    clearTimeout(this.#timer);
    const now = clock.now();
    this.#timer = setTimeout(() => this.#beginSpan(), this._endOf(now) - now.getTime());
  }
}

const minute = 60_000;
const days = new TimeSpans((now) => startOfDay(now, 1).getTime());
const minutes = new TimeSpans((now) => (Math.floor(now.getTime() / minute) + 1) * minute);

/** The local calendar day for whatever shows or counts by days. */
export const today = {
  /** "2027-01-01". Observable. */
  get key(): string {
    days.observe();
    return dayKey(clock.now());
  },
};

/** What calls it while it is drawn is drawn again each minute: for texts such as "3分钟前". */
export const observeMinutes = () => minutes.observe();
