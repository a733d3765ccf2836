import { asapScheduler, type Observable, observeOn, Subject } from 'rxjs';
import { clock, localIso } from '@/base/clock';
import { log } from '@/base/log';

class NotesToGroupEvent {}

class NoteFromGroupEvent {}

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
  private readonly _deletedNotes = new Subject<number>();
  private readonly _notesToGroup = new Subject<NotesToGroupEvent>();
  private readonly _notesFromGroup = new Subject<NoteFromGroupEvent>();
  private readonly _events = new Subject<object>();
  private _isClosed = false;

  readonly onNoteDeletedStream: Observable<number> = this._deletedNotes.pipe(observeOn(asapScheduler));
  readonly notesToGroupStream: Observable<NotesToGroupEvent> = this._notesToGroup.pipe(observeOn(asapScheduler));
  readonly noteFromGroupStream: Observable<NoteFromGroupEvent> = this._notesFromGroup.pipe(observeOn(asapScheduler));
  readonly stream: Observable<object> = this._events.pipe(observeOn(asapScheduler));

  onNoteDeleted(noteId: number): void {
    log(`触发笔记删除事件: ${noteId}`);
    this._deletedNotes.next(noteId);
  }

  onNotesAddedToGroup(noteIds: readonly unknown[], groupId: string): void {
    log(`触发笔记添加到分组事件: ${noteIds.length}条笔记添加到分组${groupId}`);
    this._notesToGroup.next(new NotesToGroupEvent());
  }

  onNoteRemovedFromGroup(noteId: string, groupId: string): void {
    log(`触发笔记从分组移除事件: 笔记${noteId}从分组${groupId}移除`);
    this._notesFromGroup.next(new NoteFromGroupEvent());
  }

  emit(event: object): void {
    if (this._isClosed) return;
    this._events.next(event);
    log(`EventService: 发送事件 ${event.constructor.name}`);
  }

  onClose(): void {
    this._isClosed = true;
    for (const stream of [this._deletedNotes, this._notesToGroup, this._notesFromGroup, this._events])
      stream.complete();
  }
}
