import { makeAutoObservable, observableRef, reaction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { shuffled } from '@/base/shuffled';
import { searchedText } from '@/base/text';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { MistakeFilter } from '@/data/supplement/mistake_book';
import { MistakeBookProvider } from '@/data/supplement/mistake_book_provider';
import type { ErrorAttributionType, FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import type { TagModel } from '@/models/tag_model';
import type { ListSelection } from '@/widgets/list/list_selection';
import { type CardSummary, FollowedCards } from '../lists/followed_cards';
import { openFlashcardTest } from '../test/open_test';

interface Summary extends CardSummary {
  /** What it was read with. */
  readonly filter: MistakeFilter;
  /** Those of all mistakes. */
  readonly subjects: readonly TagModel[];
}

/** A row of the list: the title of a section, or a card with its number there. */
export type MistakeRow =
  { readonly type: FlashcardType; readonly count: number } | { readonly card: FlashcardModel; readonly number: number };

/**
 * The cards that the student answered wrongly, what narrows them, and the tests of those that are picked. It outlives its
 * pages, with its filters and its place.
 */
export class MistakeBookController {
  static readonly lives = 'always';
  isSearching = false;
  searchQuery = '';
  selectedSubjectTag: TagModel | null = null;
  errorTypeFilter: ErrorAttributionType | null = null;
  readonly list: FollowedCards<Summary>;
  readonly #store = registry.find(MistakeBookProvider);
  readonly #cleanups = new Cleanups();

  constructor() {
    this.list = new FollowedCards({
      pageLength: 20,
      filter: () => this._filter,
      // All mistakes can be picked at once, so after the first screen all the rest comes, whether it is looked at or not.
      readIds: ({ offset, limit }) =>
        this.#store.getMistakeIds(this._filter, { offset, limit: offset === 0 ? limit : -1 }),
      readSummary: () => this._readSummary(),
      reset: () => this.clearFilters(),
    });
    makeAutoObservable(this, { list: false, selectedSubjectTag: observableRef }, { autoBind: true });
  }

  onInit(): void {
    this.list.onInit();
    this.#cleanups.add(this.list.onClose);
    this.#cleanups.add(reaction(() => this._isIncomplete, this._readRest));
  }

  onClose(): void {
    this.#cleanups.run();
  }

  /** Each time the student comes from another main page. The chosen cause stays. */
  refreshOnPageShown(): void {
    this.isSearching = false;
    this.searchQuery = '';
    this.selectedSubjectTag = null;
  }

  // --- The list

  get picks(): ListSelection<FlashcardModel> {
    return this.list.picks;
  }

  /** By kind, each kind with its title. */
  get rows(): readonly MistakeRow[] {
    const { records } = this.list.pages;
    const rows: MistakeRow[] = [];
    let number = 0;
    for (const [index, card] of records.entries()) {
      const { type } = card;
      if (type !== records[index - 1]?.type) {
        number = 0;
        rows.push({ type, count: this.list.countOf(type) });
      }
      rows.push({ card, number: ++number });
    }
    return rows;
  }

  /** The text that the list on the screen was searched for. */
  get shownQuery(): string {
    return this._shownFilter.searchQuery ?? '';
  }

  /** Whether a subject or a cause may have left cards out of the list on the screen. */
  get isFiltered(): boolean {
    return Boolean(this._shownFilter.subjectTagId || this._shownFilter.errorTypeFilter);
  }

  get isNarrowed(): boolean {
    return this.isFiltered || this.shownQuery !== '';
  }

  /** In the order of their names. */
  get availableSubjects(): readonly TagModel[] {
    return this.list.pages.summary?.subjects ?? [];
  }

  // --- Filters

  setSubjectFilter(subject: TagModel | null): void {
    this.selectedSubjectTag = subject;
  }

  setErrorTypeFilter(type: ErrorAttributionType | null): void {
    this.errorTypeFilter = type;
  }

  startSearch(): void {
    this.isSearching = true;
  }

  setSearchQuery(text: string): void {
    this.searchQuery = text;
  }

  exitSearchMode(): void {
    this.isSearching = false;
    this.searchQuery = '';
    this.picks.end();
  }

  /** Ends the search, too. */
  clearFilters(): void {
    this.selectedSubjectTag = null;
    this.errorTypeFilter = null;
    this.exitSearchMode();
  }

  // --- Tests

  startSelectedCardsTest(): void {
    const { picks } = this;
    if (picks.isEmpty) {
      navigator.snackbar('提示', '请先选择要测试的错题');
      return;
    }
    openFlashcardTest({ cards: shuffled(picks.records) });
    picks.end();
  }

  // --- Inside

  private get _filter(): MistakeFilter {
    return {
      subjectTagId: this.selectedSubjectTag?.id,
      errorTypeFilter: this.errorTypeFilter,
      searchQuery: searchedText(this.searchQuery),
    };
  }

  private get _shownFilter(): MistakeFilter {
    return this.list.pages.summary?.filter ?? {};
  }

  private async _readSummary(): Promise<Summary> {
    const filter = this._filter;
    const [counts, subjects] = await Promise.all([
      this.#store.countMistakeTypes(filter),
      this.#store.getMistakeBookSubjectTags(),
    ]);
    return { filter, counts, subjects };
  }

  private get _isIncomplete(): boolean {
    const { hasFailed, isLoading } = this.list.pages;
    return this.list.hasMore && !hasFailed && !isLoading;
  }

  private _readRest(isIncomplete: boolean): void {
    if (isIncomplete) void this.list.pages.load('more');
  }
}
