import { clock, dayKey } from '@/base/clock';

const minute = 60_000;
const hour = 60 * minute;
const day = 24 * hour;

/** How long ago a note was changed; from 30 days on, the date. */
export function formatUpdateTime(moment: Date): string {
  const passed = Math.max(0, clock.now().getTime() - moment.getTime());
  if (passed >= 30 * day) return dayKey(moment);
  if (passed >= day) return `${Math.floor(passed / day)}天前`;
  if (passed >= hour) return `${Math.floor(passed / hour)}小时前`;
  return passed >= minute ? `${Math.floor(passed / minute)}分钟前` : '刚刚';
}

interface ReviewDue {
  readonly urgency: 'overdue' | 'soon' | 'later';
  readonly text: string;
}

/** "Soon" is all that comes within 25 hours. */
export function describeReview(next: Date): ReviewDue {
  const now = clock.now();
  const ahead = next.getTime() - now.getTime();
  const time = next.toTimeString().slice(0, 5);
  const text = dayKey(next) === dayKey(now) ? `今天 ${time}` : `${dayKey(next).slice(5).replace('-', '/')} ${time}`;
  if (ahead < 0) return { urgency: 'overdue', text: `复习延期: ${text}` };
  if (ahead < 25 * hour) return { urgency: 'soon', text: `即将复习: ${text}` };
  return { urgency: 'later', text: `下次复习: ${text}` };
}
