import { makeObservable, observable, runInAction } from 'mobx';
import { firstTap } from '@/base/first_tap';
import { log } from '@/base/log';

export type ClosedEntry = Pick<OpenEntry, 'id' | 'duration' | 'dispose'>;

/** Where the entry is open. */
interface EntryStack {
  onClosed(entry: ClosedEntry): void;
  /** The way back has changed. */
  mirror(): void;
}

/** Hears whether the back key was pressed, which means the topmost thing, or the way back of this entry itself chosen. */
type BackGuard = (isKey: boolean) => boolean | Promise<boolean>;

/** Something open on the stack: it tells whether it still is, awaits its result, and closes exactly itself, once. */
export abstract class OpenEntry<T = unknown> {
  isOpen = true;
  readonly result: Promise<T | undefined>;
  #resolve!: (value: unknown) => void;
  #guards: BackGuard[] = [];
  readonly #asking = firstTap();
  readonly #stack: EntryStack;

  constructor(
    readonly id: number,
    stack: EntryStack,
    readonly duration: number,
  ) {
    this.#stack = stack;
    this.result = new Promise((resolve) => {
      this.#resolve = resolve as (value: unknown) => void;
    });
    makeObservable(this, { isOpen: observable });
  }

  /** Closes this, also from beneath others. Whatever is closed already stays as it is. */
  close(result?: T): void {
    if (!this.isOpen) return;
    runInAction(() => {
      this.isOpen = false;
    });
    this.#resolve(result);
    this.#stack.onClosed(this);
  }

  /**
   * The guard may refuse the way back, or close something within this instead; closing by `close` asks nobody. While
   * the last page has one, the back key does not leave the application. Gives the end of the guard.
   */
  addBackGuard(guard: BackGuard): () => void {
    this.#guards.push(guard);
    this.#stack.mirror();
    return () => {
      this.#guards = this.#guards.filter((other) => other !== guard);
      this.#stack.mirror();
    };
  }

  /** @internal */
  get isGuarded(): boolean {
    return this.#guards.length > 0;
  }

  /**
   * The way back as the student takes it: by the back key, the arrow in the bar, a tap beside a dialog. What `stays` only
   * has its guards asked.
   */
  async back({ stays = false, isKey = false } = {}): Promise<void> {
    if (!this.isOpen) return;
    await this.#asking(async () => {
      for (const guard of [...this.#guards].reverse()) {
        if (!(await guard(isKey))) return;
      }
      if (!stays) this.close();
    }).catch((error) => log('❌ 返回确认失败: ', error));
  }

  /** @internal What is left to end once the closing movement is over. */
  abstract dispose(): void;
}
