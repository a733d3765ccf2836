import { makeObservable, observable, runInAction } from 'mobx';

export abstract class AppLifecycle {
  /** Observable. */
  isInForeground = true;
  readonly #memoryListeners = new Set<() => void>();
  readonly #connectionListeners = new Set<() => void>();

  constructor() {
    makeObservable(this, { isInForeground: observable });
  }

  /** The listener hears when the system runs short of memory. Gives the end of the listening. */
  onMemoryPressure(listener: () => void): () => void {
    return listen(this.#memoryListeners, listener);
  }

  /**
   * The listener hears when open connections may be dead without a word: the phone is on another network, or comes back
   * to the foreground. Gives the end of the listening.
   */
  onLostConnections(listener: () => void): () => void {
    return listen(this.#connectionListeners, listener);
  }

  /** Ends the application. Only where a browser keeps the tab that the student opened, does it go on. */
  abstract close(): void;

  /** For a page that is about to end by itself: what is stored when the student leaves is stored now. */
  leave(): void {
    this.setInForeground(false);
  }

  /** Such a page doesn't end after all. */
  lookAgain(): void {
    this.setInForeground(true);
  }

  protected setInForeground(isInForeground: boolean): void {
    const isReturn = isInForeground && !this.isInForeground;
    runInAction(() => {
      this.isInForeground = isInForeground;
    });
    if (isReturn) this.reportLostConnections();
  }

  protected reportMemoryPressure(): void {
    for (const listener of [...this.#memoryListeners]) listener();
  }

  protected reportLostConnections(): void {
    for (const listener of [...this.#connectionListeners]) listener();
  }
}

function listen(listeners: Set<() => void>, listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Browsers on phones know by which way they are connected: "wifi", "cellular". */
type Connection = EventTarget & { readonly type?: string };

/** A browser never tells that memory runs short. */
export class BrowserLifecycle extends AppLifecycle {
  constructor() {
    super();
    document.addEventListener('visibilitychange', () => this.lookAgain());
    this.lookAgain();
    window.addEventListener('online', () => this.reportLostConnections());
    const { connection } = navigator as { connection?: Connection };
    let type = connection?.type;
    connection?.addEventListener('change', () => {
      // It also tells of each change of speed.
      if (connection.type === type) return;
      type = connection.type;
      this.reportLostConnections();
    });
  }

  override close(): void {
    window.close();
  }

  override lookAgain(): void {
    this.setInForeground(document.visibilityState === 'visible');
  }
}
