import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { searchedText } from '@/base/text';
import { patternOf } from '@/base/text_matches';
import { endDrafts } from '@/core/drafts';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { tellFailure } from '@/core/tell_failure';
import { NoteGroupProvider } from '@/data/group/note_group_provider';
import { NoteGroup, type NoteGroupWithStats } from '@/models/note_group';
import { confirm } from '@/widgets/dialogs';
import { NoteController } from '../shared/note_controller';

/**
 * Owns the student's note groups. Note ids are decimal text here, as in the store of groups. Writes tell the student of
 * their failures and answer whether they succeeded; nothing here throws.
 */
export class NoteGroupController {
  static readonly lives = 'whilePagesUseIt';
  /** By name. Follows every write of the store. */
  groupsWithStats: readonly NoteGroupWithStats[] = [];
  searchQuery = '';
  hasLoaded = false;
  /** The last attempt to read failed. The groups stay as they were. */
  hasFailed = false;
  private _runningLoads = 0;
  private _chosenNoteIds: readonly string[] | null = null;
  /** The latest reading. Each write begins one before its writer goes on. */
  #reading = Promise.resolve();
  readonly #cleanups = new Cleanups();

  constructor(
    readonly noteController: Pick<NoteController, 'noteProvider' | 'selectedNotes'> = registry.find(NoteController),
    readonly groupProvider = registry.find(NoteGroupProvider),
  ) {
    makeAutoObservable<this, '_chosenNoteIds'>(
      this,
      {
        noteController: false,
        groupProvider: false,
        groupsWithStats: observableRef,
        getGroupStats: false,
        _chosenNoteIds: observableRef,
      },
      { autoBind: true },
    );
  }

  onInit(): void {
    log('初始化NoteGroupController...');
    this.#cleanups.add(this.groupProvider.writtenIds.subscribe(this._follow));
    this._follow();
  }

  onClose(): void {
    this.#cleanups.run();
  }

  get isLoading(): boolean {
    return this._runningLoads > 0;
  }

  /** None of them is to be shown. */
  get isEmpty(): boolean {
    return this.filteredGroups.length === 0;
  }

  get groups(): readonly NoteGroup[] {
    return this.groupsWithStats.map(({ group }) => group);
  }

  /** The groups whose name or description holds the search text. */
  get filteredGroups(): readonly NoteGroup[] {
    const pattern = patternOf([searchedText(this.searchQuery)]);
    if (!pattern) return this.groups;
    return this.groups.filter(({ name, description }) =>
      [name, description ?? ''].some((text) => text.search(pattern) >= 0),
    );
  }

  /** The notes that `addSelectedNotesToGroup` adds: those selected in the library, unless others were chosen. */
  get selectedNoteIds(): readonly string[] {
    return (
      this._chosenNoteIds ?? this.noteController.selectedNotes.flatMap(({ id }) => (id === null ? [] : String(id)))
    );
  }

  /** Puts these notes in the place of the library's selection, until it is called with null. */
  chooseNotes(noteIds: readonly string[] | null): void {
    this._chosenNoteIds = noteIds;
  }

  setSearchQuery(query: string): void {
    this.searchQuery = query;
  }

  getGroupStats(groupId: string): NoteGroupWithStats | null {
    return this.groupsWithStats.find(({ group }) => group.id === groupId) ?? null;
  }

  async loadGroupsWithStats(): Promise<void> {
    this._runningLoads++;
    await this._readGroups();
    runInAction(() => this._runningLoads--);
  }

  /** Gives the new group, or null when none was stored. */
  async createGroup(name: string, color: number): Promise<NoteGroup | null> {
    if (name === '') {
      navigator.snackbar('错误', '分组名称不能为空', { tone: 'error' });
      return null;
    }
    const id = crypto.randomUUID();
    const group = new NoteGroup(name, { id, color });
    if (!(await this._write('创建分组失败', () => this.groupProvider.createGroup(group)))) return null;
    // The store may have added a number to the name.
    return this.getGroupStats(id)?.group ?? group;
  }

