import { makeObservable, observable, runInAction } from 'mobx';

/** Holds the phone to this application, so that no other one can be opened. */
export abstract class LockTask {
  /** Observable. The student may have to agree first, and can leave the lock by hand. */
  isOn = false;

  constructor() {
    makeObservable(this, { isOn: observable });
  }

  /** Asks the system for the lock; `isOn` tells when it holds. False where there is none. */
  abstract enter(): Promise<boolean>;
  abstract leave(): Promise<void>;

  protected setOn(isOn: boolean): void {
    runInAction(() => {
      this.isOn = isOn;
    });
  }
}

/** No page can keep anybody from leaving it. */
export class BrowserLockTask extends LockTask {
  override async enter(): Promise<boolean> {
    return false;
  }
  override async leave(): Promise<void> {}
}
