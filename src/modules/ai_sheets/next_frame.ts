/** Runs an action right before the next frame is drawn, once however often it was asked for until then. */
export class NextFrame {
  private _frame: number | null = null;

  constructor(private readonly _action: () => void) {}

  request(): void {
    this._frame ??= requestAnimationFrame(() => {
      this._frame = null;
      this._action();
    });
  }

  cancel(): void {
    if (this._frame !== null) cancelAnimationFrame(this._frame);
    this._frame = null;
  }
}
