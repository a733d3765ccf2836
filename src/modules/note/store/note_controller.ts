import { compareStructural, makeAutoObservable, reaction } from 'mobx';
import type { Observable } from 'rxjs';
import { Cleanups } from '@/base/cleanups';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { NoteGroupProvider } from '@/data/group/note_group_provider';
import type { NoteProvider } from '@/data/note/note_provider';
import type { TagProvider } from '@/data/note/tag_provider';
import { generateTagCloudItems, type KeywordFrequency, type TagCloudItem } from '@/models/keyword_stats';
import type { NoteGroup } from '@/models/note_group';
import type { NoteModel } from '@/models/note_model';
import { TagCategory, type TagModel } from '@/models/tag_model';
import { Preferences } from '@/platform/preferences';
import type { ListPlace } from '@/widgets/list/virtual_list';
import { LibraryTags } from './library_tags';
import { NoteActions } from './note_actions';
import { NoteFilters } from './note_filters';
import { NotePages } from './note_pages';
import { NoteSelection } from './note_selection';
import { type SortOrder, ViewSettings } from './view_settings';

/**
 * The library that all note screens share: the loaded part of the list with its filters and order, the selection, and
 * every operation on single notes. A change of the filters or the order makes the list load anew by itself.
 */
export class NoteController {
  isSubjectBarExpanded = true;
  /** Where the student left the list. */
  readonly listPlace: ListPlace = { offset: 0, length: 0 };
  private readonly _filters = new NoteFilters();
  private readonly _selection = new NoteSelection();
  private readonly _pages: NotePages;
  private readonly _tags: LibraryTags;
  private readonly _view: ViewSettings;
  private readonly _actions: NoteActions;
  private readonly _cleanups = new Cleanups();

  constructor(
    readonly noteProvider: NoteProvider,
    readonly tagProvider: TagProvider,
    prefs = registry.find(Preferences),
  ) {
    this._view = new ViewSettings(prefs);
    this._pages = new NotePages({
      readIds: (range) => this._readIds(range),
      readNotes: (ids) => noteProvider.getNotesByIds(ids),
    });
    this._tags = new LibraryTags(tagProvider, noteProvider, prefs);
    this._actions = new NoteActions(noteProvider, this._pages, this._selection, this._tags);
    const parts = { _filters: false, _selection: false, _pages: false, _tags: false, _view: false } as const;
    makeAutoObservable<this, keyof typeof parts | '_actions' | '_cleanups'>(
      this,
      {
        ...parts,
        _actions: false,
        _cleanups: false,
        noteProvider: false,
        tagProvider: false,
        listPlace: false,
        getNote: false,
        onNote: false,
        isNoteSelected: false,
        getSubjectNoteCount: false,
      },
      { autoBind: true },
    );
  }

  async onInit(): Promise<void> {
    this._cleanups.add(
      reaction(
        () => this._query,
        () => void this._pages.load('restart'),
        { equals: compareStructural },
      ),
    );
    this._cleanups.add(reaction(() => this.notes, this._selection.update));
    this._cleanups.add(this.noteProvider.writtenIds.subscribe(this._pages.onNoteWritten));
    this._cleanups.add(this.tagProvider.createUpdateStream(this.loadTags).subscribe());
    await this._actions.finishDrafts();
    await this._pages.load('restart');
    await this._actions.clearLostGroupLinks();
  }

  onClose(): void {
    this._cleanups.run();
  }

  // --- The list

  get notes(): readonly NoteModel[] {
    return this._pages.notes;
  }

  /** The notes as the screen shows them: pinned ones first, also before the list is read again. */
  get displayNotes(): readonly NoteModel[] {
    const { notes } = this._pages;
    return [...notes.filter((note) => note.isPinned), ...notes.filter((note) => !note.isPinned)];
  }

  get isLoading(): boolean {
    return this._pages.isLoading || !(this.hasLoaded || this.hasFailed);
  }

  /** The notes are those of the store, also when there are none. */
  get hasLoaded(): boolean {
    return this._pages.hasLoaded;
  }

