import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { log } from '@/base/log';
import { sharedRuns } from '@/base/shared_runs';
import { registry } from '@/core/registry';
import type { NoteModel } from '@/models/note_model';
import type { WrittenIds } from '../base_db_service';
import { NoteProvider } from './note_provider';

/** They fill the first screen, which need not wait for hundreds of others. */
const firstNotes = 20;

/** Notes in an order of their own. Each stays as the store has it, and a deleted one leaves the list. */
export class FollowedNotes {
  notes: readonly NoteModel[] = [];
  /** Of the notes that were asked for at least the first are there. */
  hasLoaded = false;
  isComplete = false;
  isLoading = false;
  /** The last attempt to read failed. What was there stays. */
  hasFailed = false;
  #noteIds: readonly number[] = [];
  /** Written since their records were read. */
  readonly #outdated = new Set<number | string>();
  readonly #read = sharedRuns(() => this._read());
  readonly #store = registry.find(NoteProvider);

  constructor() {
    makeAutoObservable(this, { notes: observableRef }, { autoBind: true });
  }

  get isEmpty(): boolean {
    return this.notes.length === 0;
  }

  /** Lasts until the returned function is called. With `noteIds` the list is always that of these notes. */
  follow(noteIds?: () => ReadonlySet<number> | null): () => void {
    const cleanups = new Cleanups();
    cleanups.add(this.#store.writtenIds.subscribe(this._onWritten));
    const load = (ids: ReadonlySet<number> | null) => ids && void this.load([...ids]);
    if (noteIds) cleanups.add(reaction(noteIds, load, { fireImmediately: true }));
    return () => cleanups.run();
  }

  /** Shows notes that were read a moment ago. */
  show(notes: readonly NoteModel[]): void {
    this.#noteIds = notes.map((note) => note.id!);
    this.notes = notes;
    this.hasLoaded = true;
    this.isComplete = true;
    if (this.#noteIds.some((id) => this.#outdated.has(id))) void this.#read();
  }

  /** Reads only what it doesn't hold. Never fails. */
  load(noteIds: readonly number[] = this.#noteIds): Promise<void> {
    this.#noteIds = noteIds;
    return this.#read();
  }

  private _onWritten(ids: WrittenIds): void {
    for (const id of ids ?? this.#noteIds) this.#outdated.add(id);
    // Also one that is just being read: its record may be from before.
    if (this.#noteIds.some((id) => this.#outdated.has(id))) void this.#read();
  }

  private async _read(): Promise<void> {
    this.isLoading = true;
    if (this.isEmpty && this.#noteIds.length > firstNotes) await this._readPart(firstNotes);
    await this._readPart();
    runInAction(() => {
      this.isLoading = false;
    });
  }

  private async _readPart(length?: number): Promise<void> {
    const wanted = this.#noteIds;
    const noteIds = wanted.slice(0, length);
    const notes = new Map(this.notes.map((note) => [note.id!, note]));
    const missing = noteIds.filter((id) => !notes.has(id) || this.#outdated.has(id));
    // What is written from now on is outdated again.
    for (const id of missing) this.#outdated.delete(id);
    try {
      const fresh = missing.length > 0 ? await this.#store.getNotesByIds(missing) : [];
      for (const id of missing) notes.delete(id);
      for (const note of fresh) notes.set(note.id!, note);
      if (wanted === this.#noteIds) {
        runInAction(() => {
          this.notes = noteIds.flatMap((id) => notes.get(id) ?? []);
          this.hasLoaded = true;
          this.isComplete = length === undefined;
          this.hasFailed = false;
        });
        return;
      }
      // Other notes were asked for meanwhile.
      void this.#read();
    } catch (error) {
      log('加载笔记失败：', error);
      runInAction(() => {
        this.hasFailed = true;
      });
    }
    for (const id of missing) this.#outdated.add(id);
  }
}
