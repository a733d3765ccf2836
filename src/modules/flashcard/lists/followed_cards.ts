import { compareStructural, makeAutoObservable, reaction, runInAction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { EventService, StudentLeftEvent } from '@/core/event_service';
import { registry } from '@/core/registry';
import type { CardRange } from '@/data/supplement/flashcard_library';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import type { FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { ListPages } from '@/widgets/list/list_pages';
import { ListSelection } from '@/widgets/list/list_selection';

/** What is known of a list as a whole. */
export interface CardSummary {
  /** Of all cards that the filter leaves, loaded or not. Kinds without cards are left out. */
  readonly counts: ReadonlyMap<FlashcardType, number>;
}

interface CardSource<Summary> {
  readonly pageLength: number;
  /** Whatever decides which cards there are. Another value begins another list. */
  filter(): unknown;
  readIds(range: CardRange): Promise<number[]>;
  readSummary(): Promise<Summary>;
  /** Takes back all that narrows the list. */
  reset(): void;
}

/** A list of cards that follows its filter and the store, and the cards that the student picks from it. */
export class FollowedCards<Summary extends CardSummary = CardSummary> {
  isPickingAll = false;
  readonly pages: ListPages<FlashcardModel, Summary>;
  readonly picks = new ListSelection(() => this.pages.records);
  readonly #source: CardSource<Summary>;
  readonly #store = registry.find(FlashcardProvider);
  readonly #cleanups = new Cleanups();

  constructor(source: CardSource<Summary>) {
    this.#source = source;
    this.pages = new ListPages({
      ...source,
      readIds: ({ offset, limit }) => source.readIds({ offset, limit: this.isPickingAll ? -1 : limit }),
      failure: '❌ 加载题卡失败: ',
      written: this.#store.onNotesAndCards(),
      readRecords: (ids) => this.#store.getFlashcardsByIds(ids),
    });
    makeAutoObservable(this, { pages: false, picks: false, countOf: false }, { autoBind: true });
  }

  onInit(): void {
    this.#cleanups.add(this.picks.follow());
    this.#cleanups.add(reaction(this.#source.filter, this._begin, { equals: compareStructural }));
    this.#cleanups.add(this.pages.follow());
    this.#cleanups.add(registry.find(EventService).on(StudentLeftEvent, () => this._forget()));
    void this.pages.load('restart');
  }

  onClose(): void {
    this.#cleanups.run();
  }

  get hasMore(): boolean {
    return this.pages.hasMore && this.pages.records.length < this.totalCount;
  }

  get totalCount(): number {
    return [...(this.pages.summary?.counts.values() ?? [])].reduce((total, count) => total + count, 0);
  }

  countOf(type: FlashcardType): number {
    return this.pages.summary?.counts.get(type) ?? 0;
  }

  get areAllPicked(): boolean {
    return !this.hasMore && !this.picks.isEmpty && this.picks.areAll;
  }

  /** Picks all cards that the filter leaves, loaded or not, or none of them once all are picked. */
  async togglePickingAll(): Promise<void> {
    if (this.areAllPicked) this.picks.start();
    else if (!this.isPickingAll) await this._pickAll();
  }

  private async _pickAll(): Promise<void> {
    const { pages, picks } = this;
    const { beginnings } = pages;
    const isSameList = () => pages.beginnings === beginnings && picks.isSelecting;
    this.isPickingAll = true;
    while (this.hasMore && isSameList()) {
      await pages.load('more');
      // The list says so, and what is picked stays as it is.
      if (pages.hasFailed) break;
    }
    runInAction(() => {
      this.isPickingAll = false;
      if (!this.hasMore && isSameList()) picks.selectAll();
    });
  }

  private _begin(): void {
    // What is picked is on the screen.
    if (this.picks.isSelecting) this.picks.start();
    void this.pages.load('restart');
  }

  /** The next student of the phone finds no search and no picked cards. */
  private _forget(): void {
    this.picks.end();
    this.#source.reset();
  }
}
