/** Watches over the place where the student's notes lie. */
export abstract class StorageGuard {
  /** Whether the browser deletes them after seven days without a visit. */
  readonly isForgetful: boolean = false;
  /** Whether the device, nearly full, may delete them. */
  abstract isAtRisk(): Promise<boolean>;
}

export class BrowserStorageGuard extends StorageGuard {
  /** Every browser of an iPhone is Safari beneath, which spares only what stands on the home screen. */
  override readonly isForgetful =
    navigator.vendor.startsWith('Apple') && !window.matchMedia('(display-mode: standalone)').matches;

  /** A browser tells nobody how full the device is. */
  override async isAtRisk(): Promise<boolean> {
    return false;
  }
}