  get hasMore(): boolean {
    return this._pages.hasMore;
  }

  get hasFailed(): boolean {
    return this._pages.hasFailed;
  }

  /** Grows whenever another list begins, which is then shown from its top. */
  get listBeginnings(): number {
    return this._pages.beginnings;
  }

  loadNotes({ refresh = false } = {}): Promise<void> {
    return this._pages.load(refresh ? 'restart' : 'more');
  }

  async refreshNotes(): Promise<void> {
    await this._pages.load('restart');
    await this._tags.updateNoteCounts();
  }

  /** Reads again what is loaded if notes were written past the library, for example by marks in their text. */
  catchUp(): Promise<void> {
    return this._pages.catchUp();
  }

  // --- Order and form of the list

  get isGridView(): boolean {
    return this._view.isGridView;
  }

  get sortOrder(): SortOrder {
    return this._view.sortOrder;
  }

  get sortAscending(): boolean {
    return this._view.sortAscending;
  }

  toggleViewMode(): void {
    this._view.change({ isGridView: !this.isGridView });
  }

  sortBy(sortOrder: SortOrder): void {
    this._view.change({ sortOrder });
  }

  toggleSortDirection(): void {
    this._view.change({ sortAscending: !this.sortAscending });
  }

  // --- Filters

  get selectedTags(): readonly TagModel[] {
    return this._filters.selectedTags;
  }

  get selectedSubjects(): readonly TagModel[] {
    return this._filters.selectedSubjects;
  }

  get selectedMastery(): TagModel | null {
    return this._filters.selectedMastery;
  }

  get selectedKeywords(): readonly string[] {
    return this._filters.selectedKeywords;
  }

  get isArchiveMode(): boolean {
    return this._filters.isArchiveMode;
  }

  get showFavoritesOnly(): boolean {
    return this._filters.showFavoritesOnly;
  }

  get selectedGroup(): NoteGroup | null {
    return this._filters.selectedGroup;
  }

  toggleTag(tag: TagModel): void {
    this._filters.toggleTag(tag);
  }

  /** Another kind of tag stands for the subject of the same name. */
  filterBySubject(tag: TagModel): void {
    const isSubject = tag.category === TagCategory.subject;
    const subject = isSubject ? tag : this.subjectTags.find((other) => other.name === tag.name);
    if (subject) this._filters.toggleTag(subject);
  }

  filterByMastery(tag: TagModel | null): void {
    if (tag) this._filters.toggleTag(tag);
    else this._filters.clearMastery();
  }

  toggleArchiveMode(): void {
    this._filters.toggleArchiveMode();
  }

  toggleFavoriteFilter(): void {
    this._filters.toggleFavorites();
  }

  toggleKeyword(keyword: string): void {
    this._filters.toggleKeyword(keyword);
  }

  clearKeywordFilter(): void {
    this._filters.setKeywords([]);
  }

  /** Filters by exactly these keywords; answers whether the list could be read. */
  async applyKeywordFilter(keywords: readonly string[]): Promise<boolean> {
    this._filters.setKeywords(keywords);
    await this.refreshNotes();
    return !this._pages.hasFailed;
  }

  /** While a group is chosen its notes are shown, whatever the other filters say. */
  filterByGroup(group: NoteGroup): void {
    this._filters.setGroup(group);
  }

  clearGroupFilter(): void {
    this._filters.setGroup(null);
  }

  clearAllFilters(): void {
    this._filters.clear();
  }

  // --- Tags and keywords

  get allTags(): readonly TagModel[] {
    return this._tags.allTags;
  }

  get subjectTags(): readonly TagModel[] {
    return this._tags.subjectTags;
  }

  get masteryTags(): readonly TagModel[] {
    return this._tags.masteryTags;
  }

  get customTags(): readonly TagModel[] {
    return this._tags.customTags;
  }

  async loadTags(): Promise<void> {
    await this._tags.load();
    const isGone = (tag: TagModel) => !this.allTags.some((existing) => existing.equals(tag));
    this._filters.dropTags(isGone);
    // A note loses a deleted tag without being written itself.
    for (const note of this.notes) if (note.tags.some(isGone)) this._pages.onNoteWritten(note.id!);
  }

