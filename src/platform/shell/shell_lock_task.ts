import { log } from '@/base/log';
import { LockTask } from '../lock_task';
import type { Preferences } from '../preferences';
import { phone } from './phone_plugin';

const pause = 500;
/** Kept while a session wants the lock: one that ends with its page can't give the screen free any more. */
const mark = 'isScreenLockWanted';

/** Nothing tells when the student agrees to the lock or leaves it, so the phone is asked while a session wants it. */
export class ShellLockTask extends LockTask {
  #watch: ReturnType<typeof setInterval> | undefined;

  constructor(private readonly _preferences: Preferences) {
    super();
    if (_preferences.getBool(mark)) void this.leave();
  }

  override async enter(): Promise<boolean> {
    this._preferences.setBool(mark, true);
    await phone.pinScreen();
    clearInterval(this.#watch);
    const watch = setInterval(async () => {
      const { value } = await phone.isScreenPinned();
      // An answer may come after the end.
      if (this.#watch === watch) this.setOn(value);
    }, pause);
    this.#watch = watch;
    return true;
  }

  override async leave(): Promise<void> {
    clearInterval(this.#watch);
    this.#watch = undefined;
    this.setOn(false);
    this._preferences.remove(mark);
    await phone.unpinScreen().catch((error) => log('❌ 解除屏幕锁定失败: ', error));
  }
}
