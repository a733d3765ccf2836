import { makeAutoObservable, observableRef, runInAction, when } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { log, reasonOf } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { FollowedNotes } from '@/data/note/followed_notes';
import { NoteProvider } from '@/data/note/note_provider';
import type { SearchScope } from '@/data/note/note_queries';
import { expandInTime } from '@/data/synonym/expand_in_time';
import { SynonymService } from '@/data/synonym/synonym_service';
import type { NoteGroup } from '@/models/note_group';
import type { NoteModel } from '@/models/note_model';
import { idleTime } from '@/platform/idle';
import { GroupMembers } from '../group/group_members';
import { SearchHistory } from './search_history';
import { type SortKey, searchTermsOf, sortFoundNotes } from './search_order';

/** A search for a keyword that was tapped, or for notes that a group is to take. */
export type NoteSearchArguments = { searchKeyword: string } | { targetGroup: NoteGroup };

interface Answer {
  terms: readonly string[];
  notes: readonly NoteModel[];
  error?: unknown;
}

const typingPause = 300;
const maxRecommendedTerms = 10;

/** The search of one page. Its results are always those of the newest text and scope. */
export class NoteSearchController {
  /** What stands in the field. A tapped suggestion is searched for without changing it. */
  fieldText = '';
  /** What is, or soon will be, searched for. */
  searchText = '';
  scope: Readonly<Required<SearchScope>> = {
    searchTitle: true,
    searchContent: true,
    searchKeywords: true,
    searchTags: true,
  };
  isSearching = false;
  /** From the first search on, until the text is cleared. */
  hasSearched = false;
  hasFailed = false;
  /** The words of the last search with their synonyms. */
  expandedKeywords: readonly string[] = [];
  sortBy: SortKey = 'relevance';
  isAscending = false;
  showAdvancedSearch = false;
  /** The keywords that most notes have; null until they are read. */
  recommendedTerms: readonly string[] | null = null;
  /** Grows with every list that is to be read from its top. */
  listBeginnings = 0;
  readonly history = new SearchHistory();
  /** The group that the search was opened to fill. */
  readonly targetGroup: GroupMembers | null;
  readonly #initialKeyword: string;
  readonly #found = new FollowedNotes();
  readonly #notes = registry.find(NoteProvider);
  readonly #synonyms = registry.find(SynonymService);
  readonly #cleanups = new Cleanups();
  #typing: ReturnType<typeof setTimeout> | undefined;
  /** The running search. One that the student has ended finds another here, or none. */
  #run: symbol | null = null;

  constructor(given?: NoteSearchArguments) {
    this.#initialKeyword = given && 'searchKeyword' in given ? given.searchKeyword : '';
    this.targetGroup = given && 'targetGroup' in given ? new GroupMembers(given.targetGroup) : null;
    makeAutoObservable(
      this,
      {
        scope: observableRef,
        expandedKeywords: observableRef,
        recommendedTerms: observableRef,
        history: false,
        targetGroup: false,
      },
      { autoBind: true },
    );
  }

