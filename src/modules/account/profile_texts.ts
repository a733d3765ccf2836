import { clock } from '@/base/clock';

const day = 86_400_000;

export function formatPhone(phone: string): string {
  return phone.length === 11 ? `${phone.slice(0, 3)} ${phone.slice(3, 7)} ${phone.slice(7)}` : phone;
}

/** The date as the backend gives it, which is the universal one. */
export function formatRegistrationDate(time: Date | null): string {
  if (!time) return '未知';
  return `${time.getUTCFullYear()}年${time.getUTCMonth() + 1}月${time.getUTCDate()}日`;
}

/** How long the account has existed, in months of 30 and years of 365 days. */
export function formatFriendshipDays(time: Date | null): string {
  if (!time) return '未知';
  // By a clock that is behind, the account is still to come.
  const days = Math.max(0, Math.trunc((clock.now().getTime() - time.getTime()) / day));
  if (days === 0) return '今天注册';
  if (days < 30) return `${days}天`;
  const isOverYear = days >= 365;
  const months = Math.trunc((isOverYear ? days % 365 : days) / 30);
  if (isOverYear) return `${Math.trunc(days / 365)}年${months > 0 ? `${months}个月` : ''}`;
  return `${months}个月${days % 30 > 0 ? `${days % 30}天` : ''}`;
}
