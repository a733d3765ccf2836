import { startOfDay } from '@/base/clock';
import { searchedText } from '@/base/text';
import type { DbHistoryProvider } from '@/data/chat/db_history_provider';
import { expandInTime } from '@/data/synonym/expand_in_time';
import type { SynonymService } from '@/data/synonym/synonym_service';
import type { ChatMessage } from '@/models/chat_message';

interface Wanted {
  text: string;
  /** null for the whole history. */
  firstDay: Date | null;
  /** null when it is only the first. */
  lastDay: Date | null;
}

/** One search of the stored messages. All its pages look for the same words. */
export class HistorySearch {
  readonly text: string;
  readonly firstDay: Date | null;
  readonly lastDay: Date | null;
  /** The typed words, without their synonyms. */
  readonly words: readonly string[];
  readonly #days: { startTime?: number; endTime?: number } = {};
  readonly #store: DbHistoryProvider;
  readonly #synonyms: SynonymService;
  #keywords: Promise<readonly string[]> | null = null;

  constructor({ text, firstDay, lastDay }: Wanted, store: DbHistoryProvider, synonyms: SynonymService) {
    this.#store = store;
    this.#synonyms = synonyms;
    this.text = searchedText(text);
    this.firstDay = firstDay;
    this.lastDay = lastDay;
    this.words = [...new Set(this.text.split(/\s+/).filter((word) => word !== ''))];
    if (firstDay) {
      this.#days = {
        startTime: startOfDay(firstDay).getTime(),
        endTime: startOfDay(lastDay ?? firstDay, 1).getTime() - 1,
      };
    }
  }

  equals(other: HistorySearch): boolean {
    const { startTime, endTime } = this.#days;
    return this.text === other.text && startTime === other.#days.startTime && endTime === other.#days.endTime;
  }

  /** The typed words, then those of the same meaning. */
  get keywords(): Promise<readonly string[]> {
    this.#keywords ??= this.#expand();
    return this.#keywords;
  }

  /** The newest first. */
  async read(range: { offset: number; limit: number }): Promise<ChatMessage[]> {
    const keywords = await this.keywords;
    return this.#store.searchMessagesByKeywordsAndDateRange({ ...this.#days, ...range, keywords });
  }

  async count(): Promise<number> {
    return this.#store.getKeywordsSearchResultCount({ ...this.#days, keywords: await this.keywords });
  }

  async #expand(): Promise<readonly string[]> {
    if (this.words.length === 0) return [];
    const keywords = await expandInTime(this.#synonyms, this.words);
    // The words looked for most lead their synonyms the next time.
    for (const word of this.words) void this.#synonyms.incrementWordFrequency(word);
    return keywords;
  }
}
