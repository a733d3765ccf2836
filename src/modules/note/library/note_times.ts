/*
 * Turns a note's times into short texts for the library, measured against the shared clock.
 */
import { clock, dayKey } from '@/base/clock';
import { formatClock, nearSlashedDay, TimeFormatter } from '@/base/time_texts';

const hour = 60 * 60_000;
const day = 24 * hour;

/** How long ago a note was changed; from 30 days on, the date. */
export function formatUpdateTime(moment: Date): string {
  const isLongAgo = clock.now().getTime() - moment.getTime() >= 30 * day;
  return isLongAgo ? dayKey(moment) : TimeFormatter.formatTimeAgo(moment);
}

interface ReviewDue {
  readonly urgency: 'overdue' | 'soon' | 'later';
  readonly text: string;
}

/** "Soon" is all that comes within 25 hours. */
export function describeReview(next: Date): ReviewDue {
  const now = clock.now();
  const ahead = next.getTime() - now.getTime();
  const time = formatClock(next);
  // The day in the text and the urgency are found separately: at 10:00 a review due at 09:00 today
  // is overdue yet reads 今天 09:00, and one due at 10:30 tomorrow, 24.5 hours ahead, is soon.
  const text = dayKey(next) === dayKey(now) ? `今天 ${time}` : `${nearSlashedDay(next)} ${time}`;
  if (ahead < 0) return { urgency: 'overdue', text: `复习延期: ${text}` };
  if (ahead < 25 * hour) return { urgency: 'soon', text: `即将复习: ${text}` };
  return { urgency: 'later', text: `下次复习: ${text}` };
}
