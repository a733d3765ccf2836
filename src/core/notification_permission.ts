import { makeObservable, observable, reaction, runInAction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { log } from '@/base/log';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { AppPermissions, type PermissionStatus } from '@/platform/permissions';
import { registry } from './registry';

/** Whether the student allows notifications. Who asks for the permission does so here, so that everybody learns of it. */
export class NotificationPermission {
  static readonly lives = 'always';
  /** Observable. */
  isGranted = false;
  readonly #cleanups = new Cleanups();
  readonly #permissions = registry.find(AppPermissions);
  readonly #lifecycle = registry.find(AppLifecycle);

  constructor() {
    makeObservable(this, { isGranted: observable });
  }

  onInit(): void {
    // It may have been given or taken in the system's settings.
    const read = () =>
      this.#take(this.#permissions.status('notifications')).catch((error) => log('❌ 读取通知权限失败: ', error));
    this.#cleanups.add(reaction(() => this.#lifecycle.isInForeground, read, { fireImmediately: true }));
  }

  onClose(): void {
    this.#cleanups.run();
  }

  /**
   * Lets the system ask, where it is still to be asked, and gives the answer. Browsers let the question stand for ever: who
   * can't wait adds `atMost`, and a later answer still counts.
   */
  ask(): Promise<boolean> {
    return this.#take(this.#permissions.request('notifications'));
  }

  async #take(answer: Promise<PermissionStatus>): Promise<boolean> {
    const isGranted = (await answer) === 'granted';
    runInAction(() => {
      this.isGranted = isGranted;
    });
    return isGranted;
  }
}
