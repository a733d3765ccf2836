import { makeAutoObservable, observableRef, reaction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { registry } from '@/core/registry';
import type { StudyNoteReceived } from '../service/study_events';
import { StudyNoteController } from '../service/study_note_controller';

/** A received note on the screen. */
export interface FloatingNote {
  readonly key: number;
  readonly note: StudyNoteReceived;
}

const most = 3;

/** Which of the received notes lie on the study page, also while a tool covers it. */
export class FloatingNotes {
  /** Oldest first. */
  shown: readonly FloatingNote[] = [];
  #nextKey = 1;
  readonly #notes = registry.find(StudyNoteController);
  readonly #cleanups = new Cleanups();

  constructor() {
    makeAutoObservable(this, { shown: observableRef }, { autoBind: true });
  }

  onInit(): void {
    this.#cleanups.add(reaction(() => this.#notes.receivedNotes, this._follow, { fireImmediately: true }));
  }

  onClose(): void {
    this.#cleanups.run();
  }

  /** The student has read it. */
  remove({ key, note }: FloatingNote): void {
    if (!this.shown.some((other) => other.key === key)) return;
    this.shown = this.shown.filter((other) => other.key !== key);
    this.#notes.takeOut([note]);
  }

  /** Several can arrive in one moment. When one goes, the newest that waits comes back. */
  private _follow(received: readonly StudyNoteReceived[], before: readonly StudyNoteReceived[] = []): void {
    const arrived = received.filter((note) => !before.includes(note));
    for (const note of arrived.length > 0 ? arrived.toReversed() : received.slice(0, 1)) this._show(note);
  }

  private _show(note: StudyNoteReceived): void {
    if (this.shown.some((other) => other.note === note)) return;
    this.shown = [...this.shown, { key: this.#nextKey++, note }].slice(-most);
  }
}
