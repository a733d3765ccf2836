import { Clipboard } from '@capacitor/clipboard';
import { log } from '@/base/log';
import { AppClipboard } from '../clipboard';

/** The web view lets no page read the clipboard. */
export class ShellClipboard extends AppClipboard {
  override async write(text: string): Promise<void> {
    await Clipboard.write({ string: text });
  }

  override async read(): Promise<string | null> {
    try {
      return (await Clipboard.read()).value || null;
    } catch (error) {
      // An empty clipboard is a failure, too.
      log('⚠️ 无法读取剪贴板: ', error);
      return null;
    }
  }
}
