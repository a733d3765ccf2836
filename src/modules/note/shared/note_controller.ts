import { compareStructural, makeAutoObservable, reaction } from 'mobx';
import type { Observable } from 'rxjs';
import { Cleanups } from '@/base/cleanups';
import { log } from '@/base/log';
import type { DraftName } from '@/core/draft_kinds';
import { registry } from '@/core/registry';
import { NoteGroupProvider } from '@/data/group/note_group_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { TagController } from '@/data/tag_controller';
import { generateTagCloudItems, type KeywordFrequency, type TagCloudItem } from '@/models/keyword_stats';
import type { NoteGroup } from '@/models/note_group';
import type { NoteModel } from '@/models/note_model';
import { TagCategory, type TagModel } from '@/models/tag_model';
import { Preferences } from '@/platform/preferences';
import { ListPages } from '@/widgets/list/list_pages';
import { ListSelection } from '@/widgets/list/list_selection';
import { LibraryTags } from './library_tags';
import { NoteActions } from './note_actions';
import { NoteFilters } from './note_filters';
import { type SortOrder, ViewSettings } from './view_settings';

/**
 * The library that all note screens share: the loaded part of the list with its filters and order, the selection, and
 * every operation on single notes. A change of the filters or the order makes the list load anew by itself.
 */
export class NoteController {
  static readonly lives = 'always';
  isSubjectBarExpanded = true;
  /** The part of the list that is loaded. */
  readonly list: ListPages<NoteModel>;
  readonly selection = new ListSelection(() => this.notes);
  readonly #filters = new NoteFilters();
  readonly #tags: LibraryTags;
  readonly #view: ViewSettings;
  readonly #actions: NoteActions;
  readonly #tagController: TagController;
  readonly #cleanups = new Cleanups();

  constructor(
    readonly noteProvider = registry.find(NoteProvider),
    tagController = registry.find(TagController),
    prefs = registry.find(Preferences),
  ) {
    this.#view = new ViewSettings(prefs);
    this.list = new ListPages({
      pageLength: 20,
      failure: '加载笔记失败：',
      written: noteProvider.writtenIds,
      readIds: (range) => this._readIds(range),
      readRecords: (ids) => noteProvider.getNotesByIds(ids),
    });
    this.#tagController = tagController;
    this.#tags = new LibraryTags(tagController, noteProvider, prefs);
    this.#actions = new NoteActions(noteProvider, this.list);
    makeAutoObservable(
      this,
      {
        noteProvider: false,
        list: false,
        selection: false,
        getNote: false,
        onNote: false,
        getSubjectNoteCount: false,
      },
      { autoBind: true },
    );
  }

  async onInit(): Promise<void> {
    this.#cleanups.add(reaction(() => this._query, this._beginList, { equals: compareStructural }));
    this.#cleanups.add(this.selection.follow());
    this.#cleanups.add(this.list.follow());
    // The notes come first: counting those of the subjects takes longer than reading what the screen shows.
    const tags = () => (this.list.hasLoaded || this.list.hasFailed ? this.allTags : []);
    this.#cleanups.add(reaction(tags, this._followTags, { fireImmediately: true }));
    // Counted again with each change that the list shows.
    const countedChanges = () => (this.hasSubjectCounts ? this.list.shownChanges : 0);
    this.#cleanups.add(reaction(countedChanges, this.#tags.updateNoteCounts));
    await this.#actions.finishNotes();
    await this.list.load('restart');
    await this.#actions.clearLostGroupLinks();
    await this.noteProvider.fillPlainTexts();
  }

  onClose(): void {
    this.#cleanups.run();
  }

  // --- The list

  get notes(): readonly NoteModel[] {
    return this.list.records;
  }

  /** The notes as the screen shows them: pinned ones first, also before the list is read again. */
  get displayNotes(): readonly NoteModel[] {
    const { notes } = this;
    return [...notes.filter((note) => note.isPinned), ...notes.filter((note) => !note.isPinned)];
  }

  get isLoading(): boolean {
    const { isLoading, hasLoaded, hasFailed } = this.list;
    return isLoading || !(hasLoaded || hasFailed);
  }

  get hasMore(): boolean {
    return this.list.hasMore;
  }

  loadNotes({ refresh = false } = {}): Promise<void> {
    return this.list.load(refresh ? 'restart' : 'more');
  }

