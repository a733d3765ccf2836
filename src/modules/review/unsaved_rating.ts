import { navigator } from '@/core/navigator';

const message = '本次评价未能保存到本机，稍后会自动重试';

/** What fails for one rating mostly fails for the next ones, too, so one notice stands for all. */
export function tellOfUnsavedRating(): void {
  navigator.snackbar('保存失败', message, { tone: 'error', once: true });
}
