import { computedStruct, makeAutoObservable, observable, observableRef, reaction, runInAction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock, localIso } from '@/base/clock';
import { log } from '@/base/log';
import { sharedRuns } from '@/base/shared_runs';
import { registry } from '@/core/registry';
import { observeMinutes, today } from '@/core/today';
import { DailyReviewSummary } from '@/models/daily_review_summary';
import type { MasteryLevel } from '@/models/mastery';
import { MemoryHealth, type MemoryHealthOptions, ReviewStatus } from '@/models/memory_health';
import { defaultReviewIntervals, type ReviewInterval } from '@/models/review_ladder';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { MemoryHealthProvider } from './memory_health_provider';
import { correctReviewDates, isDayNearlyDone, reopenEarlierReviews } from './review_day';
import { ReviewTiming } from './review_timing';
import { UnsavedChanges } from './unsaved_changes';

/** A test of a note's cards that the student has taken. */
export interface TakenTest {
  readonly noteId: number;
  readonly startTime: Date;
  /** Seconds. */
  readonly duration: number;
}

/**
 * Schedules the reviews of all notes. Its records are the living ones: the store is read once and written from here
 * only. Operations log their failures, and those that answer tell whether it is stored; what could not be stored stays in
 * memory and is written with the next refresh, or when the student comes back. Those that would make a record fail while
 * the stored ones can't be read: a new one would replace years of reviews.
 */
