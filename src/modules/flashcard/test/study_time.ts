import { registry } from '@/core/registry';
import { SteadyClock } from '@/core/steady_clock';

/** For so long a student reads without touching the screen. Afterwards nobody is there. */
const longestPause = 600_000;

/** Measures how long a student is busy with a page: while it can be seen, and from one touch to the next. */
export class StudyTime {
  #milliseconds = 0;
  readonly #time = registry.find(SteadyClock);
  /** The last touch, or the return to the page; null while it can't be seen. */
  #since: number | null = null;

  get seconds(): number {
    return Math.trunc((this.#milliseconds + this.#sinceTouch) / 1000);
  }

  setShown(isShown: boolean): void {
    this.#milliseconds += this.#sinceTouch;
    this.#since = isShown ? this.#time.now() : null;
  }

  recordTouch(): void {
    if (this.#since !== null) this.setShown(true);
  }

  get #sinceTouch(): number {
    return this.#since === null ? 0 : Math.min(longestPause, this.#time.now() - this.#since);
  }
}
