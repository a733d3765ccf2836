/** Runs an action right before the next frame is drawn, once however often it was asked for until then. */
export class NextFrame {
  #frame: number | null = null;

  constructor(private readonly _action: () => void) {}

  request(): void {
    this.#frame ??= requestAnimationFrame(() => {
      this.#frame = null;
      this._action();
    });
  }

  cancel(): void {
    if (this.#frame !== null) cancelAnimationFrame(this.#frame);
    this.#frame = null;
  }
}
