const closingDistance = 80;

/** Moves a sheet with the finger. Without heights it can only be pulled down to close. */
export class SheetDrag {
  private readonly _listeners = new AbortController();
  private _startY = 0;
  private _startHeight = 0;
  private _lastY = 0;
  private _lastTime = 0;
  private _speed = 0;
  private _state: 'idle' | 'undecided' | 'dragging' = 'idle';

  constructor(
    private readonly _frame: HTMLElement,
    private readonly _heights: readonly number[],
    private readonly _close: (() => void) | null,
  ) {
    const { signal } = this._listeners;
    _frame.addEventListener('touchstart', (event) => this._begin(event.touches[0]!.clientY, event.target), { signal });
    _frame.addEventListener('touchmove', this._onTouchMove, { signal, passive: false });
    _frame.addEventListener('touchend', this._release, { signal });
    _frame.addEventListener('touchcancel', this._release, { signal });

    const handle = _frame.querySelector<HTMLElement>('[data-handle]')!;
    handle.addEventListener(
      'pointerdown',
      (event) => {
        if (event.pointerType === 'touch') return;
        handle.setPointerCapture(event.pointerId);
        this._begin(event.clientY, handle);
      },
      { signal },
    );
    handle.addEventListener(
      'pointermove',
      (event) => {
        if (event.pointerType !== 'touch' && this._state !== 'idle') this._drag(event.clientY);
      },
      { signal },
    );
    handle.addEventListener('pointerup', (event) => event.pointerType !== 'touch' && this._release(), { signal });
  }

  end(): void {
    this._listeners.abort();
  }

  private _begin(clientY: number, target: EventTarget | null): void {
    this._startY = clientY;
    this._lastY = clientY;
    this._lastTime = performance.now();
    this._speed = 0;
    this._startHeight = this._frame.offsetHeight;
    const isHandle = target instanceof Element && target.closest('[data-handle]');
    this._state = isHandle ? 'dragging' : 'undecided';
  }

  private _onTouchMove = (event: TouchEvent): void => {
    if (event.touches.length !== 1 || this._state === 'idle') return;
    const { clientY } = event.touches[0]!;
    if (this._state === 'undecided') {
      const down = clientY - this._startY;
      if (Math.abs(down) < 6) return;
      this._state = this._takesOver(event.target, down) ? 'dragging' : 'idle';
      if (this._state === 'idle') return;
      this._startY = clientY;
    }
    if (event.cancelable) event.preventDefault();
    this._drag(clientY);
  };

  /** The content scrolls first: the sheet grows before a list goes up, and sinks once the list is at its top. */
  private _takesOver(target: EventTarget | null, down: number): boolean {
    for (let element = target as Element | null; element && element !== this._frame; element = element.parentElement) {
      if (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement) return false;
      const { overflowY, touchAction } = getComputedStyle(element);
      if (touchAction === 'none') return false;
      if (!/auto|scroll/.test(overflowY) || element.scrollHeight <= element.clientHeight + 1) continue;
      if (down > 0 && element.scrollTop > 0) return false;
      if (down < 0 && !this._canGrow()) return false;
    }
    return down > 0 || this._canGrow();
  }

  private _canGrow(): boolean {
    const highest = this._heights.at(-1);
    return highest !== undefined && this._frame.offsetHeight < highest * this._available - 1;
  }

  private get _available(): number {
    return this._frame.parentElement!.clientHeight;
  }

  private _drag(clientY: number): void {
    const now = performance.now();
    if (now > this._lastTime) this._speed = (clientY - this._lastY) / (now - this._lastTime);
    this._lastY = clientY;
    this._lastTime = now;
    const down = clientY - this._startY;
    const lowest = (this._heights[0] ?? 0) * this._available;
    const height = this._startHeight - down;
    this._frame.style.transition = 'none';
    if (this._heights.length === 0) {
      this._frame.style.translate = `0 ${Math.max(0, down)}px`;
      return;
    }
    const highest = this._heights.at(-1)! * this._available;
    this._frame.style.height = `${Math.min(highest, Math.max(lowest, height))}px`;
    this._frame.style.translate = `0 ${Math.max(0, lowest - height)}px`;
  }

  private _release = (): void => {
    const wasDragging = this._state === 'dragging';
    this._state = 'idle';
    if (!wasDragging) return;
    this._frame.style.transition = '';
    const sunk = Number.parseFloat(this._frame.style.translate.split(' ')[1] ?? '0') || 0;
    this._frame.style.translate = '';
    if (this._close && (sunk > closingDistance || (sunk > 8 && this._speed > 0.6))) {
      this._close();
      return;
    }
    if (this._heights.length === 0) return;
    // A flick goes on for as long as its speed would carry it.
    const aim = (this._frame.offsetHeight - this._speed * 150) / this._available;
    const nearest = this._heights.reduce((best, next) => (Math.abs(next - aim) < Math.abs(best - aim) ? next : best));
    this._frame.style.height = `${nearest * 100}%`;
  };
}
