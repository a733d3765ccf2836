/*
 * Writes a text to the clipboard and reports the outcome in a snackbar; a failure is logged and
 * answered with false instead of being thrown.
 */
import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { SnackbarOptions } from '@/core/snackbars';
import { AppClipboard } from '@/platform/clipboard';

/** Tells the student how it went, and answers whether it is copied. */
export async function copyText(text: string, notice: string, options?: SnackbarOptions): Promise<boolean> {
  try {
    await registry.find(AppClipboard).write(text);
    navigator.snackbar('复制成功', notice, { position: 'bottom', duration: 2000, ...options });
    return true;
  } catch (error) {
    log('❌ 复制失败: ', error);
    // The tone comes after the options, so they can't replace it.
    navigator.snackbar('错误', '复制失败，请重试', { position: 'bottom', duration: 2000, ...options, tone: 'error' });
    return false;
  }
}
