import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { NoteGroupProvider } from '@/data/group/note_group_provider';
import type { NoteGroup } from '@/models/note_group';
import { NoteGroupController } from './note_group_controller';

/** Which notes a group holds. Follows the store of groups, whoever adds or removes notes. */
export class GroupMembers {
  /** In the order in which they were added; null until the store has answered. */
  noteIds: ReadonlySet<number> | null = null;
  /** The last attempt to read failed. What was there stays. */
  hasFailed = false;
  readonly #store = registry.find(NoteGroupProvider);
  readonly #groups = registry.find(NoteGroupController);
  #end = () => {};

  constructor(readonly group: NoteGroup) {
    makeAutoObservable(this, { group: false, noteIds: observableRef, has: false }, { autoBind: true });
  }

  onInit(): void {
    const updates = this.#store.createUpdateStream(this.load).subscribe();
    this.#end = () => updates.unsubscribe();
  }

  onClose(): void {
    this.#end();
  }

  get count(): number {
    return this.noteIds?.size ?? 0;
  }

  has(noteId: number): boolean {
    return this.noteIds?.has(noteId) ?? false;
  }

  /** Never fails. */
  async load(): Promise<void> {
    try {
      const noteIds = await this.#store.getNoteIdsInGroup(this.group.id!);
      runInAction(() => {
        this.noteIds = new Set(noteIds.map(Number).filter(Number.isSafeInteger));
        this.hasFailed = false;
      });
    } catch (error) {
      log('加载分组笔记失败: ', error);
      runInAction(() => {
        this.hasFailed = true;
      });
    }
  }

  /** Answers whether the note is in the group now; a failure has been shown. */
  async add(noteId: number): Promise<boolean> {
    if (!(await this.#groups.addSelectedNotesToGroup(this.group.id!, [String(noteId)]))) return false;
    // The store tells of it, too, but maybe a moment later.
    runInAction(() => {
      this.noteIds = new Set([...(this.noteIds ?? []), noteId]);
    });
    return true;
  }

  /** Answers whether the note has left the group; a failure has been shown. */
  async remove(noteId: number): Promise<boolean> {
    return this._forget([noteId], await this.#groups.removeNoteFromGroup(String(noteId), this.group.id!));
  }

  /** As `remove`, and tells the student when it is done. */
  async removeAll(noteIds: readonly number[]): Promise<boolean> {
    return this._forget(noteIds, await this.#groups.removeNotesFromGroup(noteIds.map(String), this.group.id!));
  }

  private _forget(noteIds: readonly number[], areRemoved: boolean): boolean {
    if (areRemoved) this.noteIds = new Set([...(this.noteIds ?? [])].filter((id) => !noteIds.includes(id)));
    return areRemoved;
  }
}
