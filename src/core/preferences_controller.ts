import { makeObservable, observable, runInAction } from 'mobx';
import { Preferences } from '@/platform/preferences';
import { registry } from './registry';

const hintKey = 'longPressHintShown';
const timerKey = 'showFloatingTimer';

/** Typed access to a few settings of the views. */
export class PreferencesController {
  static readonly lives = 'always';
  private _isHintShown = false;
  private _isTimerShown = true;
  readonly #prefs: Preferences;

  constructor(prefs = registry.find(Preferences)) {
    this.#prefs = prefs;
    makeObservable<this, '_isHintShown' | '_isTimerShown'>(this, {
      _isHintShown: observable,
      _isTimerShown: observable,
    });
    this._isHintShown = prefs.getBool(hintKey) ?? false;
    this._isTimerShown = prefs.getBool(timerKey) ?? true;
  }

  getPrefs(): Preferences {
    return this.#prefs;
  }

  /** Whether the floating focus timer is shown. Observable. */
  getBoolSetting(): boolean {
    return this._isTimerShown;
  }

  setBoolSetting(value: boolean): void {
    this.#prefs.setBool(timerKey, value);
    runInAction(() => {
      this._isTimerShown = value;
    });
  }

  getDoubleSetting(key: string, defaultValue: number): number {
    return this.#prefs.getNumber(key) ?? defaultValue;
  }

  setDoubleSetting(key: string, value: number): void {
    this.#prefs.setNumber(key, value);
  }

  /** Whether the student has seen that a chat message can be pressed long. Observable. */
  get isLongPressHintShown(): boolean {
    return this._isHintShown;
  }

  setLongPressHintShown(): void {
    this.#prefs.setBool(hintKey, true);
    runInAction(() => {
      this._isHintShown = true;
    });
  }
}
