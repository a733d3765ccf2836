import { atMost } from '@/base/at_most';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { formatClock, monthAndDay, yearMonthAndDay } from '@/base/time_texts';
import { ownAddressNotice } from '@/core/app_config';
import { navigator } from '@/core/navigator';
import { ApiClient } from '@/core/network/api_client';
import { registry } from '@/core/registry';
import type { ShareData } from '@/models/share_data';
import { StatisticsSyncService } from '../statistics_sync_service';

/** So long the newest figures have to reach the backend. */
const patience = 4000;

/**
 * A new link to the student's figures, the newest included where the network allows it. Null after a failure, of which the
 * student has been told.
 */
export async function createShare(title: string): Promise<ShareData | null> {
  await atMost(patience, registry.find(StatisticsSyncService).syncNow(), undefined);
  try {
    const { success, data, error } = await registry.find(ApiClient).createStatisticsShare(title);
    if (success && data) return data;
    navigator.snackbar('分享失败', error ?? '创建分享失败，请稍后重试', { tone: 'error' });
  } catch (error) {
    log('❌ 创建分享失败: ', error);
    navigator.snackbar('分享失败', '网络异常，请检查网络连接后重试', { tone: 'error' });
  }
  return null;
}

export const generateShareTitle = () => `我的学习数据分享 ${monthAndDay(clock.now())}`;

/** What the student sends to others, the access code included. */
export function invitationText({ shareUrl, passcode, expiresAt }: ShareData, name: string): string {
  return `${name}的学习数据分享

🔗 访问链接：${shareUrl}
🔑 访问口令：${passcode}
⏰ 有效期至：${formatExpiry(expiresAt)}

${ownAddressNotice(shareUrl) ?? `点击链接查看${name}的学习统计数据！`}
`;
}

/** "03月07日 14:05", in another year "2026年01月05日" */
export function formatExpiry(time: Date): string {
  if (time.getFullYear() !== clock.now().getFullYear()) return yearMonthAndDay(time);
  return `${monthAndDay(time)} ${formatClock(time)}`;
}
