import { App } from '@capacitor/app';
import { log } from '@/base/log';
import { BackStack } from '../back_stack';

/** The key is the application's own here. With nothing left to close, the phone shows what was open before. */
export class ShellBackStack extends BackStack {
  #depth = 0;

  constructor() {
    super();
    const press = () => {
      if (this.#depth > 0) this.onBack();
      else App.minimizeApp().catch((error) => log('❌ 无法返回桌面: ', error));
    };
    App.addListener('backButton', press).catch((error) => log('❌ 无法接收返回键: ', error));
  }

  override setDepth(depth: number): void {
    this.#depth = depth;
  }
}
