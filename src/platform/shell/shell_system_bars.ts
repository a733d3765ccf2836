import { SystemBars as bars, SystemBarsStyle } from '@capacitor/core';
import { log } from '@/base/log';
import { SystemBars } from '../system_bars';

/** The web view refuses a page the whole screen, but the window around it is the application's own. */
export class ShellSystemBars extends SystemBars {
  override fitTo(phone: 'light' | 'dark'): void {
    const style = phone === 'dark' ? SystemBarsStyle.Dark : SystemBarsStyle.Light;
    bars.setStyle({ style }).catch((error) => log('⚠️ 系统栏样式设置失败: ', error));
  }

  override async hide(): Promise<boolean> {
    try {
      await bars.hide();
      return true;
    } catch (error) {
      log('⚠️ 系统栏隐藏失败: ', error);
      return false;
    }
  }

  override async show(): Promise<void> {
    await bars.show();
  }
}
