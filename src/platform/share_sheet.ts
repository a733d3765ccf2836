import { log } from '@/base/log';
import { ensureUserGesture } from './user_gesture';

export interface SharedContent {
  /** The subject, where the receiving application has one. */
  title?: string;
  text?: string;
  url?: string;
  files?: File[];
}

/**
 * "refused": the device can't share this. "closed": the student changed their mind, or has tapped twice and the sheet of
 * the first tap before them.
 */
export type ShareAnswer = 'done' | 'refused' | 'closed';

export abstract class ShareSheet {
  abstract share(content: SharedContent): Promise<ShareAnswer>;
}

export class BrowserShareSheet extends ShareSheet {
  override async share(content: SharedContent): Promise<ShareAnswer> {
    if (!navigator.canShare?.(content)) return 'refused';
    if (!(await ensureUserGesture('分享'))) return 'closed';
    try {
      await navigator.share(content);
      return 'done';
    } catch (error) {
      if (error instanceof DOMException && ['AbortError', 'InvalidStateError'].includes(error.name)) return 'closed';
      log('❌ 分享失败: ', error);
      return 'refused';
    }
  }
}