  onInit(): void {
    this.#cleanups.add(this.#found.follow());
    this.targetGroup?.onInit();
    this.fieldText = this.#initialKeyword;
    if (this.#initialKeyword) void this.performSearch(this.#initialKeyword);
    void this.loadRecommendedTerms();
  }

  onClose(): void {
    this._endSearch();
    this.targetGroup?.onClose();
    this.#cleanups.run();
  }

  /** In the chosen order. A note keeps its place when it is changed. */
  get searchResults(): readonly NoteModel[] {
    return this.#found.notes;
  }

  get noResults(): boolean {
    return this.hasSearched && !this.isSearching && !this.hasFailed && this.searchResults.length === 0;
  }

  /** Searches once the student pauses. */
  changeFieldText(text: string): void {
    this.fieldText = text;
    this.searchText = text;
    if (text === '') this.clearSearch();
    else this.triggerSearch();
  }

  /** Searches at once and leaves the field as it is. */
  async performSearch(query: string): Promise<void> {
    this.searchText = query;
    if (query === '') this.clearSearch();
    else await this._search();
  }

  triggerSearch(): void {
    clearTimeout(this.#typing);
    if (this.searchText !== '') this.#typing = setTimeout(this._search, typingPause);
  }

  /** Leads back to the suggestions. Scope, order and the field's text stay. */
  clearSearch(): void {
    this._endSearch();
    this.searchText = '';
    this.hasSearched = false;
    this.hasFailed = false;
    this._show([], []);
  }

  toggleAdvancedSearch(): void {
    this.showAdvancedSearch = !this.showAdvancedSearch;
  }

  /** Searches again for what was searched for. At least one part of the notes stays chosen. */
  toggleScope(part: keyof SearchScope): void {
    const scope = { ...this.scope, [part]: !this.scope[part] };
    if (!Object.values(scope).includes(true)) {
      navigator.snackbar('提示', '至少需要选择一个搜索范围', { position: 'bottom', duration: 2000 });
      return;
    }
    this.scope = scope;
    if (this.hasSearched) this.triggerSearch();
  }

  setSortBy(sortBy: SortKey): void {
    this.sortBy = sortBy;
    this._show(this.searchResults, this.expandedKeywords);
  }

  toggleSortDirection(): void {
    this.isAscending = !this.isAscending;
    this._show(this.searchResults, this.expandedKeywords);
  }

  /** The store answers one question at a time, and no search should wait for what nobody sees yet. */
  async loadRecommendedTerms(): Promise<void> {
    await idleTime();
    await when(() => !this.hasSearched);
    let terms: string[] = [];
    try {
      const counts = [...(await this.#notes.getNoteStatsByKeywords())];
      terms = counts.sort(([, a], [, b]) => b - a).map(([term]) => term);
    } catch (error) {
      log('加载推荐搜索词失败: ', error);
    }
    runInAction(() => {
      this.recommendedTerms = terms.slice(0, maxRecommendedTerms);
    });
  }

  private _endSearch(): void {
    clearTimeout(this.#typing);
    this.#run = null;
    this.isSearching = false;
  }

  private async _search(): Promise<void> {
    // The running search finds out at its end what is wanted by then.
    if (this.isSearching) return;
    const run = Symbol();
    this.#run = run;
    this.isSearching = true;
    this.hasSearched = true;
    this.hasFailed = false;
    let asked: { text: string; scope: SearchScope };
    let answer: Answer;
    do {
      clearTimeout(this.#typing);
      asked = { text: this.searchText, scope: this.scope };
      answer = await this._find(asked.text, asked.scope);
      if (this.#run !== run) return;
    } while (asked.text !== this.searchText || asked.scope !== this.scope);
    this._finish(asked.text, answer);
  }

  private async _find(text: string, scope: SearchScope): Promise<Answer> {
    try {
      const terms = await expandInTime(this.#synonyms, searchTermsOf(text));
      return { terms, notes: await this.#notes.searchNotes(terms, text, scope) };
    } catch (error) {
      log('搜索失败: ', error);
      return { terms: [], notes: [], error };
    }
  }

  private _finish(text: string, { terms, notes, error }: Answer): void {
    clearTimeout(this.#typing);
    this.isSearching = false;
    this.hasFailed = error !== undefined;
    this._show(notes, terms);
    if (this.hasFailed) navigator.snackbar('错误', `搜索失败: ${reasonOf(error)}`, { tone: 'error' });
    if (notes.length > 0) this.history.add(text);
  }

  private _show(notes: readonly NoteModel[], terms: readonly string[]): void {
    this.expandedKeywords = terms;
    this.#found.show(sortFoundNotes(notes, { sortBy: this.sortBy, isAscending: this.isAscending, terms }));
    this.listBeginnings++;
  }
}
