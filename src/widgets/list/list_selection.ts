import { makeAutoObservable, observable } from 'mobx';

interface StoredRecord {
  readonly id: number | null;
}

/** The selected records of a list, told apart by their ids. A view that asks for one record hears of that one only. */
export class ListSelection<T extends StoredRecord> {
  readonly #records = observable.map<number, T>([], { deep: false });

  constructor() {
    makeAutoObservable(this, { has: false }, { autoBind: true });
  }

  /** In the order in which they were selected. */
  get records(): readonly T[] {
    return [...this.#records.values()];
  }

  get isEmpty(): boolean {
    return this.#records.size === 0;
  }

  has(record: T): boolean {
    return this.#records.has(record.id!);
  }

  toggle(record: T): void {
    if (!this.#records.delete(record.id!)) this.#records.set(record.id!, record);
  }

  replace(records: readonly T[]): void {
    this.#records.replace(records.map((record) => [record.id!, record]));
  }

  remove(ids: Iterable<number>): void {
    for (const id of ids) this.#records.delete(id);
  }

  /** Of the selected records only these stay selected. */
  retain(records: readonly T[]): void {
    this.replace(records.filter((record) => this.#records.has(record.id!)));
  }

  /** Takes over newer versions of selected records. */
  update(records: readonly T[]): void {
    for (const record of records) if (this.#records.has(record.id!)) this.#records.set(record.id!, record);
  }
}