  async refreshNotes(): Promise<void> {
    await this.list.load('restart');
    await this.loadSubjects();
  }

  // --- Order and form of the list

  get isGridView(): boolean {
    return this.#view.isGridView;
  }

  get sortOrder(): SortOrder {
    return this.#view.sortOrder;
  }

  get sortAscending(): boolean {
    return this.#view.sortAscending;
  }

  toggleViewMode(): void {
    this.#view.change({ isGridView: !this.isGridView });
  }

  sortBy(sortOrder: SortOrder): void {
    this.#view.change({ sortOrder });
  }

  toggleSortDirection(): void {
    this.#view.change({ sortAscending: !this.sortAscending });
  }

  // --- Filters

  get selectedTags(): readonly TagModel[] {
    return this.#filters.selectedTags;
  }

  get selectedSubjects(): readonly TagModel[] {
    return this.#filters.selectedSubjects;
  }

  get selectedMastery(): TagModel | null {
    return this.#filters.selectedMastery;
  }

  get selectedKeywords(): readonly string[] {
    return this.#filters.selectedKeywords;
  }

  get isArchiveMode(): boolean {
    return this.#filters.isArchiveMode;
  }

  get showFavoritesOnly(): boolean {
    return this.#filters.showFavoritesOnly;
  }

  get selectedGroup(): NoteGroup | null {
    return this.#filters.selectedGroup;
  }

  toggleTag(tag: TagModel): void {
    this.#filters.toggleTag(tag);
  }

  /** Another kind of tag stands for the subject of the same name. */
  filterBySubject(tag: TagModel): void {
    const isSubject = tag.category === TagCategory.subject;
    const subject = isSubject ? tag : this.subjectTags.find((other) => other.name === tag.name);
    if (subject) this.#filters.toggleTag(subject);
  }

  filterByMastery(tag: TagModel | null): void {
    if (tag) this.#filters.toggleTag(tag);
    else this.#filters.clearMastery();
  }

  toggleArchiveMode(): void {
    this.#filters.toggleArchiveMode();
  }

  toggleFavoriteFilter(): void {
    this.#filters.toggleFavorites();
  }

  toggleKeyword(keyword: string): void {
    this.#filters.toggleKeyword(keyword);
  }

  clearKeywordFilter(): void {
    this.#filters.setKeywords([]);
  }

  /** Filters by exactly these keywords; answers whether the list could be read. */
  async applyKeywordFilter(keywords: readonly string[]): Promise<boolean> {
    this.#filters.setKeywords(keywords);
    await this.refreshNotes();
    return !this.list.hasFailed;
  }

  /** While a group is chosen its notes are shown, whatever the other filters say. */
  filterByGroup(group: NoteGroup): void {
    this.#filters.setGroup(group);
  }

  clearGroupFilter(): void {
    this.#filters.setGroup(null);
  }

  clearAllFilters(): void {
    this.#filters.clear();
  }

  // --- Tags and keywords

  get allTags(): readonly TagModel[] {
    return this.#tagController.allTags;
  }

  get subjectTags(): readonly TagModel[] {
    return this.#tags.subjectTags;
  }

  get masteryTags(): readonly TagModel[] {
    return this.#tagController.masteryTags;
  }

  get customTags(): readonly TagModel[] {
    return this.#tagController.customTags;
  }

  loadTags(): Promise<void> {
    return this.#tagController.loadTags();
  }

  /** Reads the subjects, where that has failed before, and counts their notes. */
  loadSubjects(): Promise<void> {
    return this.subjectTags.length === 0 ? this.loadTags() : this.#tags.updateNoteCounts();
  }

  /** False until the notes of the subjects are counted. */
  get hasSubjectCounts(): boolean {
    return this.#tags.subjectNoteCounts !== null;
  }

  get hasSubjectFailure(): boolean {
    return this.#tags.hasFailed;
  }

  getSubjectNoteCount(name: string): number {
    return this.#tags.subjectNoteCounts?.get(name) ?? 0;
  }

  /** The new index is counted before the subject is taken out. */
  reorderSubjectTags(oldIndex: number, newIndex: number): void {
    this.#tags.reorder(oldIndex, newIndex);
  }

  toggleSubjectBarExpanded(): void {
    this.isSubjectBarExpanded = !this.isSubjectBarExpanded;
  }

