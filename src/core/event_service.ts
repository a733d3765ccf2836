import { asapScheduler, type Observable, observeOn, Subject, type Subscription } from 'rxjs';
import { clock, localIso } from '@/base/clock';
import { log } from '@/base/log';

/** The student has completed the review of these notes. */
export class ReviewProgressEvent {
  readonly isCompleted = false;
  readonly timestamp = clock.now();

  constructor(readonly reviewedNoteIds: readonly string[]) {}

  toString(): string {
    const { reviewedNoteIds, isCompleted, timestamp } = this;
    return `ReviewProgressEvent(reviewedNoteIds: ${reviewedNoteIds.length}, isCompleted: ${isCompleted}, timestamp: ${localIso(timestamp)})`;
  }
}

/** The student has signed out, or another one in. What is in memory of this one has to go. */
export class StudentLeftEvent {}

/**
 * Carries events between features that do not know each other. Listeners get an event after the call that sent it has
 * returned; an event that nobody listens to is lost.
 */
export class EventService {
  static readonly lives = 'always';
  readonly #events = new Subject<object>();
  #isClosed = false;

  readonly stream: Observable<object> = this.#events.pipe(observeOn(asapScheduler));

  /** Calls the listener for each event of this class. */
  on<T extends object>(kind: abstract new (...given: never[]) => T, listener: (event: T) => void): Subscription {
    return this.stream.subscribe((event) => event instanceof kind && listener(event));
  }

  emit(event: object): void {
    if (this.#isClosed) return;
    this.#events.next(event);
    log(`EventService: 发送事件 ${event.constructor.name}`);
  }

  onClose(): void {
    this.#isClosed = true;
    this.#events.complete();
  }
}
