/*
 * Carries out the review actions for a note and words the time of its next review. Starting and
 * pausing go to the ReviewService; reviewing now first has the ReviewController put the note on
 * its list and then opens the immersive review. Pausing and reviewing now ask first and do nothing
 * when declined. Success or failure is read from the awaited result, and a failure is told in a
 * snackbar.
 */
import { clock, dayKey, startOfDay } from '@/base/clock';
import { log } from '@/base/log';
import { TimeUtils } from '@/base/time_texts';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { ReviewService } from '@/data/review/review_service';
import { confirm, showBusy } from '@/widgets/dialogs';
import { ReviewController } from './review_controller';

export async function startReviews(noteId: number): Promise<void> {
  if (await registry.find(ReviewService).startPlan(noteId)) {
    navigator.snackbar('', '笔记已启动复习计划', { position: 'bottom', duration: 1000 });
  } else {
    navigator.snackbar('添加失败', '无法添加复习计划，请稍后再试', {
      position: 'bottom',
      duration: 2000,
      tone: 'error',
    });
  }
}

/** Switched on again, they go on where they were. */
export async function pauseReviews(noteId: number): Promise<void> {
  const isSure = await confirm({
    title: '确认暂停复习',
    text: '确定要暂停这条笔记的复习计划吗？',
    confirmLabel: '暂停复习计划',
  });
  if (!isSure) return;
  if (await registry.find(ReviewService).pausePlan(noteId)) {
    navigator.snackbar('已暂停', '笔记复习计划已暂停', { position: 'bottom', duration: 1000 });
  } else {
    navigator.snackbar('保存失败', '暂停未能保存到本机，稍后会自动重试', { position: 'bottom', tone: 'error' });
  }
}

export async function reviewNow(noteId: number): Promise<void> {
  const isSure = await confirm({
    title: '立即复习',
    text: '是否现在开始复习这个笔记？',
    confirmLabel: '开始复习',
  });
  if (!isSure) return;
  const busy = showBusy('准备笔记中...');
  // The catch keeps a rejection from skipping `busy.close()`, which would leave the busy dialog
  // open.
  const isReady = await registry
    .find(ReviewController)
    .addNoteToImmediateReviewList(noteId)
    .catch((error) => log('准备立即复习失败: ', error));
  busy.close();
  if (isReady) navigator.toNamed('/review_immersive', { arguments: { noteId } });
  else
    navigator.snackbar('准备失败', '无法将笔记添加到立即复习列表，请稍后再试', {
      position: 'bottom',
      duration: 2000,
      tone: 'error',
    });
}

/** Names the day where it is near; an overdue review has its date. */
export function formatNextReviewTime(time: Date): string {
  const now = clock.now();
  // The text has to split at its space into a day, written as `dayKey` writes it, and a time. The
  // comparisons and the `slice` below rely on that form.
  const [day, hours] = TimeUtils.formatDateTime(time).split(' ') as [string, string];
  if (day === dayKey(now)) return `今天 ${hours}`;
  if (day === dayKey(startOfDay(now, 1))) return `明天 ${hours}`;
  // On Monday, 27 December, the limit is 3 January at 00:00: Sunday still gets its name, the next
  // Monday its date. Without `time > now` an overdue review would be named like a coming one.
  // `getDay` gives 0 for Sunday, so the characters start with 日.
  if (time > now && time < startOfDay(now, 7)) return `周${'日一二三四五六'[time.getDay()]} ${hours}`;
  // Within the year the first five characters go, so 2027-12-26 becomes 12-26. A date in another
  // year keeps its year and drops the time.
  return time.getFullYear() === now.getFullYear() ? `${day.slice(5)} ${hours}` : day;
}
