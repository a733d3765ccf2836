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
  #wanted = 0;
  #depth: number;
  #isStepping = false;
  #isScheduled = false;

  constructor() {
    super();
    // After a reload the entries of the previous run are still there; they are left first.
    this.#depth = Number(history.state?.depth ?? 0);
    // After a reload in the middle of a step back, Chromium shows the page the entry that the step was to reach, but still
    // stands on the one it came from: the next step could arrive without an event. They agree again on a new entry.
    if (window.navigation?.currentEntry?.index === -1) this.#push();
    window.addEventListener('popstate', (event) => this.#onPopState(Number(event.state?.depth ?? 0)));
    this.#schedule();
  }

  override setDepth(depth: number): void {
    this.#wanted = depth;
    this.#schedule();
  }

  /** Waits for the end of the current task, so that replacing a page changes nothing in the history. */
  #schedule(): void {
    if (this.#isScheduled) return;
    this.#isScheduled = true;
    queueMicrotask(() => {
      this.#isScheduled = false;
      this.#synchronise();
    });
  }

  #synchronise(): void {
    if (this.#isStepping) return;
    while (this.#depth < this.#wanted) this.#push();
    if (this.#depth > this.#wanted) {
      this.#isStepping = true;
      history.go(this.#wanted - this.#depth);
    }
  }

  #push(): void {
    this.#depth += 1;
    history.pushState({ depth: this.#depth }, '');
  }

  #onPopState(depth: number): void {
    const steps = this.#depth - depth;
    this.#depth = depth;
    if (this.#isStepping) {
      this.#isStepping = false;
      this.#schedule();
      return;
    }
    // A step forward leads to something that is closed already; the difference is evened out again.
    for (let step = 0; step < steps; step++) this.onBack();
    this.#schedule();
  }
}
