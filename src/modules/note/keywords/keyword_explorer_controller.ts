import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import { countKeywords } from '@/data/note/keyword_counts';
import { generateTagCloudItems, type KeywordFrequency, type TagCloudItem } from '@/models/keyword_stats';
import type { TagCloudLayout } from '@/widgets/tag_cloud/tag_cloud';
import type { NoteController } from '../shared/note_controller';
import { calculateKeywordPairsFromData, type KeywordPair } from './keyword_pairs';

type Library = Pick<NoteController, 'noteProvider' | 'applyKeywordFilter'>;

type CorrelationSortMode = 'correlation' | 'coOccurrence';

const nextLayout = { wrap: 'grid', grid: 'radial', radial: 'wrap' } as const;

/** The keywords of all notes as a cloud, a ranking and pairs, and those that the student collects among them. */
export class KeywordExplorerController {
  isLoading = false;
  /** The last attempt to read the keywords failed. What was there stays. */
  hasFailed = false;
  /** In the order tapped. */
  selectedKeywords: readonly string[] = [];
  currentLayout: TagCloudLayout = 'wrap';
  correlationSortMode: CorrelationSortMode = 'correlation';
  /** The keywords of each note. */
  private _notes: readonly (readonly string[])[] = [];

  readonly #library: Library;

  constructor(library: Library) {
    this.#library = library;
    makeAutoObservable<this, '_notes'>(
      this,
      { selectedKeywords: observableRef, _notes: observableRef },
      { autoBind: true },
    );
  }

  onInit(): void {
    void this.loadKeywordData();
  }

  get keywordFrequencies(): readonly KeywordFrequency[] {
    return Array.from(countKeywords(this._notes), ([keyword, count]) => ({ keyword, count }));
  }

  /** The most frequent first. */
  get ranking(): readonly KeywordFrequency[] {
    return this.keywordFrequencies.toSorted((a, b) => b.count - a.count);
  }

  /** Thousands, so they wait until the page that shows them is drawn. */
  get keywordPairs(): readonly KeywordPair[] {
    return calculateKeywordPairsFromData(this._notes);
  }

  get sortedPairs(): readonly KeywordPair[] {
    if (this.correlationSortMode === 'correlation') {
      return this.keywordPairs.toSorted((a, b) => b.correlation - a.correlation);
    }
    return this.keywordPairs.toSorted((a, b) => b.coOccurrenceCount - a.coOccurrenceCount);
  }

  generateTagCloudItems(): TagCloudItem[] {
    return generateTagCloudItems(this.keywordFrequencies, this.toggleKeyword, this.selectedKeywords);
  }

  async loadKeywordData(): Promise<void> {
    if (this.isLoading) return;
    this.isLoading = true;
    try {
      const notes = await this.#library.noteProvider.getNotesKeywordData();
      runInAction(() => {
        this._notes = notes;
        this.hasFailed = false;
      });
    } catch (error) {
      log('加载关键词数据失败: ', error);
      runInAction(() => {
        this.hasFailed = true;
      });
    }
    runInAction(() => {
      this.isLoading = false;
    });
  }

  toggleKeyword(keyword: string): void {
    const others = this.selectedKeywords.filter((other) => other !== keyword);
    this.selectedKeywords = others.length < this.selectedKeywords.length ? others : [...others, keyword];
  }

  clearSelectedKeywords(): void {
    this.selectedKeywords = [];
  }

  setCorrelationSortMode(mode: CorrelationSortMode): void {
    this.correlationSortMode = mode;
  }

  cycleLayout(): void {
    this.currentLayout = nextLayout[this.currentLayout];
  }

  /** Makes the selection the library's keyword filter; answers whether the notes could be read with it. */
  async applySelectedKeywordsToNoteController(): Promise<boolean> {
    if (await this.#library.applyKeywordFilter(this.selectedKeywords)) return true;
    navigator.snackbar('错误', '应用筛选条件失败', { tone: 'error' });
    return false;
  }
}
