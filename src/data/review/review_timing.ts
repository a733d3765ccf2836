import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { ReviewTimeTracker, secondsBetween } from './review_time_tracker';

const activationDelay = 8_000;
/** Seconds for which an interaction shows that the student is there. */
const interactionWindow = 60;

/** Measures how long each note is really being reviewed. Only the note on screen is measured. */
export class ReviewTiming {
  /** The note on screen. */
  private _noteId: number | null = null;
  private _lastInteraction = clock.now();
  private _activation: ReturnType<typeof setTimeout> | undefined;
  private readonly _trackers = new Map<number, ReviewTimeTracker>();

  /** Measuring begins some seconds after a note has come on screen, so that leafing through costs nothing. */
  handleNoteChange(noteId: number | null): void {
    clearTimeout(this._activation);
    this._deactivate();
    this._lastInteraction = clock.now();
    this._noteId = noteId;
    if (noteId === null) return;
    this._activation = setTimeout(() => {
      if (secondsBetween(this._lastInteraction, clock.now()) < interactionWindow) this._activate();
    }, activationDelay);
  }

  /** The student is still on the note, so measuring begins at once. */
  recordUserInteraction(): void {
    this._lastInteraction = clock.now();
    if (this._noteId === null || this._trackers.get(this._noteId)?.isActive) return;
    clearTimeout(this._activation);
    this._activate();
  }

  /** The seconds measured for a note whose review is complete; the next review begins from nothing. */
  takeDuration(noteId: number): number {
    if (noteId === this._noteId) this._deactivate();
    const seconds = this._trackers.get(noteId)?.calculateEffectiveTime() ?? 0;
    if (this._trackers.delete(noteId)) log(`笔记[${noteId}]使用精确时间跟踪计算的复习时间: ${seconds} 秒`);
    return seconds;
  }

  resetAllTimeTrackers(): void {
    clearTimeout(this._activation);
    this._trackers.clear();
    this._noteId = null;
  }

  private _activate(): void {
    const noteId = this._noteId!;
    const tracker = this._trackers.get(noteId) ?? new ReviewTimeTracker();
    this._trackers.set(noteId, tracker);
    tracker.activate();
    log(`笔记[${noteId}]被激活，开始记录有效时间`);
  }

  private _deactivate(): void {
    const tracker = this._noteId === null ? undefined : this._trackers.get(this._noteId);
    if (!tracker?.isActive) return;
    tracker.deactivate();
    log(`笔记[${this._noteId}]被停用，结束记录有效时间`);
  }
}
