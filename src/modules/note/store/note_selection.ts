import { makeAutoObservable, observable } from 'mobx';
import type { NoteModel } from '@/models/note_model';

/** The selected notes, told apart by their ids. A view that asks for one note hears of that note only. */
export class NoteSelection {
  private readonly _notes = observable.map<number, NoteModel>([], { deep: false });

  constructor() {
    makeAutoObservable<this, '_notes'>(this, { _notes: false, has: false }, { autoBind: true });
  }

  /** In the order in which they were selected. */
  get notes(): readonly NoteModel[] {
    return [...this._notes.values()];
  }

  get isEmpty(): boolean {
    return this._notes.size === 0;
  }

  has(note: NoteModel): boolean {
    return this._notes.has(note.id!);
  }

  toggle(note: NoteModel): void {
    if (!this._notes.delete(note.id!)) this._notes.set(note.id!, note);
  }

  replace(notes: readonly NoteModel[]): void {
    this._notes.replace(notes.map((note) => [note.id!, note]));
  }

  remove(ids: Iterable<number>): void {
    for (const id of ids) this._notes.delete(id);
  }

  /** Takes over newer records of selected notes. */
  update(notes: readonly NoteModel[]): void {
    for (const note of notes) if (this._notes.has(note.id!)) this._notes.set(note.id!, note);
  }
}
