import { log } from '@/base/log';

export abstract class AppClipboard {
  /** Throws when the text could not be copied. */
  abstract write(text: string): Promise<void>;
  /** null when there is no text, or none that may be read. */
  abstract read(): Promise<string | null>;
}

export class BrowserClipboard extends AppClipboard {
  override async write(text: string): Promise<void> {
    await navigator.clipboard.writeText(text);
  }

  override async read(): Promise<string | null> {
    try {
      return (await navigator.clipboard.readText()) || null;
    } catch (error) {
      log('⚠️ 无法读取剪贴板: ', error);
      return null;
    }
  }
}
