import { clock } from '@/base/clock';
import { tellOfFullStorage } from '@/core/full_storage';
import { registry } from '@/core/registry';
import { SteadyClock } from '@/core/steady_clock';
import type { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { FocusLogModel, type FocusMode } from '@/models/focus_log_model';
import { harmlessLead } from '@/models/future_dates';
import { keptSession } from './kept_session';

/** A session from its start to its end, with its row in the log. */
export class FocusSession {
  /** One that holds the phone to the application waits until it does. */
  isCounting = false;
  /** No more of it counts, whatever the phone has measured. */
  longest = Number.POSITIVE_INFINITY;
  /** Fails when the session could not be stored. */
  readonly stored: Promise<number>;
  readonly #log: FocusLogModel;
  readonly #logs: FocusLogProvider;
  readonly #kept = keptSession();
  readonly #time = registry.find(SteadyClock);
  readonly #begunAt = this.#time.now();
  #pausedTime = 0;
  #pausedAt: number | null = null;

  constructor(logs: FocusLogProvider, mode: FocusMode, setDuration: number, path: string) {
    this.#logs = logs;
    this.#log = new FocusLogModel({ mode, startTime: clock.now(), setDuration });
    this.stored = logs.insert(this.#log);
    this.stored.then(
      (id) => this.#kept.keepNow({ id, path }),
      () => {},
    );
  }

  /** The time since the start without the pauses. */
  get focusedTime(): number {
    const passed = this.#time.now() - this.#begunAt - this.#pausedTime - this.#presentPause();
    return Math.min(passed, this.longest);
  }

  pause(): void {
    this.#pausedAt = this.#time.now();
  }

  resume(): void {
    this.#pausedTime += this.#presentPause();
    this.#pausedAt = null;
  }

  /** Should the application end now, this much is known of the session. */
  saveRemaining(duration: number): void {
    this.stored.then(
      (id) => this.#logs.saveRemaining(id, duration),
      () => {},
    );
  }

  /** Never fails: nobody is held in a session because its row can't be written. */
  complete(focusedTime?: number): Promise<void> {
    return this.#close(this.#log.completed(clock.now(), focusedTime));
  }

  /** As `complete`. */
  cancel(remainingTime: number): Promise<void> {
    return this.#close(this.#log.canceled(clock.now(), remainingTime));
  }

  async #close(log: FocusLogModel): Promise<void> {
    // The clock may have been set right by days meanwhile.
    const begun = this.#time.dateOf(this.#begunAt);
    const isWrong = Math.abs(begun.getTime() - log.startTime.getTime()) >= harmlessLead;
    const startTime = isWrong ? begun : log.startTime;
    try {
      const id = await this.stored;
      this.#kept.end();
      await this.#logs.update(log.copyWith({ id, startTime }));
    } catch (error) {
      // The store has logged it.
      tellOfFullStorage(error);
    }
  }

  #presentPause(): number {
    return this.#pausedAt === null ? 0 : this.#time.now() - this.#pausedAt;
  }
}
