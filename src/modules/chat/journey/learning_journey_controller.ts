import { makeAutoObservable, observableRef, reaction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { firstTap } from '@/base/first_tap';
import { reasonOf } from '@/base/log';
import { cutText } from '@/base/text';
import { registry } from '@/core/registry';
import { tellFailure } from '@/core/tell_failure';
import { DbHistoryProvider } from '@/data/chat/db_history_provider';
import { SynonymService } from '@/data/synonym/synonym_service';
import { type ChatMessage, MessageOrigin } from '@/models/chat_message';
import { ListPages } from '@/widgets/list/list_pages';
import { ListSelection } from '@/widgets/list/list_selection';
import { ChatConversation } from '../conversation/chat_conversation';
import { HistorySearch } from './history_search';

const pageLength = 20;
const noWords: readonly string[] = [];

/** What was found, apart from the messages themselves. */
interface Finding {
  search: HistorySearch;
  keywords: readonly string[];
  count: number;
}

/**
 * The messages of some days, or those that hold some words. The journey's page has one, its search page another. The
 * list follows the store.
 */
export class LearningJourneyController {
  searchKeyword = '';
  /** The first day, or the only one; null for the whole history. */
  selectedDate: Date | null = null;
  selectedEndDate: Date | null = null;
  readonly pages: ListPages<ChatMessage, Finding>;
  private _search: HistorySearch | null = null;
  readonly #deleting = firstTap();
  readonly #selection = new ListSelection(() => this.searchResults);
  readonly #store = registry.find(DbHistoryProvider);
  readonly #synonyms = registry.find(SynonymService);
  readonly #cleanups = new Cleanups();

  constructor() {
    this.pages = new ListPages({
      pageLength,
      failure: '🔴 搜索失败: ',
      written: this.#store.writtenIds,
      read: (range) => this._search!.read(range),
      readSummary: async () => {
        const search = this._search!;
        const [keywords, count] = await Promise.all([search.keywords, search.count()]);
        return { search, keywords, count };
      },
    });
    makeAutoObservable<this, '_search'>(
      this,
      {
        selectedDate: observableRef,
        selectedEndDate: observableRef,
        isPicked: false,
        pages: false,
        _search: observableRef,
      },
      { autoBind: true },
    );
  }

  onInit(): void {
    this.#cleanups.add(this.pages.follow());
    // What is picked is on the screen.
    this.#cleanups.add(this.#selection.follow());
    this.#cleanups.add(reaction(() => [this._search, this.listBeginnings], this.cancelSelection));
  }

  onClose(): void {
    this.#cleanups.run();
  }

  /** The newest first, but each answer below its own question. */
  get searchResults(): readonly ChatMessage[] {
    return [...this._turns].reverse().flat();
  }

  /** What the list on the screen answers, which may still be the search before; null when there is no list. */
  get found(): Finding | null {
    return this.isCurrent || this.pages.lastError === null ? this.pages.summary : null;
  }

  /** Words were looked for in some days only, which the student may not have in mind. */
  get isLimitedToDays(): boolean {
    return Boolean(this.found?.search.text && this.found.search.firstDay);
  }

  get totalResultCount(): number {
    return this.found?.count ?? 0;
  }

  /** The words to be marked. */
  get expandedKeywords(): readonly string[] {
    return this.found?.keywords ?? noWords;
  }

  get hasMore(): boolean {
    return this.pages.hasMore && this.searchResults.length < this.totalResultCount;
  }

  get isSearching(): boolean {
    return this.pages.isLoading;
  }

  /** Whether the list on the screen is the one that was asked for; until then the one before stays there. */
  get isCurrent(): boolean {
    return this._search !== null && this.pages.summary?.search === this._search;
  }

  /** Why the messages can't be read; null while they can, or while it is tried again. */
  get failure(): string | null {
    const { lastError, isLoading } = this.pages;
    return lastError === null || isLoading ? null : cutText(reasonOf(lastError), 100);
  }

  /** Grows with every list that is to be read from its top. */
  get listBeginnings(): number {
    return this.pages.beginnings;
  }

  /** As long as a message is picked. */
  get selectionMode(): boolean {
    return this.#selection.isSelecting;
  }

  get selectedMessageIds(): readonly string[] {
    return this.#selection.ids;
  }

  /** In the order in which they were said, as a note has them. */
  get selectedMessages(): readonly ChatMessage[] {
    return this._turns.flat().filter((message) => this.isPicked(message));
  }

  /** A view that asks draws again only when this message is picked or dropped. */
  isPicked(message: ChatMessage): boolean {
    return this.#selection.has(message);
  }

  /** Never fails. A search whose list is on its way or on the screen is not begun again. */
  async performSearch({ loadMore = false } = {}): Promise<void> {
    if (loadMore) return this.pages.load('more');
    const wanted = { text: this.searchKeyword, firstDay: this.selectedDate, lastDay: this.selectedEndDate };
    const search = new HistorySearch(wanted, this.#store, this.#synonyms);
    if (this._search?.equals(search) && this.failure === null) return;
    this._search = search;
    await this.pages.load('restart');
  }

  async retry(): Promise<void> {
    await this.pages.load('again');
  }

  searchFor(text: string): void {
    this.searchKeyword = text.trim();
    void this.performSearch();
  }

  /** null for the whole history. */
  selectDays(first: Date | null, last: Date | null = null): void {
    this.selectedDate = first;
    this.selectedEndDate = last;
    void this.performSearch();
  }

  clearDateSelection(): void {
    this.selectDays(null);
  }

  showToday(): void {
    this.cancelSelection();
    this.searchKeyword = '';
    this.selectDays(clock.now());
  }

  handleSearchMessageSelected(id: string, selected: boolean): void {
    const message = this.searchResults.find((result) => result.id === id);
    if (message && this.isPicked(message) !== selected) this.#selection.toggle(message);
  }

  cancelSelection(): void {
    this.#selection.end();
  }

  /** Answers whether it is gone; the student has been told why not. */
  async deleteSearchedMessage(message: ChatMessage): Promise<boolean> {
    try {
      await this._delete([message.id]);
      return true;
    } catch (error) {
      tellFailure('失败', '删除失败: ', error, { position: 'bottom' });
      return false;
    }
  }

  /** Answers whether it did, which of several taps only the first does. Passes a failure on; then all stay picked. */
  async batchDeleteSearchedMessages(): Promise<boolean> {
    if (!this.selectionMode) return false;
    const isDeleted = await this.#deleting(async () => {
      await this._delete(this.selectedMessages.map(({ id }) => id));
      this.cancelSelection();
      return true;
    });
    return isDeleted ?? false;
  }

  private get _turns(): readonly (readonly ChatMessage[])[] {
    if (!this.found) return [];
    const messages = new Map(this.pages.records.map((message) => [message.id, message]));
    return turnsOf([...messages.values()].reverse());
  }

  private async _delete(ids: readonly string[]): Promise<void> {
    registry.find(ChatConversation).endAnswerIn(ids);
    await this.#store.deleteMessages(ids);
  }
}

/** An answer is made right after its question. What a search has found may lack one of them. */
const answerTime = 4000;

/** Each question with its answer, the oldest first, like the messages. The store knows nothing but their times. */
function turnsOf(messages: readonly ChatMessage[]): ChatMessage[][] {
  const turns: ChatMessage[][] = [];
  for (const message of messages) {
    const before = turns.at(-1);
    const isAnswer =
      message.origin === MessageOrigin.llm &&
      before?.length === 1 &&
      before[0]!.origin === MessageOrigin.user &&
      message.updated - before[0]!.updated < answerTime;
    if (isAnswer) before.push(message);
    else turns.push([message]);
  }
  return turns;
}
