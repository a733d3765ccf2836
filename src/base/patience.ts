const steps = 12;

/**
 * Tells when nothing has got on for so long. The time is counted in steps: while a phone sleeps, its timers stand still
 * like its network, and that is no silence.
 */
export class Patience {
  readonly #milliseconds: number;
  readonly #onEnd: () => void;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(milliseconds: number, onEnd: () => void) {
    this.#milliseconds = milliseconds;
    this.#onEnd = onEnd;
    this.renew();
  }

  /** Something has got on. */
  renew(): void {
    this.end();
    let left = steps;
    this.#timer = setInterval(() => {
      left -= 1;
      if (left > 0) return;
      this.end();
      this.#onEnd();
    }, this.#milliseconds / steps);
  }

  end(): void {
    clearInterval(this.#timer);
  }
}
