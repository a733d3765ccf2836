import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import { searchedText } from '@/base/text';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { LibraryFilter, SubjectCount } from '@/data/supplement/flashcard_library';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { type FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import type { TagModel } from '@/models/tag_model';
import type { ListSelection } from '@/widgets/list/list_selection';
import { type CardSummary, FollowedCards } from '../lists/followed_cards';
import { openFlashcardTest } from '../test/open_test';

/** The library's two lists: cards that the model wrote, and those made from own photos. Each has a controller. */
const libraries = {
  model: [FlashcardType.fillInBlank, FlashcardType.multipleChoice, FlashcardType.questionAnswer],
  photos: [FlashcardType.manualEntry],
} satisfies Record<string, readonly FlashcardType[]>;

export type LibraryName = keyof typeof libraries;

/** What the panel below the list offers for the picked cards; "default" is both. */
export type SelectionMode = 'default' | 'delete' | 'test';

interface Summary extends CardSummary {
  /** What it was read with. */
  readonly filter: LibraryFilter;
  readonly selectedType: FlashcardType | null;
  /** Those of the whole library. */
  readonly subjects: readonly SubjectCount[];
}

/** One list of the library: its cards, what narrows it, and what is done with the cards that are picked. */
export class FlashcardSummaryController {
  static readonly lives = 'always';
  isSearching = false;
  searchQuery = '';
  selectedType: FlashcardType | null = null;
  selectedSubjectTag: TagModel | null = null;
  selectionMode: SelectionMode = 'default';
  isDeleting = false;
  readonly list: FollowedCards<Summary>;
  readonly #name: LibraryName;
  readonly #store = registry.find(FlashcardProvider);

  constructor(name: LibraryName) {
    this.#name = name;
    this.list = new FollowedCards({
      pageLength: 10,
      filter: () => this._filter,
      readIds: (range) => this.#store.getLibraryIds(this._filter, range),
      readSummary: () => this._readSummary(),
      reset: () => {
        this.clearFilters();
        this.setTypeFilter(null);
      },
    });
    makeAutoObservable(this, { selectedSubjectTag: observableRef, list: false }, { autoBind: true });
  }

  onInit(): void {
    this.list.onInit();
  }

  onClose(): void {
    this.list.onClose();
  }

  /** Each time the student comes from another main page. Only the cards that the model wrote stay filtered. */
  refreshOnPageShown(): void {
    if (this.#name === 'photos') this.clearFilters();
  }

  // --- The list

  get flashcards(): readonly FlashcardModel[] {
    return this.list.pages.records;
  }

  /** The kind that the list on the screen was read for: not the chosen one while another list is being read. */
  get shownType(): FlashcardType | null {
    return this.list.pages.summary?.selectedType ?? null;
  }

  /** Whether a search or a subject may have left cards out of the list on the screen. */
  get isNarrowed(): boolean {
    const { searchText, subjectTagId } = this.list.pages.summary?.filter ?? {};
    return this.isSearching || Boolean(searchText || subjectTagId);
  }

  /** The subjects that can be chosen. Of photo cards only those that the list shows. */
  get subjects(): readonly SubjectCount[] {
    const subjects = this.list.pages.summary?.subjects ?? [];
    if (this.#name === 'model') return subjects;
    const shown = new Set(this.flashcards.map((card) => card.subjectTagId));
    return [...shown].flatMap((id) => subjects.find(({ subject }) => subject.id === id) ?? []);
  }

  loadMoreFlashcards(): void {
    if (this.list.hasMore) void this.list.pages.load('more');
  }

  // --- Filters

  /** The kind that is chosen already gives way to all kinds. */
  setTypeFilter(type: FlashcardType | null): void {
    this.selectedType = type === this.selectedType ? null : type;
  }

  setSubjectTagFilter(subject: TagModel | null): void {
    this.selectedSubjectTag = subject;
  }

  startSearch(): void {
    this.isSearching = true;
  }

  /** An emptied field closes. */
  setSearchQuery(text: string): void {
    this.searchQuery = text;
    this.isSearching = text !== '';
    this.picks.end();
  }

  exitSearchMode(): void {
    this.setSearchQuery('');
  }

  /** All but the kind. */
  clearFilters(): void {
    this.setSearchQuery('');
    this.selectedSubjectTag = null;
  }

  // --- The picked cards

  get picks(): ListSelection<FlashcardModel> {
    return this.list.picks;
  }

  startMultiSelectMode(card?: FlashcardModel, mode: SelectionMode = 'default'): void {
    this.selectionMode = mode;
    this.picks.start(card);
  }

  /** The last card that is dropped ends it. */
  toggleCardSelection(card: FlashcardModel): void {
    this.picks.toggle(card);
    if (this.picks.isEmpty) this.picks.end();
  }

  startSelectedCardsTest(): void {
    const { records: cards } = this.picks;
    if (cards.length === 0) {
      navigator.snackbar('提示', '请先选择要测试的卡片');
      return;
    }
    openFlashcardTest({ cards });
    this.picks.end();
  }

  /** All of them or none. The list follows the store. */
  async deleteCards(cards: readonly FlashcardModel[]): Promise<boolean> {
    this.isDeleting = true;
    try {
      return await this.#store.deleteFlashcards(cards.map((card) => card.id!));
    } finally {
      runInAction(() => {
        this.isDeleting = false;
      });
    }
  }

  // --- Inside

  private get _filter(): LibraryFilter {
    return {
      types: this.selectedType ? [this.selectedType] : libraries[this.#name],
      searchText: searchedText(this.searchQuery),
      subjectTagId: this.selectedSubjectTag?.id ?? null,
    };
  }

  private async _readSummary(): Promise<Summary> {
    const { selectedType, _filter: filter } = this;
    // Nobody sees the subjects while the search field is open.
    const known = filter.searchText ? this.list.pages.summary?.subjects : undefined;
    const [counts, subjects] = await Promise.all([
      this.#store.countLibraryTypes(filter),
      known ?? this.#store.countLibrarySubjects(libraries[this.#name]),
    ]);
    return { filter, selectedType, counts, subjects };
  }
}
