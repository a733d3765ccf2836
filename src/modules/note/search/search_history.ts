/*
 * Holds past queries in memory and stores them as one JSON list. They are read once, on
 * construction; after that each change passes through `_save`, which replaces the list first and
 * writes it second. A write that fails is logged, and the change still shows.
 */
import { makeAutoObservable, observableRef } from 'mobx';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { Preferences } from '@/platform/preferences';

const key = 'note_search_history';
const maxHistoryItems = 10;

/** What the student searched for and found, newest first. It outlives the process. */
export class SearchHistory {
  /**
   * Observed by reference: replace the list, since a change inside it would notify nobody.
   */
  queries: readonly string[];
  readonly #preferences = registry.find(Preferences);

  constructor() {
    this.queries = this._read();
    makeAutoObservable(this, { queries: observableRef }, { autoBind: true });
  }

  add(query: string): void {
    // A repeated query moves to the front: adding b to [a, b] gives [b, a]. An eleventh query
    // pushes out the oldest.
    this._save([query, ...this.queries.filter((other) => other !== query)].slice(0, maxHistoryItems));
  }

  remove(query: string): void {
    this._save(this.queries.filter((other) => other !== query));
  }

  clear(): void {
    this._save([]);
  }

  private _read(): string[] {
    try {
      const stored: unknown = JSON.parse(this.#preferences.getString(key) ?? '[]');
      if (!Array.isArray(stored)) throw new Error('Not a list');
      // Entries that are not strings are dropped one by one, so they do not cost the whole
      // history.
      return stored.filter((query) => typeof query === 'string').slice(0, maxHistoryItems);
    } catch (error) {
      log('加载搜索历史失败: ', error);
      return [];
    }
  }

  private _save(queries: readonly string[]): void {
    this.queries = queries;
    try {
      this.#preferences.setString(key, JSON.stringify(queries));
    } catch (error) {
      log('保存搜索历史失败: ', error);
    }
  }
}
