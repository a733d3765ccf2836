import { compareStructural, makeAutoObservable, observableRef, reaction, runInAction } from 'mobx';
import type { Observable } from 'rxjs';
import { log } from '@/base/log';
import type { WrittenIds } from '@/data/base_db_service';
import type { ListPlace } from './virtual_list';

/**
 * - restart: the first page of another list, or of the same one from its top
 * - again: as much as is loaded, because records have changed; new ones push none of the others out
 * - more: the next page
 */
type Request = 'restart' | 'again' | 'more';

interface StoredRecord {
  readonly id: number | string | null;
}

type IdOf<T extends StoredRecord> = NonNullable<T['id']>;

interface Range {
  readonly offset: number;
  readonly limit: number;
}

/** Gives one stretch of the list as the filters and the order want it now. */
interface SmallRecords<T extends StoredRecord> {
  read(range: Range): Promise<T[]>;
}

/** Of records that take long to read, only those that have changed are read again. */
interface LargeRecords<T extends StoredRecord> {
  readIds(range: Range): Promise<IdOf<T>[]>;
  readRecords(ids: readonly IdOf<T>[]): Promise<T[]>;
}

type ListSource<T extends StoredRecord, Summary> = (SmallRecords<T> | LargeRecords<T>) & {
  readonly pageLength: number;
  /** Begins the line that is logged after a failure. */
  readonly failure: string;
  /** Tells of every write that may change the list, as a store's `writtenIds` does. */
  readonly written: Observable<WrittenIds>;
  /** What is to be known of the whole list, read whenever its beginning is. */
  readSummary?(): Promise<Summary>;
};

/**
 * The part of a long list that is loaded so far. Records stay until the answer that replaces them has come. Its owner
 * calls `follow`, so that it knows what is written, and each view of it `useCatchUp`, so that it reads that.
 */
export class ListPages<T extends StoredRecord, Summary = undefined> {
  records: readonly T[] = [];
  /** Always that of the records. */
  summary: Summary | null = null;
  isLoading = false;
  /** False once a page came back empty. */
  hasMore = true;
  hasLoaded = false;
  /** Why the last attempt to read failed; null when it didn't. */
  lastError: unknown = null;
  /** Grows when another list begins, which is then shown from its top. */
  beginnings = 0;
  /** Grows with each write that may have changed the list. */
  changes = 0;
  /** So many of the changes the records show. */
  shownChanges = 0;
  /** Where the student left the list. */
  readonly place: ListPlace = { offset: 0, length: 0 };
  #pending: Request | null = null;
  /** Another list was asked for and could not be read. */
  #isBeginningMissing = false;
  #running: Promise<void> | null = null;
  /** How many places of the list are loaded: more than there are records when one of them can't be read. */
  #places = 0;
  /** Records that are no longer current; null for all. */
  #outdated: Set<number | string> | null = new Set();
  readonly #source: ListSource<T, Summary>;

  constructor(source: ListSource<T, Summary>) {
    this.#source = source;
    makeAutoObservable(
      this,
      { records: observableRef, summary: observableRef, lastError: observableRef, place: false },
      { autoBind: true },
    );
  }

  get isEmpty(): boolean {
    return this.records.length === 0;
  }

  get hasFailed(): boolean {
    return this.lastError !== null;
  }

  /** Notes what is written until the returned function is called. */
  follow(): () => void {
    const following = this.#source.written.subscribe(this._onWritten);
    return () => following.unsubscribe();
  }

  /** Reads what has changed, whenever it `isSeen`, until the returned function is called. */
  catchUpWhile(isSeen: () => boolean): () => void {
    const changes = () => (isSeen() && this.hasLoaded ? this.changes : null);
    return reaction(changes, (seen) => seen !== null && void this.catchUp(), { fireImmediately: true });
  }

