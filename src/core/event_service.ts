import { asapScheduler, type Observable, observeOn, Subject } from 'rxjs';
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
  private readonly _events = new Subject<object>();
  private _isClosed = false;

  readonly stream: Observable<object> = this._events.pipe(observeOn(asapScheduler));

  emit(event: object): void {
    if (this._isClosed) return;
    this._events.next(event);
    log(`EventService: 发送事件 ${event.constructor.name}`);
  }

  onClose(): void {
    this._isClosed = true;
    this._events.complete();
  }
}