  getSubjectNoteCount(name: string): number {
    return this._tags.subjectNoteCounts.get(name) ?? 0;
  }

  /** The new index is counted before the subject is taken out. */
  reorderSubjectTags(oldIndex: number, newIndex: number): void {
    this._tags.reorder(oldIndex, newIndex);
  }

  toggleSubjectBarExpanded(): void {
    this.isSubjectBarExpanded = !this.isSubjectBarExpanded;
  }

  async getKeywordFrequencies(): Promise<KeywordFrequency[]> {
    try {
      const stats = await this.noteProvider.getNoteStatsByKeywords();
      return Array.from(stats, ([keyword, count]) => ({ keyword, count }));
    } catch (error) {
      log('获取关键词频率失败：', error);
      return [];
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
    return this._selection.notes;
  }

  get isSelecting(): boolean {
    return !this._selection.isEmpty;
  }

  /** A view that asks draws again only when this note is selected or deselected. */
  isNoteSelected(note: NoteModel): boolean {
    return this._selection.has(note);
  }

  toggleNoteSelection(note: NoteModel): void {
    this._selection.toggle(note);
  }

  toggleAllNotes(): void {
    this._selection.replace(this.selectedNotes.length === this.notes.length ? [] : this.notes);
  }

  clearSelection(): void {
    this._selection.replace([]);
  }

  // --- Single notes

  getNote(noteId: number): Promise<NoteModel | null> {
    return this._actions.get(noteId);
  }

  /** The note now and after every write to the store; null once it is gone. */
  onNote(noteId: number): Observable<NoteModel | null> {
    return this.noteProvider.onNote(noteId);
  }

  /** Answers whether the note is stored; after a failure the student has been told. */
  saveNote(note: NoteModel): Promise<boolean> {
    return this._actions.save(note);
  }

  /** Changes fields of the stored note, whatever was saved since the caller read it. Answers as `saveNote` does. */
  changeNote(noteId: number, change: (stored: NoteModel) => NoteModel): Promise<boolean> {
    return this._actions.change(noteId, change);
  }

  /** Gives the note's id, or null after a failure. */
  saveNoteWithAttachments(note: NoteModel): Promise<number | null> {
    return this._actions.saveWithAttachments(note);
  }

  /** Makes the stored note the opposite of what the given record shows; answers as `saveNote` does. */
  toggleNoteFavorite(note: NoteModel): Promise<boolean> {
    return this._actions.toggleFlag([note], 'isFavorite');
  }

  /** Each selected note changes to its own opposite. */
  toggleFavoriteOfSelection(): Promise<boolean> {
    return this._actions.toggleFlag(this.selectedNotes, 'isFavorite');
  }

  toggleNoteArchive(note: NoteModel): Promise<boolean> {
    return this._actions.toggleFlag([note], 'isArchived');
  }

  /** Throws after a failure. */
  toggleNotePinned(note: NoteModel): Promise<void> {
    return this._actions.togglePinned(note);
  }

  /** Throws when the note could not be deleted. Open pages hear of it through the event bus. */
  deleteNote(noteId: number): Promise<void> {
    return this._actions.delete(noteId);
  }

  /** Deletes exactly these notes, whatever is selected meanwhile; a failure is shown. */
  deleteSelectedNotes(notes = this.selectedNotes): Promise<void> {
    return this._actions.deleteAll(notes);
  }

  // --- Inside

  private async _readIds({ offset, limit }: { offset: number; limit: number }): Promise<number[]> {
    const { groupId, ...query } = this._query;
    if (groupId === null) return this.noteProvider.getNoteIds({ ...query, offset, limit });
    const ids = await registry.find(NoteGroupProvider).getNoteIdsInGroup(groupId);
    return ids.slice(offset, offset + limit).map(Number);
  }

  private get _query() {
    const { selectedTags, selectedKeywords, isArchiveMode, showFavoritesOnly, selectedGroup } = this._filters;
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