  /** Never fails. The newest request wins: it voids the answer that is on its way, and several in a row become one. */
  load(request: Request): Promise<void> {
    if (request === 'more' && (this.#running || !this.hasMore)) return this.#running ?? Promise.resolve();
    if (this.#pending !== 'restart') this.#pending = this.#isBeginningMissing ? 'restart' : request;
    this.#running ??= this._work();
    return this.#running;
  }

  /** Brings what is loaded up to date. */
  async catchUp(): Promise<void> {
    if (this._isBehind && this.hasLoaded) await this.load('again');
  }

  /** The record keeps its place until the list is read again. */
  replace(record: T): void {
    this.records = this.records.map((other) => (other.id === record.id ? record : other));
  }

  remove(ids: ReadonlySet<IdOf<T>>): void {
    const records = this.records.filter((record) => !ids.has(record.id!));
    this.#places -= this.records.length - records.length;
    this.records = records;
  }

  private _onWritten(ids: WrittenIds): void {
    this._outdate(ids);
    this.changes++;
  }

  private _outdate(ids: Iterable<number | string> | null): void {
    if (ids) for (const id of ids) this.#outdated?.add(id);
    else this.#outdated = null;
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
    const { pageLength, failure, readSummary } = this.#source;
    const loaded = request === 'restart' ? 0 : this.#places;
    const offset = request === 'more' && !this._isBehind ? loaded : 0;
    const end = request === 'again' ? Math.max(loaded, pageLength) : loaded + pageLength;
    const outdated = this.#outdated;
    this.#outdated = new Set();
    const { changes } = this;
    try {
      // Thousands may be loaded, so only what has changed is read. A list that begins anew takes nothing over.
      const takesOver = request !== 'restart' && outdated !== null;
      const current = takesOver ? this.records.filter((record) => !outdated.has(record.id!)) : [];
      const held = new Set(current.map((record) => record.id!));
      const reading = this._read({ offset, limit: end - offset }, held, request === 'again' ? pageLength : 0);
      const [{ ids, fresh }, summary] = await Promise.all([reading, offset === 0 ? readSummary?.() : undefined]);
      if (offset > 0 && !this.#pending && this._noticeMoves(ids, changes)) this.#pending = 'more';
      if (!this._isVoided(request)) {
        // The list may have taken newer records meanwhile.
        const kept = this.records.filter((record) => held.has(record.id!));
        const records = new Map([...kept, ...fresh].map((record) => [record.id!, record]));
        runInAction(() => {
          this.records = [...(offset > 0 ? this.records : []), ...ids.flatMap((id) => records.get(id) ?? [])];
          this.summary = summary ?? this.summary;
          this.#places = offset + ids.length;
          this.hasMore = request === 'again' || this.#places > loaded;
          this.shownChanges = changes;
          this.hasLoaded = true;
          this.lastError = null;
          if (request === 'restart') {
            this.#isBeginningMissing = false;
            this.beginnings++;
            // Also while an empty list is shown, or the next one would open where the last one was left.
            this.place.offset = 0;
          }
        });
        return;
      }
    } catch (error) {
      log(failure, error);
      if (!this._isVoided(request)) {
        this.#isBeginningMissing ||= request === 'restart';
        runInAction(() => {
          this.lastError = error;
        });
      }
    }
    this._outdate(outdated);
  }

  /** Looks so many `spare` places further for what is shown. */
  private async _read(
    { offset, limit }: Range,
    held: ReadonlySet<IdOf<T>>,
    spare: number,
  ): Promise<{ ids: IdOf<T>[]; fresh: readonly T[] }> {
    const source = this.#source;
    const shown = new Map(this.records.map((record) => [record.id, record]));
    const withoutRest = <R>(found: R[], idOf: (one: R) => T['id']) =>
      spare === 0 ? found : found.slice(0, Math.max(limit, found.findLastIndex((one) => shown.has(idOf(one))) + 1));
    const range = { offset, limit: limit + spare };
    if ('readIds' in source) {
      const ids = withoutRest(await source.readIds(range), (id) => id);
      return { ids, fresh: await source.readRecords(ids.filter((id) => !held.has(id))) };
    }
    const records = withoutRest(await source.read(range), ({ id }) => id);
    const fresh = records.map((record) => {
      const old = shown.get(record.id);
      // What has not changed is not drawn again.
      return old && compareStructural(old, record) ? old : record;
    });
    return { ids: fresh.map((record) => record.id!), fresh };
  }

  /**
   * Whether something was written while a further page was on its way: it may no longer begin where the last one ends.
   * The page can tell so before the store does.
   */
  private _noticeMoves(ids: readonly IdOf<T>[], changes: number): boolean {
    const loaded = new Set(this.records.map((record) => record.id));
    if (this.changes === changes && ids.some((id) => loaded.has(id))) this.changes++;
    return this.changes > changes;
  }

  /** The next page may then no longer begin where this one ends. */
  private get _isBehind(): boolean {
    return this.shownChanges < this.changes || this.hasFailed;
  }

  /** An answer that a later request has overtaken may miss what was written or chosen since. */
  private _isVoided(request: Request): boolean {
    if (!this.#pending) return false;
    if (request === 'restart') this.#pending = 'restart';
    return true;
  }
}
