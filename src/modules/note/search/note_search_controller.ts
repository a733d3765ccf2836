import { makeAutoObservable, observableRef, runInAction, when } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { log, reasonOf } from '@/base/log';
import { visibleText } from '@/base/text';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { FollowedNotes } from '@/data/note/followed_notes';
import { NoteProvider } from '@/data/note/note_provider';
import { type SearchPreference, type SearchScope, searchPlaces } from '@/data/note/note_queries';
import { expandInTime } from '@/data/synonym/expand_in_time';
import { SynonymService } from '@/data/synonym/synonym_service';
import type { NoteGroup } from '@/models/note_group';
import type { NoteModel } from '@/models/note_model';
import { idleTime } from '@/platform/idle';
import { ListPages } from '@/widgets/list/list_pages';
import { GroupMembers } from '../group/group_members';
import { SearchHistory } from './search_history';
import { type SortKey, searchTermsOf, sortFoundNotes, withAllWords } from './search_order';

/** A search for a keyword that was tapped, or for notes that a group is to take. */
export type NoteSearchArguments = { searchKeyword: string } | { targetGroup: NoteGroup };

interface Answer {
  /** Those of the query, each with its synonyms. */
  words: readonly (readonly string[])[];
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
  /** The notes that hold each word of the query: they stand above the others. */
  completeIds: ReadonlySet<number> = new Set();
  showAdvancedSearch = false;
  /** The keywords that most notes have; null until they are read. */
  recommendedTerms: readonly string[] | null = null;
  /** Grows with every list that is to be read from its top. */
  listBeginnings = 0;
  readonly history = new SearchHistory();
  /** The group that the search was opened to fill. */
  readonly targetGroup: GroupMembers | null;
  /** What a group is most often filled with. They stand there until something is searched for. */
  readonly newestNotes: ListPages<NoteModel> | null;
  readonly #initialKeyword: string;
  /** The keyword that was tapped last. */
  #keyword: string | null = null;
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
    this.newestNotes = this.targetGroup && this._listNewest();
    makeAutoObservable(
      this,
      {
        newestNotes: false,
        scope: observableRef,
        expandedKeywords: observableRef,
        completeIds: observableRef,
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
    if (this.newestNotes) {
      this.#cleanups.add(this.newestNotes.follow());
      void this.newestNotes.load('restart');
    }
    this.fieldText = this.#initialKeyword;
    if (this.#initialKeyword) void this.searchKeyword(this.#initialKeyword);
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

  /** How many of the results hold each word of the query. They stand first. */
  get completeResults(): number {
    return this.searchResults.filter((note) => this.completeIds.has(note.id!)).length;
  }

  /** Whether there are notes to see: found ones, or those that stand there before a search. */
  get hasNotes(): boolean {
    return this.searchResults.length > 0 || (!this.hasSearched && this.newestNotes?.isEmpty === false);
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

  /** Searches for a tapped keyword: as a whole, whatever characters it has. */
  searchKeyword(keyword: string): Promise<void> {
    this.#keyword = keyword;
    return this.performSearch(keyword);
  }

  /** A query of the history may have been a keyword, with no word that would count by itself. */
  repeatSearch(query: string): Promise<void> {
    return searchTermsOf(query).length > 0 ? this.performSearch(query) : this.searchKeyword(query);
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
    this._reorder();
  }

  toggleSortDirection(): void {
    this.isAscending = !this.isAscending;
    this._reorder();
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

  private _listNewest(): ListPages<NoteModel> {
    return new ListPages({
      pageLength: 20,
      failure: '加载笔记失败：',
      written: this.#notes.writtenIds,
      readIds: (range) => this.#notes.getNoteIds(range),
      readRecords: (ids) => this.#notes.getNotesByIds(ids),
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
    let asked: { text: string; scope: SearchScope; preference: SearchPreference };
    let answer: Answer;
    do {
      clearTimeout(this.#typing);
      asked = { text: this.searchText, scope: this.scope, preference: this._preference };
      answer = await this._find(asked.text, asked.scope, asked.preference);
      if (this.#run !== run) return;
    } while (asked.text !== this.searchText || asked.scope !== this.scope || asked.preference !== this._preference);
    this._finish(asked.text, answer);
  }

  private async _find(text: string, scope: SearchScope, preference: SearchPreference): Promise<Answer> {
    try {
      const words = text === this.#keyword ? [text] : searchTermsOf(text);
      const expanded = await Promise.all(words.map((word) => expandInTime(this.#synonyms, [word])));
      return { words: expanded, notes: await this.#notes.searchNotes({ words: expanded, scope, preference }) };
    } catch (error) {
      log('搜索失败: ', error);
      return { words: [], notes: [], error };
    }
  }

  private _finish(text: string, { words, notes, error }: Answer): void {
    clearTimeout(this.#typing);
    this.isSearching = false;
    this.hasFailed = error !== undefined;
    const complete = words.length > 1 ? withAllWords(notes, words, this.scope) : notes;
    this.completeIds = new Set(complete.map((note) => note.id!));
    // The student's own words first.
    this._show(notes, [...new Set([...words.flatMap((terms) => terms.slice(0, 1)), ...words.flat()])]);
    if (this.hasFailed) navigator.snackbar('错误', `搜索失败: ${reasonOf(error)}`, { tone: 'error' });
    if (notes.length > 0) this.history.add(visibleText(text));
  }

  /** Which of very many notes shall be found. */
  private get _preference(): SearchPreference {
    if (this.sortBy !== 'date') return 'best';
    return this.isAscending ? 'oldest' : 'newest';
  }

  /** Where more match than were found, others may come first now. */
  private _reorder(): void {
    if (this.searchResults.length < searchPlaces) this._show(this.searchResults, this.expandedKeywords);
    else void this._search();
  }

  private _show(notes: readonly NoteModel[], terms: readonly string[]): void {
    this.expandedKeywords = terms;
    const sorted = sortFoundNotes(notes, { sortBy: this.sortBy, isAscending: this.isAscending, terms });
    const isComplete = (note: NoteModel) => this.completeIds.has(note.id!);
    this.#found.show([...sorted.filter(isComplete), ...sorted.filter((note) => !isComplete(note))]);
    this.listBeginnings++;
  }
}
