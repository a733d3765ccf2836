import { makeAutoObservable, observable } from 'mobx';
import type { NoteModel } from '@/models/note_model';

/** The selected notes, told apart by their ids. A view that asks for one note hears of that note only. */
export class NoteSelection {
  readonly #notes = observable.map<number, NoteModel>([], { deep: false });

  constructor() {
    makeAutoObservable(this, { has: false }, { autoBind: true });
  }

  /** In the order in which they were selected. */
  get notes(): readonly NoteModel[] {
    return [...this.#notes.values()];
  }

  get isEmpty(): boolean {
    return this.#notes.size === 0;
  }

  has(note: NoteModel): boolean {
    return this.#notes.has(note.id!);
  }

  toggle(note: NoteModel): void {
    if (!this.#notes.delete(note.id!)) this.#notes.set(note.id!, note);
  }

  replace(notes: readonly NoteModel[]): void {
    this.#notes.replace(notes.map((note) => [note.id!, note]));
  }

  remove(ids: Iterable<number>): void {
    for (const id of ids) this.#notes.delete(id);
  }

  /** Of the selected notes only these stay selected. */
  retain(notes: readonly NoteModel[]): void {
    this.replace(notes.filter((note) => this.#notes.has(note.id!)));
  }

  /** Takes over newer records of selected notes. */
  update(notes: readonly NoteModel[]): void {
    for (const note of notes) if (this.#notes.has(note.id!)) this.#notes.set(note.id!, note);
  }
}
