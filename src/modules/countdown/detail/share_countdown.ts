/*
 * Turns a countdown into a short text and offers it to the device's share sheet. A refusal leads
 * to the clipboard, an exception to a log entry and a message.
 */
import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { CountdownModel } from '@/models/countdown_model';
import { ShareSheet } from '@/platform/share_sheet';
import { copyText } from '@/widgets/copy_text';

/** Lets the student send the countdown to others; where the device can't, it is copied. */
export async function shareCountdown(countdown: CountdownModel): Promise<void> {
  const text = shareText(countdown);
  try {
    const answer = await registry.find(ShareSheet).share({ title: `分享倒数日：${countdown.title}`, text });
    // Other answers need no word to the student. An error while copying ends in the same catch as
    // one while sharing.
    if (answer === 'refused')
      await copyText(text, '当前设备无法直接分享，内容已复制，可以粘贴给朋友', { duration: 3000 });
  } catch (error) {
    log('❌ 分享倒数日失败: ', error);
    navigator.snackbar('分享失败', '请稍后重试', { tone: 'error' });
  }
}

function shareText({ title, formattedTargetDate, daysRemaining }: CountdownModel): string {
  // The sign is dropped for a past day: -3 reads 已过期 3 天, while 0 still counts as ahead and reads
  // 还有 0 天.
  const days = daysRemaining < 0 ? `已过期 ${-daysRemaining} 天` : `还有 ${daysRemaining} 天`;
  return `📅 ${title}\n⏰ ${formattedTargetDate}\n🔢 ${days}\n来自 晴窗手帐 App`;
}