export class ReviewService {
  static readonly lives = 'always';
  /** Whether the stored records are here. Until then nobody can tell which notes are in the plan, and which are due. */
  hasLoaded = false;
  /** The last attempt to read them failed. */
  hasFailed = false;
  /** By note id. A note without a record is not in the review plan, and neither is one whose reviews are paused. */
  readonly memoryHealthMap = observable.map<number, MemoryHealth>([], { deep: false });
  /** The notes whose time comes before the end of today, in the order of their review. */
  private _notesOfDay: readonly number[] = [];
  /** The notes reviewed today, in the order of their first review. */
  private readonly _reviewedIds = observable.set<number>();
  /** What the records hold of each test. */
  readonly #tests = new WeakMap<TakenTest, 'time' | 'review'>();
  readonly #unsaved = new UnsavedChanges();
  /** The notes taken out of the plan in this run: what was read of them before must not bring them back. */
  readonly #removed = new Set<number>();
  readonly #loadRecords = sharedRuns(() => this._loadRecords());
  readonly #readTodayReviewList = sharedRuns(async () => {
    try {
      this._setNotesOfDay(await this.#provider.getTodayReviewList());
    } catch (error) {
      log('更新今日复习列表失败: ', error);
    }
  });
  readonly #timing = new ReviewTiming();
  readonly #cleanups = new Cleanups();
  readonly #provider: MemoryHealthProvider;

  constructor(provider = registry.find(MemoryHealthProvider)) {
    this.#provider = provider;
    makeAutoObservable<this, '_reviewedIds' | '_notesOfDay'>(
      this,
      {
        memoryHealthMap: false,
        _reviewedIds: false,
        _notesOfDay: observableRef,
        // Reckoned anew after every write and each minute, and mostly the same: views hear only of a change.
        todayReviewList: computedStruct,
        getMemoryHealth: false,
        isDone: false,
        isDue: false,
        isStored: false,
      },
      { autoBind: true },
    );
  }

  async init(): Promise<this> {
    await this.load();
    const dueNotes = this.#provider.onTodayReviewList().subscribe((noteIds) => {
      this._setNotesOfDay(noteIds);
      // After a failed start the store can be read again.
      void this.load();
    });
    this.#cleanups.add(dueNotes);
    // A student who reads that the phone is full makes room elsewhere and comes back.
    const lifecycle = registry.find(AppLifecycle);
    const retry = async () => {
      if ((await this.load()) && this.#unsaved.waiting.length > 0) await this.refreshTodayReviewList();
    };
    this.#cleanups.add(reaction(() => lifecycle.isInForeground, retry));
    this.#cleanups.add(reaction(() => today.key, this._beginDay));
    return this;
  }

  /** Reads the stored records unless they are here. Never fails: answers whether they are. */
  async load(): Promise<boolean> {
    if (!this.hasLoaded) await this.#loadRecords();
    return this.hasLoaded;
  }

  onClose(): void {
    this.#cleanups.run();
    this.resetAllTimeTrackers();
  }

  /** The ids of the notes that are due now, the most important first. */
  get todayReviewList(): readonly number[] {
    return this._notesOfDay.filter((noteId) => this.isDue(noteId));
  }

  get hasReviewsDue(): boolean {
    return this.todayReviewList.length > 0;
  }

  /** The records of the notes reviewed today, in the order of their first review, also of those that are due again. */
  get todayCompletedReviews(): readonly MemoryHealth[] {
    return [...this._reviewedIds].flatMap((noteId) => this.getMemoryHealth(noteId) ?? []);
  }

  get completedReviewCount(): number {
    return this.todayCompletedReviews.length;
  }

  /** The notes that today's review is about: those reviewed and those due, each counted once. */
  get todayTotalCount(): number {
    const reviewed = this.todayCompletedReviews.map(({ noteId }) => noteId);
    return new Set([...reviewed, ...this.todayReviewList]).size;
  }

  /** Always that of this moment; null while nothing was reviewed today. */
  get dailySummary(): DailyReviewSummary | null {
    const reviewed = this.todayCompletedReviews;
    return reviewed.length > 0 ? DailyReviewSummary.fromHealthData(reviewed, this.todayTotalCount) : null;
  }

  /** Whether the day's review is far enough along to offer its summary. */
  get shouldShowSummary(): boolean {
    return isDayNearlyDone(this.completedReviewCount, this.todayTotalCount);
  }

  /** Null when the note is not in the review plan. Observable, as are the two below, which follow the time as well. */
  getMemoryHealth(noteId: number): MemoryHealth | null {
    const health = this.memoryHealthMap.get(noteId);
    return health && !health.isPaused ? health : null;
  }

  isDue(noteId: number): boolean {
    observeMinutes();
    return this.getMemoryHealth(noteId)?.isDue ?? false;
  }

  /** Whether the note was reviewed today, or in the hours before midnight, and is not due again. */
  isDone(noteId: number): boolean {
    observeMinutes();
    return this.getMemoryHealth(noteId)?.isDone ?? false;
  }

  /** A note that is not in the plan is not reviewed. */
  async completeReview(noteId: number, level: MasteryLevel): Promise<boolean> {
    await this.load();
    const health = this.getMemoryHealth(noteId);
    if (!health) {
      log(`错误: 找不到笔记[${noteId}]的记忆健康记录，无法完成复习`);
      return false;
    }
    health.completeReview(level, this.#timing.takeDuration(noteId));
    await this.saveMemoryHealth(health);
    await this.refreshTodayReviewList();
    log(`笔记[${noteId}]复习完成流程结束`);
    return this.isStored(noteId);
  }

  /**
   * A test of the note's cards was taken. Its time counts for a note in the plan. With a level it reviews the note, which
   * joins the plan if need be. Calls for the same test add up to one. Answers whether it is stored.
   */
  async recordTest(test: TakenTest, level?: MasteryLevel): Promise<boolean> {
    const { noteId, startTime, duration } = test;
    if (!(await this.load())) return false;
    if (!level && !this.getMemoryHealth(noteId)) return true;
    const health = await this._findOrCreate(noteId, { firstLearnedAt: startTime });
    const recorded = this.#tests.get(test);
    if (recorded !== 'review') {
      if (recorded) health.reviewDuration -= duration;
      if (level) health.completeReview(level, duration, { isCorrection: false });
      else health.reviewDuration += duration;
      this.#tests.set(test, level ? 'review' : 'time');
    }
    await this.saveMemoryHealth(health);
    await this.refreshTodayReviewList();
    return this.isStored(noteId);
  }

  /** Whether all that is known of the note lies in the store. */
  isStored(noteId: number): boolean {
    return !this.#unsaved.has(noteId);
  }

  async saveMemoryHealth(health: MemoryHealth): Promise<boolean> {
    this.#removed.delete(health.noteId);
    runInAction(() => {
      this.memoryHealthMap.set(health.noteId, health);
      if (health.isCompletedToday()) this._reviewedIds.add(health.noteId);
    });
    return this.#unsaved.store([health.noteId], () => this.#provider.saveMemoryHealth(health));
  }

  /**
   * Puts the note into the review plan. Its first review comes after the first of the intervals. Paused reviews go on
   * where they were, also with other intervals. Answers whether it is stored.
   */
  async startPlan(noteId: number, reviewIntervals?: readonly ReviewInterval[]): Promise<boolean> {
    if (!(await this.load())) return false;
    const [first] = reviewIntervals ?? defaultReviewIntervals;
    const nextReviewTime = new Date(clock.now().getTime() + first!.toDuration() * 1000);
    await this._findOrCreate(noteId, { initialScore: 70, nextReviewTime, reviewIntervals });
    await this.refreshTodayReviewList();
    return this.isStored(noteId);
  }

  /** The note is then one without a plan, but for `startPlan` and a new review, which go on with its record. */
  async pausePlan(noteId: number): Promise<boolean> {
    const health = this.getMemoryHealth(noteId);
    if (!health) return true;
    health.reviewStatus = ReviewStatus.skipped;
    return this.saveMemoryHealth(health);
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
    await this.load();
    const health = this.getMemoryHealth(noteId);
    if (!health) {
      log(`错误: 找不到笔记[${noteId}]的记忆健康记录，无法更新复习状态`);
      return;
    }
    health.reviewStatus = ReviewStatus.pending;
    await this.saveMemoryHealth(health);
    await this.refreshTodayReviewList();
  }

  /** Forgets the reviews of notes that are gone. */
  async removeMemoryHealth(...noteIds: readonly number[]): Promise<boolean> {
    for (const noteId of noteIds) {
      this.#removed.add(noteId);
      this.memoryHealthMap.delete(noteId);
      this._reviewedIds.delete(noteId);
    }
    return this.#unsaved.store(noteIds, () => this.#provider.deleteMemoryHealth(noteIds));
  }

  /**
   * Removes the records of notes that are gone: the application may have ended between the end of a note and that of its
   * record. Fails, and removes nothing, when `findLost` does.
   */
  async removeLostNotes(findLost: (noteIds: readonly number[]) => Promise<readonly number[]>): Promise<void> {
    // Read first, so that a note made meanwhile does not seem to be lost.
    const lost = await findLost([...new Set([...this.memoryHealthMap.keys(), ...this._notesOfDay])]);
    if (lost.length > 0) await this.removeMemoryHealth(...lost);
  }

  /** Stores what is not stored yet and reads today's list anew. */
  async refreshTodayReviewList(): Promise<void> {
    const { waiting } = this.#unsaved;
    // Also those that were paused.
    const found = waiting.flatMap((noteId) => this.memoryHealthMap.get(noteId) ?? []);
    const records = new Map(found.map((health) => [health.noteId, health]));
    if (records.size > 0) {
      await this.#unsaved.store([...records.keys()], () => this.#provider.saveAllMemoryHealth(records));
    }
    const removed = waiting.filter((noteId) => !this.memoryHealthMap.has(noteId));
    if (removed.length > 0) await this.#unsaved.store(removed, () => this.#provider.deleteMemoryHealth(removed));
    await this.#readTodayReviewList();
  }

  /** Opens again what was completed on an earlier day. */
  async resetAllReviewStatus(): Promise<void> {
    this.#unsaved.add(reopenEarlierReviews(this.memoryHealthMap.values()).map(({ noteId }) => noteId));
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

  private async _beginDay(): Promise<void> {
    this._correctReviewDates();
    for (const health of this.memoryHealthMap.values()) health.decayHealthScore();
    this._findReviewedToday();
    await this.resetAllReviewStatus();
  }

  /** The clock may have been set right meanwhile. */
  private _correctReviewDates(): void {
    this.#unsaved.add(correctReviewDates(this.memoryHealthMap.values()).map(({ noteId }) => noteId));
  }

  private _findReviewedToday(): void {
    const reviewed = [...this.memoryHealthMap.values()].filter((health) => health.isCompletedToday());
    this._reviewedIds.replace(reviewed.map(({ noteId }) => noteId));
  }

  private async _loadRecords(): Promise<void> {
    if (this.hasLoaded) return;
    this.hasFailed = false;
    try {
      const records = await this.#provider.getAllMemoryHealth();
      const due = await this.#provider.getTodayReviewList();
      for (const noteId of this.#removed) records.delete(noteId);
      runInAction(() => {
        // What was changed while the records were read is newer than they are.
        this.memoryHealthMap.replace([...records, ...this.memoryHealthMap]);
        this._correctReviewDates();
        this._findReviewedToday();
        this._notesOfDay = due;
        this.hasLoaded = true;
      });
      log(`加载了 ${records.size} 条记忆健康数据，今日已复习 ${this.completedReviewCount} 条，待复习 ${due.length} 条`);
    } catch (error) {
      log('加载记忆健康数据失败: ', error);
      runInAction(() => {
        this.hasFailed = true;
      });
      return;
    }
    await this.resetAllReviewStatus();
  }

  /** Whoever asks for the record of paused reviews goes on with them. */
  private async _findOrCreate(noteId: number, options: MemoryHealthOptions): Promise<MemoryHealth> {
    if (!(await this.load())) throw new Error(`The reviews can't be read, so note ${noteId} gets no new ones`);
    const found = this.memoryHealthMap.get(noteId);
    if (found && !found.isPaused) return found;
    const health = found ?? new MemoryHealth(noteId, options);
    health.reviewIntervals = options.reviewIntervals ?? health.reviewIntervals;
    health.reviewStatus = ReviewStatus.pending;
    await this.saveMemoryHealth(health);
    return health;
  }

  private async _moveReview(health: MemoryHealth, time: Date): Promise<void> {
    if (health.nextReviewTime.getTime() === time.getTime()) return;
    log(`更新笔记[${health.noteId}]的下次复习时间: ${localIso(health.nextReviewTime)} → ${localIso(time)}`);
    health.nextReviewTime = time;
    await this.saveMemoryHealth(health);
  }

  private _setNotesOfDay(noteIds: readonly number[]): void {
    this._notesOfDay = noteIds;
  }
}
