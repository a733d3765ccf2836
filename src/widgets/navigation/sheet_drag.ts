/**
 * Turns touches anywhere on a sheet, and other pointers on its handle, into a changing height or a
 * pull downwards. Both kinds of input go through the same steps: begin notes the start, drag moves
 * the frame, and release or breakOff lets it go and finds a resting height. A touch on the content
 * stays undecided until its direction shows whether the content or the sheet should move. Heights
 * are shares of the parent's height and must be in ascending order, as the first is taken for the
 * lowest and the last for the highest.
 */
const closingDistance = 80;

/** Moves a sheet with the finger. Without heights it can only be pulled down to close. */
export class SheetDrag {
  readonly #listeners = new AbortController();
  #startY = 0;
  #startHeight = 0;
  #lastY = 0;
  #lastTime = 0;
  #speed = 0;
  #state: 'idle' | 'undecided' | 'dragging' = 'idle';

  constructor(
    private readonly _frame: HTMLElement,
    private readonly _heights: readonly number[],
    private readonly _close: (() => void) | null,
  ) {
    const { signal } = this.#listeners;
    _frame.addEventListener('touchstart', this.#onTouchStart, { signal });
    // Not passive, or preventDefault could not keep the browser from scrolling during a drag.
    _frame.addEventListener('touchmove', this.#onTouchMove, { signal, passive: false });
    _frame.addEventListener('touchend', this.#release, { signal });
    _frame.addEventListener('touchcancel', this.#breakOff, { signal });

    // The handle must be in the frame before this object is made.
    const handle = _frame.querySelector<HTMLElement>('[data-handle]')!;
    handle.addEventListener(
      'pointerdown',
      (event) => {
        // Touches arrive as touch events as well and would otherwise be handled twice.
        if (event.pointerType === 'touch') return;
        // Keeps the moves and the release coming when the pointer leaves the small handle.
        handle.setPointerCapture(event.pointerId);
        this.#begin(event.clientY, handle);
      },
      { signal },
    );
    handle.addEventListener(
      'pointermove',
      (event) => {
        if (event.pointerType !== 'touch' && this.#state !== 'idle') this.#drag(event.clientY);
      },
      { signal },
    );
    handle.addEventListener('pointerup', (event) => event.pointerType !== 'touch' && this.#release(), { signal });
    handle.addEventListener('pointercancel', (event) => event.pointerType !== 'touch' && this.#breakOff(), { signal });
  }

  end(): void {
    this.#listeners.abort();
  }

  #begin(clientY: number, target: EventTarget | null): void {
    this.#startY = clientY;
    this.#lastY = clientY;
    this.#lastTime = performance.now();
    this.#speed = 0;
    this.#startHeight = this._frame.offsetHeight;
    const isHandle = target instanceof Element && target.closest('[data-handle]');
    this.#state = isHandle ? 'dragging' : 'undecided';
  }

  #onTouchStart = ({ touches, target }: TouchEvent): void => {
    // Two fingers pull nothing.
    if (touches.length > 1) this.#breakOff();
    else this.#begin(touches[0]!.clientY, target);
  };

  #onTouchMove = (event: TouchEvent): void => {
    if (event.touches.length !== 1 || this.#state === 'idle') return;
    const { clientY } = event.touches[0]!;
    if (this.#state === 'undecided') {
      const down = clientY - this.#startY;
      if (Math.abs(down) < 6) return;
      this.#state = this.#takesOver(event.target, down) ? 'dragging' : 'idle';
      if (this.#state === 'idle') return;
      // Counting starts anew here, so the sheet doesn't jump by the distance that was needed to
      // decide.
      this.#startY = clientY;
    }
    if (event.cancelable) event.preventDefault();
    this.#drag(clientY);
  };

  /** The content scrolls first: the sheet grows before a list goes up, and sinks once the list is at its top. */
  #takesOver(target: EventTarget | null, down: number): boolean {
    // Goes from the touched element outwards, so one scroller that can still move in this
    // direction is enough to keep the gesture from the sheet.
    for (let element = target as Element | null; element && element !== this._frame; element = element.parentElement) {
      if (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement) return false;
      const { overflowY, touchAction } = getComputedStyle(element);
      if (touchAction === 'none') return false;
      if (!/auto|scroll/.test(overflowY) || element.scrollHeight <= element.clientHeight + 1) continue;
      if (down > 0 && element.scrollTop > 0) return false;
      if (down < 0 && !this.#canGrow()) return false;
    }
    return down > 0 || this.#canGrow();
  }

  #canGrow(): boolean {
    const highest = this._heights.at(-1);
    // The pixel allows for offsetHeight being rounded. With 800 available and a highest share of
    // 0.85, the sheet can grow while it is below 679.
    return highest !== undefined && this._frame.offsetHeight < highest * this.#available - 1;
  }

  get #available(): number {
    return this._frame.parentElement!.clientHeight;
  }

  #drag(clientY: number): void {
    const now = performance.now();
    // Two events at the same time would mean a division by zero; the speed before them stays. It
    // is in pixels per millisecond, positive downwards.
    if (now > this.#lastTime) this.#speed = (clientY - this.#lastY) / (now - this.#lastTime);
    this.#lastY = clientY;
    this.#lastTime = now;
    const down = clientY - this.#startY;
    const lowest = (this._heights[0] ?? 0) * this.#available;
    const height = this.#startHeight - down;
    this._frame.style.transition = 'none';
    if (this._heights.length === 0) {
      this._frame.style.translate = `0 ${Math.max(0, down)}px`;
      return;
    }
    const highest = this._heights.at(-1)! * this.#available;
    this._frame.style.height = `${Math.min(highest, Math.max(lowest, height))}px`;
    // What can't be taken from the height moves the sheet down instead. With 800 available, a
    // lowest share of 0.5 and a start at 400, a pull of 100 leaves the height at 400 and shifts
    // the frame by 100.
    this._frame.style.translate = `0 ${Math.max(0, lowest - height)}px`;
  }

  #release = (): void => {
    // Has to be read before letGo clears it. A translate without a second value counts as 0.
    const sunk = Number.parseFloat(this._frame.style.translate.split(' ')[1] ?? '0') || 0;
    if (!this.#letGo()) return;
    // A slow pull closes beyond 80 pixels; a fast one, above 0.6 pixels per millisecond, already
    // beyond 8.
    if (this._close && (sunk > closingDistance || (sunk > 8 && this.#speed > 0.6))) {
      this._close();
      return;
    }
    // A flick goes on for as long as its speed would carry it.
    this.#settle(this._frame.offsetHeight - this.#speed * 150);
  };

  /** The system has taken the finger for a gesture of its own, so nothing was pulled. */
  #breakOff = (): void => {
    if (this.#letGo()) this.#settle(this.#startHeight);
  };

  /** Answers whether the sheet was being moved. */
  #letGo(): boolean {
    const wasDragging = this.#state === 'dragging';
    this.#state = 'idle';
    // After a drag was broken off, the touchend that follows ends here and changes nothing.
    if (!wasDragging) return false;
    this._frame.style.transition = '';
    this._frame.style.translate = '';
    return true;
  }

  /** Takes the resting height that is nearest. */
  #settle(height: number): void {
    if (this._heights.length === 0) return;
    const aim = height / this.#available;
    // With shares 0.5 and 0.85 and 800 available, a sheet let go at 480 aims at 0.6 and takes 0.5.
    // Flicked upwards at 1 pixel per millisecond it aims at 630, about 0.79, and takes 0.85. On a
    // tie the earlier share stays.
    const nearest = this._heights.reduce((best, next) => (Math.abs(next - aim) < Math.abs(best - aim) ? next : best));
    // In percent, so the sheet keeps its share when the parent changes its height.
    this._frame.style.height = `${nearest * 100}%`;
  }
}
