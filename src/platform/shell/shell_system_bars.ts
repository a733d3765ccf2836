import { log } from '@/base/log';
import { type SystemBarStyle, SystemBars } from '../system_bars';
import { phone } from './phone_plugin';

/** The web view refuses a page the whole screen, but the window around it is the application's own. */
export class ShellSystemBars extends SystemBars {
  override setStyle(style: SystemBarStyle): boolean {
    phone.styleBars(style).catch((error) => log('⚠️ 系统栏颜色设置失败: ', error));
    return true;
  }

  override async hide(): Promise<boolean> {
    try {
      await phone.hideBars();
      return true;
    } catch (error) {
      log('⚠️ 系统栏隐藏失败: ', error);
      return false;
    }
  }

  override async show(): Promise<void> {
    await phone.showBars();
  }
}
