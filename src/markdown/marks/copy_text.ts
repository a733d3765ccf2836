/*
 * Writes plain text to the registered clipboard and reports the outcome in a snackbar. A failure
 * is logged and not thrown, so a caller that awaits it can't tell.
 */
import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { AppClipboard } from '@/platform/clipboard';

/** Tells the student how it went. */
export async function copyText(text: string, notice = '已将选中文本复制到剪贴板', duration = 1000): Promise<void> {
  try {
    await registry.find(AppClipboard).write(text);
    navigator.snackbar('复制成功', notice, { position: 'bottom', duration });
  } catch (error) {
    log('❌ 复制失败: ', error);
    navigator.snackbar('错误', '复制失败，请重试', { position: 'bottom', duration: 2000 });
  }
}
