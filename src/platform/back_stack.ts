/**
 * Mirrors how many things can be closed into whatever the phone's back key works on. With nothing left to close, the
 * key leaves the application.
 */
export abstract class BackStack {
  /** Called once for each press of the back key. */
  onBack: () => void = () => {};
  abstract setDepth(depth: number): void;
}

export class MemoryBackStack extends BackStack {
  depth = 0;
  override setDepth(depth: number): void {
    this.depth = depth;
  }
}

/**
 * One history entry for each thing that can be closed. The address never changes, so a reload starts at the first
 * page. Going back in the history takes effect later, so changes wait until a running step has arrived.
 */
export class BrowserBackStack extends BackStack {
  private _wanted = 0;
  private _depth: number;
  private _isStepping = false;
  private _isScheduled = false;

  constructor() {
    super();
    // After a reload the entries of the previous run are still there; they are left first.
    this._depth = Number(history.state?.depth ?? 0);
    window.addEventListener('popstate', (event) => this._onPopState(Number(event.state?.depth ?? 0)));
    this._schedule();
  }

  override setDepth(depth: number): void {
    this._wanted = depth;
    this._schedule();
  }

  /** Waits for the end of the current task, so that replacing a page changes nothing in the history. */
  private _schedule(): void {
    if (this._isScheduled) return;
    this._isScheduled = true;
    queueMicrotask(() => {
      this._isScheduled = false;
      this._synchronise();
    });
  }

  private _synchronise(): void {
    if (this._isStepping) return;
    while (this._depth < this._wanted) {
      this._depth += 1;
      history.pushState({ depth: this._depth }, '');
    }
    if (this._depth > this._wanted) {
      this._isStepping = true;
      history.go(this._wanted - this._depth);
    }
  }

  private _onPopState(depth: number): void {
    const steps = this._depth - depth;
    this._depth = depth;
    if (this._isStepping) {
      this._isStepping = false;
      this._schedule();
      return;
    }
    // A step forward leads to something that is closed already; the difference is evened out again.
    for (let step = 0; step < steps; step++) this.onBack();
    this._schedule();
  }
}
