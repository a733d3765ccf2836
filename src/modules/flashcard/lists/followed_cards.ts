import { compareStructural, makeAutoObservable, reaction } from 'mobx';
import { skip } from 'rxjs';
import { Cleanups } from '@/base/cleanups';
import { registry } from '@/core/registry';
import type { CardRange } from '@/data/supplement/flashcard_library';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import type { FlashcardModel } from '@/models/flashcard_model';
import { ListPages } from '@/widgets/list/list_pages';
import { CardPicks } from '../library/card_picks';

interface CardSource<Summary> {
  readonly pageLength: number;
  /** Whatever decides which cards there are. Another value begins another list. */
  filter(): unknown;
  readIds(range: CardRange): Promise<number[]>;
  readSummary(): Promise<Summary>;
}

/** A list of cards that follows its filter and the store, and the cards that the student picks from it. */
export class FollowedCards<Summary> {
  /** Grows with every write of cards or notes. */
  changes = 0;
  readonly pages: ListPages<FlashcardModel, Summary>;
  readonly picks = new CardPicks(() => this.pages.records);
  readonly #source: CardSource<Summary>;
  readonly #store = registry.find(FlashcardProvider);
  readonly #cleanups = new Cleanups();

  constructor(source: CardSource<Summary>) {
    this.#source = source;
    this.pages = new ListPages({
      ...source,
      failure: '❌ 加载题卡失败: ',
      readRecords: (ids) => this.#store.getFlashcardsByIds(ids),
    });
    makeAutoObservable(this, { pages: false, picks: false }, { autoBind: true });
  }

  onInit(): void {
    this.#cleanups.add(this.picks.follow());
    this.#cleanups.add(reaction(this.#source.filter, this._begin, { equals: compareStructural }));
    this.#cleanups.add(this.#store.onNotesAndCards().pipe(skip(1)).subscribe(this._onWritten));
    void this.pages.load('restart');
  }

  onClose(): void {
    this.#cleanups.run();
  }

  get hasLoaded(): boolean {
    return this.pages.hasLoaded;
  }

  /** Reads again what the list holds if it may have changed. */
  catchUp(): void {
    void this.pages.catchUp();
  }

  private _begin(): void {
    // What is picked is on the screen.
    if (this.picks.isPicking) this.picks.start();
    void this.pages.load('restart');
  }

  private _onWritten(): void {
    this.pages.onWritten();
    this.changes++;
  }
}
