import { makeAutoObservable } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { observeMinutes } from '@/core/today';
import { FollowedNotes } from '@/data/note/followed_notes';
import { ReviewService } from '@/data/review/review_service';
import type { MemoryHealth } from '@/models/memory_health';
import { NoteGroup } from '@/models/note_group';
import type { NoteModel } from '@/models/note_model';
import { ListSelection } from '@/widgets/list/list_selection';
import { confirmRemoval } from './group_dialogs';
import { GroupMembers } from './group_members';
import {
  getEnhancedReviewStatistics,
  getMasteryStatistics,
  getReviewStatusMessage,
  type ReviewStatistics,
} from './group_statistics';

/** The page of one group: its notes, how well they are known, and which of them are selected. */
export class GroupDetailController {
  readonly group: NoteGroup;
  readonly #members: GroupMembers;
  readonly #list = new FollowedNotes();
  readonly #selection = new ListSelection(() => this.notes);
  readonly #reviews = registry.find(ReviewService);
  readonly #cleanups = new Cleanups();

  constructor(group: NoteGroup | undefined) {
    if (!group) log('警告: 没有提供有效的分组参数');
    this.group = group ?? new NoteGroup('');
    this.#members = new GroupMembers(this.group);
    makeAutoObservable(this, { group: false, isSelected: false }, { autoBind: true });
  }

  onInit(): void {
    if (this.group.id === null) {
      this.#list.show([]);
      return;
    }
    this.#members.onInit();
    this.#cleanups.add(this.#members.onClose);
    this.#cleanups.add(this.#list.follow(() => this.#members.noteIds));
    this.#cleanups.add(this.#selection.follow());
  }

  onClose(): void {
    this.#cleanups.run();
  }

  // --- The notes

  get notes(): readonly NoteModel[] {
    return this.#list.notes;
  }

  get isEmpty(): boolean {
    return this.#list.isEmpty;
  }

  get isLoading(): boolean {
    return this.#list.isLoading;
  }

  /** False until the first notes are there. */
  get hasLoaded(): boolean {
    return this.#list.hasLoaded;
  }

  /** False while the others of a large group are still read. */
  get isComplete(): boolean {
    return this.#list.isComplete;
  }

  get hasFailed(): boolean {
    return this.#members.hasFailed || this.#list.hasFailed;
  }

  async loadGroupNotes(): Promise<void> {
    await this.#members.load();
    await this.#list.load();
  }

  // --- The figures

  get noteCount(): number {
    return this.isComplete ? this.notes.length : this.#members.count;
  }

  get favoriteCount(): number {
    return this.notes.filter((note) => note.isFavorite).length;
  }

  get pinnedCount(): number {
    return this.notes.filter((note) => note.isPinned).length;
  }

  get masteryStats(): ReadonlyMap<string, number> {
    return getMasteryStatistics(this._reviewRecords);
  }

  /** A note becomes due while the page is open. */
  get reviewStats(): ReviewStatistics {
    observeMinutes();
    return getEnhancedReviewStatistics(this._reviewRecords);
  }

  get reviewStatusMessage(): string {
    return getReviewStatusMessage(this.reviewStats);
  }

  // --- The selection. It lasts as long as something is selected.

  get isSelectionMode(): boolean {
    return this.#selection.isSelecting;
  }

  get selectedNotes(): readonly NoteModel[] {
    return this.#selection.records;
  }

  /** A view that asks draws again only when this note is selected or deselected. */
  isSelected(note: NoteModel): boolean {
    return this.#selection.has(note);
  }

  handleNoteTap(note: NoteModel): void {
    if (this.isSelectionMode) this.toggleNoteSelection(note);
    else navigator.toNamed('/note', { arguments: { noteId: note.id! } });
  }

  toggleNoteSelection(note: NoteModel): void {
    this.#selection.toggle(note);
  }

  cancelSelection(): void {
    this.#selection.end();
  }

  // --- What can be done

  startReview(): void {
    const noteIds = this._noteIds;
    log(`复习笔记ID: ${noteIds.join(', ')}`);
    navigator.toNamed('/review_immersive', { arguments: { noteIds } });
  }

  addNotes(): void {
    navigator.toNamed('/note/search', { arguments: { targetGroup: this.group } });
  }

  /** After a failure the notes stay selected. */
  async confirmRemoveSelectedNotes(): Promise<void> {
    const notes = this.selectedNotes;
    if (!(await confirmRemoval(`选中的${notes.length}条笔记`, this.group))) return;
    if (await this.#members.removeAll(notes.map((note) => note.id!))) this.cancelSelection();
  }

  async confirmRemoveNote(note: NoteModel): Promise<void> {
    if (await confirmRemoval(`"${note.title}"`, this.group)) await this.#members.remove(note.id!);
  }

  /** Of the notes that are in the review plan. */
  private get _reviewRecords(): MemoryHealth[] {
    return this._noteIds.flatMap((noteId) => this.#reviews.getMemoryHealth(noteId) ?? []);
  }

  private get _noteIds(): readonly number[] {
    return [...(this.#members.noteIds ?? [])];
  }
}
