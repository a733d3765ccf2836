import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import { log } from '@/base/log';
import type { NoteModel } from '@/models/note_model';

const pageLength = 20;

/**
 * - restart: the first page of another list, or of the same one from its top
 * - again: as much as is loaded, because notes have changed
 * - more: the next page
 */
type Request = 'restart' | 'again' | 'more';

interface NoteSource {
  /** One stretch of the list as the filters and the order want it now. */
  readIds(range: { offset: number; limit: number }): Promise<number[]>;
  readNotes(ids: readonly number[]): Promise<NoteModel[]>;
}

/** The part of the library that is loaded so far. Notes stay until the answer that replaces them has come. */
export class NotePages {
  notes: readonly NoteModel[] = [];
  isLoading = false;
  /** False once a page came back empty. */
  hasMore = true;
  hasLoaded = false;
  /** The last attempt to read failed. */
  hasFailed = false;
  /** Grows when another list begins, which is then shown from its top. */
  beginnings = 0;
  #pending: Request | null = null;
  #running: Promise<void> | null = null;
  /** How many places of the list are loaded: more than there are notes when one of them can't be read. */
  #places = 0;
  /** Notes whose records are no longer current. */
  #outdated = new Set<number>();
  readonly #source: NoteSource;

  constructor(source: NoteSource) {
    this.#source = source;
    makeAutoObservable(this, { notes: observableRef }, { autoBind: true });
  }

  /** Never fails. The newest request wins: it voids the answer that is on its way, and several in a row become one. */
  load(request: Request): Promise<void> {
    if (request === 'more' && (this.#running || !this.hasMore)) return this.#running ?? Promise.resolve();
    if (this.#pending !== 'restart') this.#pending = request;
    this.#running ??= this._work();
    return this.#running;
  }

  /** Brings what is loaded up to date. */
  async catchUp(): Promise<void> {
    if (this.#isBehind && this.hasLoaded) await this.load('again');
  }

  onNoteWritten(noteId: number): void {
    this.#outdated.add(noteId);
  }

  /** The note keeps its place until the list is read again. */
  replace(note: NoteModel): void {
    this.notes = this.notes.map((other) => (other.id === note.id ? note : other));
  }

  remove(ids: ReadonlySet<number>): void {
    const notes = this.notes.filter((note) => !ids.has(note.id!));
    this.#places -= this.notes.length - notes.length;
    this.notes = notes;
  }

  private async _work(): Promise<void> {
    this.isLoading = true;
    // Calls made in the same step become one read.
    await Promise.resolve();
    while (this.#pending) {
      const request = this.#pending;
      this.#pending = null;
      await this._answer(request);
    }
    runInAction(() => {
      this.#running = null;
      this.isLoading = false;
    });
  }

  private async _answer(request: Request): Promise<void> {
    const loaded = request === 'restart' ? 0 : this.#places;
    const offset = request === 'more' && !this.#isBehind ? loaded : 0;
    const end = request === 'again' ? Math.max(loaded, pageLength) : loaded + pageLength;
    const outdated = this.#outdated;
    this.#outdated = new Set();
    try {
      const ids = await this.#source.readIds({ offset, limit: end - offset });
      // Thousands may be loaded, so only what has changed is read. A list that begins anew takes nothing over.
      const current = request === 'restart' ? [] : this.notes.filter((note) => !outdated.has(note.id!));
      const held = new Set(current.map((note) => note.id!));
      const fresh = await this.#source.readNotes(ids.filter((id) => !held.has(id)));
      if (!this._isVoided(request)) {
        // The list may have taken newer records meanwhile.
        const kept = this.notes.filter((note) => held.has(note.id!));
        const notes = new Map([...kept, ...fresh].map((note) => [note.id!, note]));
        runInAction(() => {
          this.notes = [...(offset > 0 ? this.notes : []), ...ids.flatMap((id) => notes.get(id) ?? [])];
          this.#places = offset + ids.length;
          this.hasMore = request === 'again' || this.#places > loaded;
          this.hasLoaded = true;
          this.hasFailed = false;
          if (request === 'restart') this.beginnings++;
        });
        return;
      }
    } catch (error) {
      log('加载笔记失败：', error);
      if (!this._isVoided(request)) {
        runInAction(() => {
          this.hasFailed = true;
        });
      }
    }
    outdated.forEach(this.onNoteWritten);
  }

  /** The next page may then no longer begin where this one ends. */
  get #isBehind(): boolean {
    return this.#outdated.size > 0 || this.hasFailed;
  }

  /** An answer that a later request has overtaken may miss what was written or chosen since. */
  private _isVoided(request: Request): boolean {
    if (!this.#pending) return false;
    if (request === 'restart') this.#pending = 'restart';
    return true;
  }
}
