import { log } from './log';

type Cleanup = (() => void) | { unsubscribe(): void };

/** Collects the ends of timers, subscriptions, listeners and object URLs; runs each once, the last one first. */
export class Cleanups {
  #pending: Cleanup[] = [];

  add(cleanup: Cleanup): void {
    this.#pending.push(cleanup);
  }

  run(): void {
    const pending = this.#pending.reverse();
    this.#pending = [];
    for (const cleanup of pending) {
      try {
        if (typeof cleanup === 'function') cleanup();
        else cleanup.unsubscribe();
      } catch (error) {
        log('❌ 清理失败: ', error);
      }
    }
  }
}
