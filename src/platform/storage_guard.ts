/** Watches over the place where the student's notes lie. */
export abstract class StorageGuard {
  /** Whether the device, nearly full, may delete them. */
  abstract isAtRisk(): Promise<boolean>;
}

/** A browser tells nobody how full the device is. */
export class BrowserStorageGuard extends StorageGuard {
  override async isAtRisk(): Promise<boolean> {
    return false;
  }
}
