import { computed, createAtom, reaction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock, dayKey } from '@/base/clock';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { registry } from './registry';

const minute = 60_000;

/** Tells its observers when the next minute begins, and on return to the foreground: the phone may have slept over it. */
class Minutes {
  readonly #atom = createAtom(
    'Minutes',
    () => this.#watch(),
    () => this.#cleanups.run(),
  );
  readonly #cleanups = new Cleanups();
  #timer: ReturnType<typeof setTimeout> | undefined;

  observe(): void {
    this.#atom.reportObserved();
  }

  #watch(): void {
    this.#waitForEnd();
    this.#cleanups.add(() => clearTimeout(this.#timer));
    const isInForeground = () => registry.findOrNull(AppLifecycle)?.isInForeground;
    this.#cleanups.add(reaction(isInForeground, () => this.#beginMinute()));
  }

  #beginMinute(): void {
    this.#waitForEnd();
    this.#atom.reportChanged();
  }

  #waitForEnd(): void {
    // A timer stands still while the phone sleeps, and would come too late by as much.
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.#beginMinute(), minute - (clock.now().getTime() % minute));
  }
}

const minutes = new Minutes();

/** Looked at each minute: a timer for midnight would miss a clock that is set while the application runs. */
const day = computed(() => {
  minutes.observe();
  return dayKey(clock.now());
});

/** The local calendar day for whatever shows or counts by days. */
export const today = {
  /** "2027-01-01". Observable. */
  get key(): string {
    day.get();
    // That one may be a moment behind.
    return dayKey(clock.now());
  },
};

/** What calls it while it is drawn is drawn again each minute: for texts such as "3分钟前". */
export const observeMinutes = () => minutes.observe();
