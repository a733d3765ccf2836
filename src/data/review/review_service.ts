import { makeAutoObservable, observable, observableRef, observableStruct, reaction, runInAction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { localIso } from '@/base/clock';
import { log } from '@/base/log';
import { today } from '@/core/today';
import { DailyReviewSummary } from '@/models/daily_review_summary';
import { type MasteryLevel, MemoryHealth, type MemoryHealthOptions, ReviewStatus } from '@/models/memory_health';
import type { MemoryHealthProvider } from './memory_health_provider';
import { forgetForOneDay, isDayNearlyDone, reopenAllReviews, reopenEarlierReviews } from './review_day';
import { ReviewTiming } from './review_timing';

/**
 * Schedules the reviews of all notes. Its records are the living ones: the store is read at the start and written from
 * here only. Operations log their failures; what could not be stored stays in memory and is written with the next
 * refresh.
 */
export class ReviewService {
  /** By note id. A note without a record is not in the review plan. */
  readonly memoryHealthMap = observable.map<number, MemoryHealth>([], { deep: false });
  /** The ids of the notes due before the end of today. */
  todayReviewList: readonly number[] = [];
  /** In the order of their first review today. */
  todayCompletedReviews: readonly MemoryHealth[] = [];
  dailySummary: DailyReviewSummary | null = null;
  /** Whether the day's review is far enough along to offer its summary. */
  shouldShowSummary = false;
  /** The notes whose record, or whose removal, is not stored yet, each with its last change. */
  readonly #unsaved = new Map<number, symbol>();
  readonly #timing = new ReviewTiming();
  readonly #cleanups = new Cleanups();
  readonly #provider: MemoryHealthProvider;

  constructor(provider: MemoryHealthProvider) {
    this.#provider = provider;
    makeAutoObservable(
      this,
      {
        memoryHealthMap: false,
        // Read anew after every write, and mostly the same: views hear only of a change.
        todayReviewList: observableStruct,
        todayCompletedReviews: observableRef,
        dailySummary: observableRef,
        getMemoryHealth: false,
      },
      { autoBind: true },
    );
  }

  async init(): Promise<this> {
    const records = await this.#provider.getAllMemoryHealth();
    // What was changed while the records were read is newer than they are.
    runInAction(() => this.memoryHealthMap.replace([...records, ...this.memoryHealthMap]));
    log(`加载了 ${this.memoryHealthMap.size} 条记忆健康数据`);
    this._markUnsaved(reopenEarlierReviews(this.memoryHealthMap.values()));
    await this.refreshTodayReviewList();
    log(`今日有 ${this.todayReviewList.length} 条笔记需要复习`);
    runInAction(() => {
      this.todayCompletedReviews = [...this.memoryHealthMap.values()].filter((health) => health.isCompletedToday());
    });
    log(`加载了${this.todayCompletedReviews.length}条今日已完成的复习记录`);
    this.generateDailySummary();
    this.#cleanups.add(this.#provider.onTodayReviewList().subscribe(this._showTodayReviewList));
    this.#cleanups.add(reaction(() => today.key, this._beginDay));
    return this;
  }

  onClose(): void {
    this.#cleanups.run();
    this.resetAllTimeTrackers();
  }

  get hasReviewsDue(): boolean {
    return this.todayReviewList.length > 0;
  }

  /** How many notes were reviewed today. */
  get completedReviewCount(): number {
    return this.todayCompletedReviews.length;
  }

  getMemoryHealth(noteId: number): MemoryHealth | null {
    return this.memoryHealthMap.get(noteId) ?? null;
  }

  async completeReview(noteId: number, level: MasteryLevel): Promise<void> {
    const health = await this._find(noteId);
    if (!health) {
      log(`错误: 找不到笔记[${noteId}]的记忆健康记录，无法完成复习`);
      return;
    }
    health.completeReview(level, this.#timing.takeDuration(noteId));
    await this.saveMemoryHealth(health);
    // The summary counts what is still due, so the list comes first.
    await this._loadTodayReviewList();
    runInAction(() => {
      if (!this.todayCompletedReviews.some((completed) => completed.noteId === noteId)) {
        this.todayCompletedReviews = [...this.todayCompletedReviews, health];
        this.generateDailySummary();
      }
      this.shouldShowSummary = isDayNearlyDone(this.todayCompletedReviews.length, this.todayReviewList.length);
    });
    log(`笔记[${noteId}]复习完成流程结束`);
  }

  generateDailySummary(): void {
    const completed = this.todayCompletedReviews;
    const total = completed.length + this.todayReviewList.length;
    this.dailySummary = completed.length > 0 ? DailyReviewSummary.fromHealthData(completed, total) : null;
  }

  async saveMemoryHealth(health: MemoryHealth): Promise<void> {
    runInAction(() => this.memoryHealthMap.set(health.noteId, health));
    await this._store([health], () => this.#provider.saveMemoryHealth(health));
  }

  /** Gives the note's record; a new one is due tomorrow. The given time replaces that of either. */
  async createOrUpdateMemoryHealth(
    noteId: number,
    { overrideNextReviewTime }: { overrideNextReviewTime?: Date } = {},
  ): Promise<MemoryHealth> {
    const health = await this._findOrCreate(noteId, { initialScore: 70, nextReviewTime: overrideNextReviewTime });
    if (overrideNextReviewTime) await this._moveReview(health, overrideNextReviewTime);
    return health;
  }

  async updateNextReviewTime(noteId: number, time: Date): Promise<void> {
    await this._moveReview(await this._findOrCreate(noteId, { nextReviewTime: time }), time);
    await this.refreshTodayReviewList();
  }

  /** Makes a completed review open again. */
  async updateReviewStatus(noteId: number): Promise<void> {
    const health = await this._find(noteId);
    if (!health) {
      log(`错误: 找不到笔记[${noteId}]的记忆健康记录，无法更新复习状态`);
      return;
    }
    health.reviewStatus = ReviewStatus.pending;
    await this.saveMemoryHealth(health);
    await this.refreshTodayReviewList();
  }

  /** Takes the note out of the review plan, and out of today's list at once. */
  async removeMemoryHealth(noteId: number): Promise<void> {
    this.memoryHealthMap.delete(noteId);
    const removal = this._store([{ noteId }], () => this.#provider.deleteMemoryHealth(noteId));
    this._showTodayReviewList(this.todayReviewList);
    await removal;
  }

  /** Stores what is not stored yet and reads today's list anew. */
  async refreshTodayReviewList(): Promise<void> {
    const noteIds = [...this.#unsaved.keys()];
    const records = noteIds.flatMap((noteId) => this.getMemoryHealth(noteId) ?? []);
    if (records.length > 0) {
      const byId = new Map(records.map((health) => [health.noteId, health]));
      await this._store(records, () => this.#provider.saveAllMemoryHealth(byId));
    }
    for (const noteId of noteIds) {
      if (!this.memoryHealthMap.has(noteId)) {
        await this._store([{ noteId }], () => this.#provider.deleteMemoryHealth(noteId));
      }
    }
    await this._loadTodayReviewList();
  }

  async resetAllReviewStatus(): Promise<void> {
    this._markUnsaved(reopenAllReviews(this.memoryHealthMap.values()));
    await this.refreshTodayReviewList();
    log('所有笔记的复习状态已重置');
  }

  /** Tells which note is on screen, null for none. */
  handleNoteChange(noteId: number | null): void {
    this.#timing.handleNoteChange(noteId);
  }

  /** Tells that the student is still busy with the note on screen. */
  recordUserInteraction(): void {
    this.#timing.recordUserInteraction();
  }

  resetAllTimeTrackers(): void {
    this.#timing.resetAllTimeTrackers();
  }

  /** Days that pass while the application is closed are not made up for. */
  private async _beginDay(): Promise<void> {
    this._markUnsaved(forgetForOneDay(this.memoryHealthMap.values()));
    this.todayCompletedReviews = [];
    this.dailySummary = null;
    this.shouldShowSummary = false;
    await this.resetAllReviewStatus();
  }

  /** After a failed start the store knows records that are missing here: they are reviewed, and never replaced. */
  private async _find(noteId: number): Promise<MemoryHealth | null> {
    const known = this.getMemoryHealth(noteId);
    if (known) return known;
    const stored = await this.#provider.getMemoryHealth(noteId);
    if (stored && !this.memoryHealthMap.has(noteId)) runInAction(() => this.memoryHealthMap.set(noteId, stored));
    return this.getMemoryHealth(noteId);
  }

  private async _findOrCreate(noteId: number, options: MemoryHealthOptions): Promise<MemoryHealth> {
    // Another call may have made one while this one was looking.
    const found = (await this._find(noteId)) ?? this.getMemoryHealth(noteId);
    if (found) return found;
    const health = new MemoryHealth(noteId, options);
    await this.saveMemoryHealth(health);
    return health;
  }

  private async _moveReview(health: MemoryHealth, time: Date): Promise<void> {
    if (health.nextReviewTime.getTime() === time.getTime()) return;
    log(`更新笔记[${health.noteId}]的下次复习时间: ${localIso(health.nextReviewTime)} → ${localIso(time)}`);
    health.nextReviewTime = time;
    await this.saveMemoryHealth(health);
  }

  private _markUnsaved(records: readonly { noteId: number }[]): symbol {
    const change = Symbol();
    for (const { noteId } of records) this.#unsaved.set(noteId, change);
    return change;
  }

  /** A note changed again while its last change was being written stays marked. */
  private async _store(records: readonly { noteId: number }[], write: () => Promise<boolean>): Promise<void> {
    const change = this._markUnsaved(records);
    if (!(await write())) {
      log('记录将保留在内存中，但可能不会持久化到数据库');
      return;
    }
    for (const { noteId } of records) if (this.#unsaved.get(noteId) === change) this.#unsaved.delete(noteId);
  }

  private async _loadTodayReviewList(): Promise<void> {
    this._showTodayReviewList(await this.#provider.getTodayReviewList());
  }

  /** A note that left the plan a moment ago may still stand in a list read before. */
  private _showTodayReviewList(noteIds: readonly number[]): void {
    this.todayReviewList = noteIds.filter((noteId) => this.memoryHealthMap.has(noteId) || !this.#unsaved.has(noteId));
  }
}
