import { clock } from '@/base/clock';

/** For so long a student reads without touching the screen. Afterwards nobody is there. */
const longestPause = 600_000;

/** Measures how long a student is busy with a page: while it can be seen, and from one touch to the next. */
export class StudyTime {
  #milliseconds = 0;
  /** The last touch, or the return to the page; null while it can't be seen. */
  #since: number | null = null;

  get seconds(): number {
    return Math.trunc((this.#milliseconds + this.#sinceTouch) / 1000);
  }

  setShown(isShown: boolean): void {
    this.#milliseconds += this.#sinceTouch;
    this.#since = isShown ? clock.now().getTime() : null;
  }

  recordTouch(): void {
    if (this.#since !== null) this.setShown(true);
  }

  get #sinceTouch(): number {
    return this.#since === null ? 0 : Math.min(longestPause, Math.max(0, clock.now().getTime() - this.#since));
  }
}