  /** Null where they can't be read. */
  async getKeywordFrequencies(): Promise<KeywordFrequency[] | null> {
    try {
      const stats = await this.noteProvider.getNoteStatsByKeywords();
      return Array.from(stats, ([keyword, count]) => ({ keyword, count }));
    } catch (error) {
      log('获取关键词频率失败：', error);
      return null;
    }
  }

  /** Marks the keywords that are chosen as filters. */
  generateTagCloudItems(
    frequencies: readonly KeywordFrequency[],
    onKeywordTap: (keyword: string) => void,
  ): TagCloudItem[] {
    return generateTagCloudItems(frequencies, onKeywordTap, this.selectedKeywords);
  }

  // --- Selection

  get selectedNotes(): readonly NoteModel[] {
    return this.selection.records;
  }

  toggleNoteSelection(note: NoteModel): void {
    this.selection.toggle(note);
  }

  toggleAllNotes(): void {
    this.selection.toggleAll();
  }

  // --- Single notes

  getNote(noteId: number): Promise<NoteModel | null> {
    return this.#actions.get(noteId);
  }

  /** The note now and after every write to the store; null once it is gone. */
  onNote(noteId: number): Observable<NoteModel | null> {
    return this.noteProvider.onNote(noteId);
  }

  /** Answers whether the note is stored; after a failure the student has been told. */
  saveNote(note: NoteModel): Promise<boolean> {
    return this.#actions.save(note);
  }

  /** Changes fields of the stored note, whatever was saved since the caller read it. Answers as `saveNote` does. */
  changeNote(noteId: number, change: (stored: NoteModel) => NoteModel, ...drafts: DraftName[]): Promise<boolean> {
    return this.#actions.change(noteId, change, ...drafts);
  }

  /** Gives the note's id, or null when it is not stored. A failure has been shown then, also that of a picture. */
  saveNoteWithAttachments(note: NoteModel, ...drafts: DraftName[]): Promise<number | null> {
    return this.#actions.saveWithAttachments(note, ...drafts);
  }

  /** Makes the stored note the opposite of what the given record shows; answers as `saveNote` does. */
  toggleNoteFavorite(note: NoteModel): Promise<boolean> {
    return this.#actions.toggleFlag([note], 'isFavorite');
  }

  /** Each selected note changes to its own opposite. */
  toggleFavoriteOfSelection(): Promise<boolean> {
    return this.#actions.toggleFlag(this.selectedNotes, 'isFavorite');
  }

  toggleNoteArchive(note: NoteModel): Promise<boolean> {
    return this.#actions.toggleFlag([note], 'isArchived');
  }

  /** Throws after a failure. */
  toggleNotePinned(note: NoteModel): Promise<void> {
    return this.#actions.togglePinned(note);
  }

  /** Throws when the note could not be deleted. Open pages hear of it through the event bus. */
  deleteNote(noteId: number): Promise<void> {
    return this.#actions.delete(noteId);
  }

  /** Deletes exactly these notes, whatever is selected meanwhile; a failure is shown. */
  deleteSelectedNotes(notes = this.selectedNotes): Promise<void> {
    return this.#actions.deleteAll(notes);
  }

  // --- Inside

  /** What is selected is on screen: nobody should delete a note that another filter hides. */
  private async _beginList(): Promise<void> {
    this.selection.end();
    await this.list.load('restart');
  }

  private _followTags(tags: readonly TagModel[]): void {
    if (tags.length === 0) return;
    void this.#tags.update();
    this.#filters.dropTags((tag) => !tags.some((existing) => existing.equals(tag)));
  }

  private async _readIds({ offset, limit }: { offset: number; limit: number }): Promise<number[]> {
    const { groupId, ...query } = this._query;
    if (groupId === null) return this.noteProvider.getNoteIds({ ...query, offset, limit });
    const ids = await registry.find(NoteGroupProvider).getNoteIdsInGroup(groupId);
    return ids.slice(offset, offset + limit).map(Number);
  }

  private get _query() {
    const { selectedTags, selectedKeywords, isArchiveMode, showFavoritesOnly, selectedGroup } = this.#filters;
    return {
      tagIds: selectedTags.map((tag) => tag.id!),
      keywords: selectedKeywords,
      isArchived: isArchiveMode || null,
      isFavorite: showFavoritesOnly || null,
      groupId: selectedGroup?.id ?? null,
      orderBy: this.sortOrder,
      ascending: this.sortAscending,
    };
  }
}
