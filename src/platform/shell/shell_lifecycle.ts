/*
 * Extends the browser's lifecycle with the phone's memory warnings, which the plug-in pushes to
 * `reportMemoryPressure`, and closes by exiting the application.
 */
import { App } from '@capacitor/app';
import { log } from '@/base/log';
import { BrowserLifecycle } from '../app_lifecycle';
import { phone } from './phone_plugin';

export class ShellLifecycle extends BrowserLifecycle {
  constructor() {
    super();
    phone
      .addListener('memoryPressure', () => this.reportMemoryPressure())
      .catch((error) => log('❌ 无法接收内存警告: ', error));
  }

  override close(): void {
    App.exitApp().catch((error) => log('❌ 应用退出失败: ', error));
  }
}
