import { createAtom, reaction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock, dayKey, startOfDay } from '@/base/clock';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { registry } from './registry';

/**
 * The local calendar day for whatever shows or counts by days. Observers hear of a new one at midnight, or on return to
 * the foreground when the phone slept over it.
 */
class Today {
  private readonly _atom = createAtom(
    'Today',
    () => this._watch(),
    () => this._cleanups.run(),
  );
  private readonly _cleanups = new Cleanups();
  private _timer: ReturnType<typeof setTimeout> | undefined;

  /** "2027-01-01". Observable. */
  get key(): string {
    this._atom.reportObserved();
    return dayKey(clock.now());
  }

  private _watch(): void {
    this._waitForMidnight();
    this._cleanups.add(() => clearTimeout(this._timer));
    const isInForeground = () => registry.findOrNull(AppLifecycle)?.isInForeground;
    this._cleanups.add(reaction(isInForeground, () => this._atom.reportChanged()));
  }

  private _waitForMidnight(): void {
    const now = clock.now();
    this._timer = setTimeout(() => {
      this._waitForMidnight();
      this._atom.reportChanged();
    }, startOfDay(now, 1).getTime() - now.getTime());
  }
}

export const today = new Today();
