/*
 * Passes on the phone's own answer about its storage; a failed call rejects.
 */
import { StorageGuard } from '../storage_guard';
import { phone } from './phone_plugin';

export class ShellStorageGuard extends StorageGuard {
  override async isAtRisk(): Promise<boolean> {
    return (await phone.isStorageAtRisk()).value;
  }
}
