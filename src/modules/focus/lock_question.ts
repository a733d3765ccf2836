import type { OverlayHandle } from '@/core/navigator';
import { openConfirmation } from '@/widgets/dialogs';

/** How long the student may think about what the phone asks. */
const patience = 5000;

/** The phone tells nobody when the student declines the lock. After a while the application asks what to do without it. */
export class LockQuestion {
  #timer: ReturnType<typeof setTimeout> | undefined;
  #dialog: OverlayHandle<boolean> | null = null;

  /** The answer is whether the session shall begin; none comes after `takeBack`. */
  ask(onAnswer: (begins: boolean) => void): void {
    this.#timer = setTimeout(async () => {
      this.#dialog = openConfirmation({
        title: '屏幕没有锁定',
        text: '勿扰模式还没有开始计时。同意锁定屏幕后会自动开始，也可以不锁定。',
        confirmLabel: '不锁定，直接开始',
        cancelLabel: '结束',
        dismissible: false,
      });
      const begins = await this.#dialog.result;
      if (begins !== undefined) onAnswer(begins);
    }, patience);
  }

  /** The phone is locked by now, or the session is over. */
  takeBack(): void {
    clearTimeout(this.#timer);
    this.#dialog?.close();
    this.#dialog = null;
  }
}
