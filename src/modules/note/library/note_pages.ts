import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import { log } from '@/base/log';
import type { NoteModel } from '@/models/note_model';
import { keepUnchanged } from './unchanged_notes';

const pageLength = 20;

/**
 * - restart: the first page of another list, or of the same one from its top
 * - again: as much as is loaded, because notes have changed
 * - more: the next page
 */
type Request = 'restart' | 'again' | 'more';

/** Reads one stretch of the list as the filters and the order want it now. */
type ReadNotes = (range: { offset: number; limit: number }) => Promise<NoteModel[]>;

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
  private _pending: Request | null = null;
  private _running: Promise<void> | null = null;
  /** Notes were written since the last read began, so the next page may no longer begin where this one ends. */
  private _isShifted = false;

  constructor(private readonly _read: ReadNotes) {
    makeAutoObservable<this, '_read' | '_pending' | '_running' | '_isShifted'>(
      this,
      { notes: observableRef, _read: false, _pending: false, _running: false, _isShifted: false },
      { autoBind: true },
    );
  }

  /** Never fails. The newest request wins: it voids the answer that is on its way, and several in a row become one. */
  load(request: Request): Promise<void> {
    if (request === 'more' && (this._running || !this.hasMore)) return this._running ?? Promise.resolve();
    if (this._pending !== 'restart') this._pending = request;
    this._running ??= this._work();
    return this._running;
  }

  /** Reads again what is loaded if any note was written since. */
  async catchUp(): Promise<void> {
    if (this._isShifted && this.hasLoaded) await this.load('again');
  }

  onNotesWritten(): void {
    this._isShifted = true;
  }

  /** The note keeps its place until the list is read again. */
  replace(note: NoteModel): void {
    this.notes = this.notes.map((other) => (other.id === note.id ? note : other));
  }

  remove(ids: ReadonlySet<number>): void {
    this.notes = this.notes.filter((note) => !ids.has(note.id!));
  }

  private async _work(): Promise<void> {
    // Calls made in the same step become one read.
    await Promise.resolve();
    runInAction(() => {
      this.isLoading = true;
    });
    while (this._pending) {
      const request = this._pending;
      this._pending = null;
      await this._answer(request);
    }
    runInAction(() => {
      this._running = null;
      this.isLoading = false;
    });
  }

  private async _answer(request: Request): Promise<void> {
    const loaded = request === 'restart' ? 0 : this.notes.length;
    const offset = request === 'more' && !this._isShifted ? loaded : 0;
    const end = request === 'again' ? Math.max(loaded, pageLength) : loaded + pageLength;
    this._isShifted = false;
    try {
      const notes = await this._read({ offset, limit: end - offset });
      if (this._isVoided(request)) return;
      runInAction(() => {
        this.notes = [...this.notes.slice(0, offset), ...keepUnchanged(this.notes.slice(offset), notes)];
        this.hasMore = request === 'again' || this.notes.length > loaded;
        this.hasLoaded = true;
        this.hasFailed = false;
        if (request === 'restart') this.beginnings++;
      });
    } catch (error) {
      log('加载笔记失败：', error);
      if (this._isVoided(request)) return;
      this._isShifted = true;
      runInAction(() => {
        this.hasFailed = true;
      });
    }
  }

  /** An answer that a later request has overtaken may miss what was written or chosen since. */
  private _isVoided(request: Request): boolean {
    if (!this._pending) return false;
    if (request === 'restart') this._pending = 'restart';
    return true;
  }
}
