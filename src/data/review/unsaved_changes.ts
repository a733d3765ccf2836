import { log } from '@/base/log';

/** Knows the notes whose last change, or whose removal, is not stored yet. */
export class UnsavedChanges {
  /** The last change of each note. */
  readonly #changes = new Map<number, symbol>();
  /** The changes that are being written at this moment. */
  readonly #writing = new Set<symbol>();

  has(noteId: number): boolean {
    return this.#changes.has(noteId);
  }

  /** The notes whose last change nobody is writing. */
  get waiting(): readonly number[] {
    return [...this.#changes].flatMap(([noteId, change]) => (this.#writing.has(change) ? [] : noteId));
  }

  add(noteIds: readonly number[]): symbol {
    const change = Symbol();
    for (const noteId of noteIds) this.#changes.set(noteId, change);
    return change;
  }

  /** Answers what `write` does. A note changed again while its last change was being written stays here. */
  async store(noteIds: readonly number[], write: () => Promise<boolean>): Promise<boolean> {
    const change = this.add(noteIds);
    this.#writing.add(change);
    const isStored = await write();
    this.#writing.delete(change);
    if (!isStored) {
      log('记录将保留在内存中，但可能不会持久化到数据库');
      return false;
    }
    for (const noteId of noteIds) if (this.#changes.get(noteId) === change) this.#changes.delete(noteId);
    return true;
  }
}
