import { log, reasonOf } from '@/base/log';
import { navigator } from './navigator';
import type { SnackbarOptions } from './snackbars';

/** Tells the student what failed, with the reason behind it: "保存笔记失败: 手机存储空间不足". The log gets the error itself. */
export function tellFailure(title: string, what: string, error: unknown, options?: SnackbarOptions): void {
  log(`❌ ${title}: ${what}`, error);
  navigator.snackbar(title, what + reasonOf(error), { ...options, tone: 'error' });
}
