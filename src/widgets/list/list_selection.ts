import { makeAutoObservable, observable, reaction } from 'mobx';

interface StoredRecord {
  readonly id: number | string | null;
}

type IdOf<T extends StoredRecord> = NonNullable<T['id']>;

/** What the student has selected from a list. A view that asks for one record hears of that one only. */
export class ListSelection<T extends StoredRecord> {
  private _hasBegun = false;
  readonly #ids = observable.map<IdOf<T>, true>();
  readonly #list: () => readonly T[];

  constructor(list: () => readonly T[]) {
    this.#list = list;
    makeAutoObservable(this, { has: false }, { autoBind: true });
  }

  /** Of records that leave the list none stays selected. Lasts until the returned function is called. */
  follow(): () => void {
    return reaction(this.#list, this._retain);
  }

  /** As long as something is selected; after `start` until `end`, also while nothing is. */
  get isSelecting(): boolean {
    return this._hasBegun || !this.isEmpty;
  }

  get isEmpty(): boolean {
    return this.#ids.size === 0;
  }

  /** In the order in which they were selected. */
  get ids(): readonly IdOf<T>[] {
    return [...this.#ids.keys()];
  }

  /** As the list has them, and in its order. */
  get records(): readonly T[] {
    return this.isEmpty ? [] : this._selectedOf(this.#list());
  }

  get areAll(): boolean {
    return this.records.length === this.#list().length;
  }

  has(record: T): boolean {
    return this.#ids.has(record.id!);
  }

  /** The record, if there is one, is the first. */
  start(record?: T): void {
    this._hasBegun = true;
    this._replace(record ? [record] : []);
  }

  toggle(record: T): void {
    if (!this.#ids.delete(record.id!)) this.#ids.set(record.id!, true);
  }

  selectAll(): void {
    this._replace(this.#list());
  }

  toggleAll(): void {
    if (this.areAll) this._replace([]);
    else this.selectAll();
  }

  end(): void {
    this._hasBegun = false;
    this.#ids.clear();
  }

  private _replace(records: readonly T[]): void {
    this.#ids.replace(records.map((record) => [record.id!, true]));
  }

  private _retain(list: readonly T[]): void {
    if (!this.isEmpty) this._replace(this._selectedOf(list));
  }

  private _selectedOf(list: readonly T[]): readonly T[] {
    return list.filter((record) => this.#ids.has(record.id!));
  }
}