  /** While notes are selected, the student is asked whether they go into the new group; `addNotes` runs only when they do. */
  async fillNewGroup(
    group: NoteGroup,
    addNotes: (group: NoteGroup) => unknown = ({ id }) => this.addSelectedNotesToGroup(id!),
  ): Promise<void> {
    const count = this.selectedNoteIds.length;
    const text = `是否将选中的${count}条笔记添加到「${group.name}」分组?`;
    if (count > 0 && (await confirm({ title: '添加到新分组', text, dismissible: false }))) await addNotes(group);
    navigator.snackbar('成功', `已创建分组「${group.name}」`, { tone: 'success' });
  }

  async updateGroup(group: NoteGroup): Promise<boolean> {
    const changed = group.copyWith({ updatedAt: clock.now() });
    if (!(await this._write('更新分组失败', () => this.groupProvider.updateGroup(changed)))) return false;
    navigator.snackbar('成功', `已更新分组「${group.name}」`, { tone: 'success' });
    return true;
  }

  /** The notes themselves stay. */
  async deleteGroup(groupId: string): Promise<boolean> {
    const name = this.getGroupStats(groupId)?.group.name;
    if (name === undefined) return false;
    if (!(await this._write('删除分组失败', () => this.groupProvider.deleteGroup(groupId)))) return false;
    endDrafts(`group/${groupId}/`);
    navigator.snackbar('成功', `已删除分组「${name}」`, { tone: 'success' });
    return true;
  }

  /** Shows no message when it succeeds; the caller knows what to say. */
  async addSelectedNotesToGroup(groupId: string, noteIds = this.selectedNoteIds): Promise<boolean> {
    if (noteIds.length === 0) {
      navigator.snackbar('提示', '请先选择需要添加到分组的笔记');
      return false;
    }
    const add = () => this.groupProvider.addNotesToGroup(noteIds, groupId);
    if (!(await this._write('添加笔记到分组失败', add))) return false;
    return true;
  }

  removeNoteFromGroup(noteId: string, groupId: string): Promise<boolean> {
    return this._removeNotes([noteId], groupId);
  }

  async removeNotesFromGroup(noteIds: readonly string[], groupId: string): Promise<boolean> {
    if (noteIds.length === 0) return true;
    if (!(await this._removeNotes(noteIds, groupId))) return false;
    navigator.snackbar('成功', `已从分组中移除 ${noteIds.length} 条笔记`, { tone: 'success' });
    return true;
  }

  getGroupsForNote(noteId: string): Promise<NoteGroup[]> {
    return this.groupProvider.getGroupsForNote(noteId);
  }

  async isNoteInGroup(noteId: string, groupId: string): Promise<boolean> {
    return (await this.getGroupsForNote(noteId)).some((group) => group.id === groupId);
  }

  private async _removeNotes(noteIds: readonly string[], groupId: string): Promise<boolean> {
    const remove = () => this.groupProvider.removeNotesFromGroup(noteIds, groupId);
    if (!(await this._write('从分组中移除笔记失败', remove))) return false;
    return true;
  }

  /** Whoever waits finds in the groups what was written. */
  private async _write(failure: string, write: () => Promise<unknown>): Promise<boolean> {
    try {
      await write();
    } catch (error) {
      tellFailure('错误', `${failure}: `, error);
      return false;
    }
    await this.#reading;
    return true;
  }

  private _follow(): void {
    this.#reading = this._readGroups();
  }

  private async _readGroups(): Promise<void> {
    try {
      const groups = await this.groupProvider.getGroupsWithStats();
      runInAction(() => {
        this.groupsWithStats = groups;
        this.hasLoaded = true;
        this.hasFailed = false;
      });
    } catch (error) {
      log('加载分组失败: ', error);
      runInAction(() => {
        this.hasFailed = true;
      });
    }
  }
}
