import { makeObservable, observable, runInAction } from 'mobx';

export abstract class AppLifecycle {
  /** Observable. */
  isInForeground = true;
  readonly #listeners = new Set<() => void>();

  constructor() {
    makeObservable(this, { isInForeground: observable });
  }

  /** The listener hears when the system runs short of memory. Gives the end of the listening. */
  onMemoryPressure(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /** Ends the application. */
  abstract close(): void;

  protected setInForeground(isInForeground: boolean): void {
    runInAction(() => {
      this.isInForeground = isInForeground;
    });
  }

  protected reportMemoryPressure(): void {
    for (const listener of [...this.#listeners]) listener();
  }
}

/** A browser never tells that memory runs short. */
export class BrowserLifecycle extends AppLifecycle {
  constructor() {
    super();
    const update = () => this.setInForeground(document.visibilityState === 'visible');
    document.addEventListener('visibilitychange', update);
    update();
  }

  override close(): void {
    // Ends the web view of a phone. A tab that the student opened stays, and is left empty.
    window.close();
    location.replace('about:blank');
  }
}
