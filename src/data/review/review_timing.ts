import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { SteadyClock } from '@/core/steady_clock';
import { ReviewTimeTracker, secondsBetween } from './review_time_tracker';

const activationDelay = 8_000;
/** Seconds for which an interaction shows that the student is there. */
const interactionWindow = 60;

/** Measures how long each note is really being reviewed. Only the note on screen is measured. */
export class ReviewTiming {
  /** The note on screen. */
  #noteId: number | null = null;
  readonly #time = registry.find(SteadyClock);
  #lastInteraction = this.#time.now();
  #activation: ReturnType<typeof setTimeout> | undefined;
  readonly #trackers = new Map<number, ReviewTimeTracker>();

  /** Measuring begins some seconds after a note has come on screen, so that leafing through costs nothing. */
  handleNoteChange(noteId: number | null): void {
    clearTimeout(this.#activation);
    this.#deactivate();
    this.#lastInteraction = this.#time.now();
    this.#noteId = noteId;
    if (noteId === null) return;
    this.#activation = setTimeout(() => {
      if (secondsBetween(this.#lastInteraction, this.#time.now()) < interactionWindow) this.#activate();
    }, activationDelay);
  }

  /** The student is still on the note, so measuring begins at once. */
  recordUserInteraction(): void {
    this.#lastInteraction = this.#time.now();
    if (this.#noteId === null || this.#trackers.get(this.#noteId)?.isActive) return;
    clearTimeout(this.#activation);
    this.#activate();
  }

  /** The seconds measured for a note whose review is complete; the next review begins from nothing. */
  takeDuration(noteId: number): number {
    if (noteId === this.#noteId) this.#deactivate();
    const seconds = this.#trackers.get(noteId)?.calculateEffectiveTime() ?? 0;
    if (this.#trackers.delete(noteId)) log(`笔记[${noteId}]使用精确时间跟踪计算的复习时间: ${seconds} 秒`);
    return seconds;
  }

  resetAllTimeTrackers(): void {
    clearTimeout(this.#activation);
    this.#trackers.clear();
    this.#noteId = null;
  }

  #activate(): void {
    const noteId = this.#noteId!;
    const tracker = this.#trackers.get(noteId) ?? new ReviewTimeTracker(this.#time);
    this.#trackers.set(noteId, tracker);
    tracker.activate();
    log(`笔记[${noteId}]被激活，开始记录有效时间`);
  }

  #deactivate(): void {
    const tracker = this.#noteId === null ? undefined : this.#trackers.get(this.#noteId);
    if (!tracker?.isActive) return;
    tracker.deactivate();
    log(`笔记[${this.#noteId}]被停用，结束记录有效时间`);
  }
}
