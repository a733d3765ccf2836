import { makeAutoObservable, observableRef, reaction } from 'mobx';
import { merge, Observable, of } from 'rxjs';
import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { isStorageFull, log, reasonOf } from '@/base/log';
import type { DraftName } from '@/core/draft_kinds';
import { endDrafts } from '@/core/drafts';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { SnackbarOptions } from '@/core/snackbars';
import { today } from '@/core/today';
import { CountdownModel, shortTitle } from '@/models/countdown_model';
import type { CountdownType } from '@/models/countdown_type';
import { ListPages } from '@/widgets/list/list_pages';
import { CountdownRepository, type YearOfWaiting } from './countdown_repository';
import { createDemoData } from './demo_countdowns';

/** More are not shown: what comes later has time. */
const upcomingLength = 20;
/** Until the next page is read, so that a student can see that there is one. */
const pageDelay = 300;

/** At midnight countdowns move from one list to another, and none is written. */
const newDays = new Observable<[]>((lists) =>
  reaction(
    () => today.key,
    () => lists.next([]),
  ),
);

/** What was typed about a countdown and isn't saved; see `Draft`. */
export const draftOf = (id: string) => `countdown/${id}/` as const;

interface HomeSummary {
  readonly focus: readonly CountdownModel[];
  /** Of all countdowns, and of those that are coming. */
  readonly count: { all: number; coming: number };
}

interface TimeWallSummary {
  /** Null for all types. */
  readonly type: CountdownType | null;
  /** Of all entries of the type, loaded or not. */
  readonly count: number;
  readonly thisYear: YearOfWaiting;
}

/**
 * What all countdown screens share: the coming countdowns, those in focus, the time wall, and every operation on a
 * countdown. The lists follow the store and the calendar by themselves.
 */
export class CountdownHomeController {
  static readonly lives = 'whilePagesUseIt';
  isFabExpanded = false;
  /** Null for all types. */
  timeWallFilterType: CountdownType | null = null;
  /** The coming ones; what the student sees of them is `upcomingCountdowns`. */
  readonly home: ListPages<CountdownModel, HomeSummary>;
  readonly timeWall: ListPages<CountdownModel, TimeWallSummary>;
  private _demoData: readonly CountdownModel[] = createDemoData();
  readonly #repository: CountdownRepository;
  readonly #cleanups = new Cleanups();

  constructor(repository = registry.find(CountdownRepository)) {
    this.#repository = repository;
    const readRecords = (ids: readonly string[]) => repository.getCountdowns(ids);
    const written = merge(repository.writtenIds, newDays);
    this.home = new ListPages({
      pageLength: 10,
      failure: '❌ 加载倒数日数据失败: ',
      written,
      readIds: async (range) => {
        if (range.offset > 0) await new Promise((resolve) => setTimeout(resolve, pageDelay));
        return repository.getComingIds(range);
      },
      readRecords,
      readSummary: async () => {
        const [focus, count] = await Promise.all([repository.getFocusCountdowns(), repository.countCountdowns()]);
        return { focus, count };
      },
    });
    this.timeWall = new ListPages({
      pageLength: 20,
      failure: '❌ 加载时光墙数据失败: ',
      written,
      readIds: (range) => repository.getCompletedAndExpiredIds(range, this.timeWallFilterType),
      readRecords,
      readSummary: async () => {
        const type = this.timeWallFilterType;
        const [count, thisYear] = await Promise.all([
          repository.getCompletedAndExpiredCount(type),
          repository.getYearOfCompletedAndExpired(type),
        ]);
        return { type, count, thisYear };
      },
    });
    makeAutoObservable<this, '_demoData'>(
      this,
      { home: false, timeWall: false, onCountdown: false, _demoData: observableRef },
      { autoBind: true },
    );
  }

  onInit(): void {
    this.#cleanups.add(this.home.follow());
    this.#cleanups.add(this.timeWall.follow());
    void this.home.load('restart');
  }

  onClose(): void {
    this.#cleanups.run();
  }

  // --- The home page

  /** The student has no countdown yet and sees what one looks like. */
  get isDemoMode(): boolean {
    return this.home.summary?.count.all === 0;
  }

  get focusCountdowns(): readonly CountdownModel[] {
    return this.home.summary?.focus ?? [];
  }

  /** What is not in focus, the nearest first. */
  get upcomingCountdowns(): readonly CountdownModel[] {
    return this._coming.slice(0, upcomingLength);
  }

  get hasMoreData(): boolean {
    const { hasMore, records, summary } = this.home;
    return hasMore && records.length < (summary?.count.coming ?? 0) && this._coming.length < upcomingLength;
  }

  async loadMoreCountdowns(): Promise<void> {
    if (this.hasMoreData) await this.home.load('more');
  }

  setFabExpanded(isExpanded: boolean): void {
    this.isFabExpanded = isExpanded;
  }

  // --- The time wall

  get hasMoreTimeWallData(): boolean {
    const { hasMore, records, summary } = this.timeWall;
    return hasMore && records.length < (summary?.count ?? 0);
  }

  /** From its top. */
  loadTimeWallData(): Promise<void> {
    return this.timeWall.load('restart');
  }

  async loadMoreTimeWallData(): Promise<void> {
    if (this.hasMoreTimeWallData) await this.timeWall.load('more');
  }

  /** Null shows all types again. */
  setTimeWallFilter(type: CountdownType | null): Promise<void> {
    this.timeWallFilterType = type;
    return this.timeWall.load('restart');
  }

  // --- Single countdowns, whether a list has loaded them or not

  /** The stored countdown now and after every write; null once it is gone. */
  onCountdown(id: string, onFailure?: () => void): Observable<CountdownModel | null> {
    const demo = this._demoOf(id);
    return demo ? of(demo) : this.#repository.onCountdown(id, onFailure);
  }

  /** Its reminders ring as soon as it is stored. Gives its id, or null when it is not; then the student has been told. */
  async createCountdownWithNotifications(countdown: CountdownModel, ...drafts: DraftName[]): Promise<string | null> {
    try {
      await this.#repository.createCountdown(countdown, ...drafts);
      return countdown.id;
    } catch (error) {
      tellOfFailure('创建失败', '无法创建倒数日，请重试', error);
      return null;
    }
  }

  /**
   * Changes fields of the stored countdown, whatever was saved since the caller read it; its reminders follow. Gives it as
   * stored, or null when it is not; then the student has been told. Out of a demonstration row comes a new countdown,
   * with an id of its own.
   */
  async updateCountdownWithNotifications(
    id: string,
    change: (stored: CountdownModel) => CountdownModel,
    ...drafts: DraftName[]
  ): Promise<CountdownModel | null> {
    try {
      const demo = this._demoOf(id);
      if (!demo) {
        const stored = await this.#repository.updateCountdown(id, change, ...drafts);
        if (stored) return stored;
        throw new Error(`倒数日不存在: ID=${id}`);
      }
      const now = clock.now();
      const created = new CountdownModel({
        ...change(demo),
        id: String(now.getTime()),
        createdAt: now,
        updatedAt: now,
      });
      await this.#repository.createCountdown(created, ...drafts);
      return created;
    } catch (error) {
      tellOfFailure('操作失败', '请重试', error);
      return null;
    }
  }

  /** Answers whether it is pinned now. A demonstration row can't be. */
  pinCountdown(id: string): Promise<boolean> {
    return this._setPinned(id, true);
  }

  /** Answers whether it is no longer pinned. */
  unpinCountdown(id: string): Promise<boolean> {
    return this._setPinned(id, false);
  }

  /** Pins it or unpins it, and says so. */
  async switchPin(countdown: CountdownModel, options?: SnackbarOptions): Promise<void> {
    const { id, isPinned } = countdown;
    if (this._demoOf(id)) {
      navigator.snackbar('提示', '这是示例，添加自己的倒数日后即可置顶', { once: true });
      return;
    }
    const isDone = await (isPinned ? this.unpinCountdown(id) : this.pinCountdown(id));
    if (isDone)
      navigator.snackbar('操作成功', `${isPinned ? '已取消置顶' : '已置顶'} ${shortTitle(countdown)}`, options);
  }

  /** Answers whether it is gone. The student is told in either case. */
  async deleteCountdown(countdown: CountdownModel): Promise<boolean> {
    const { id } = countdown;
    try {
      // A deleted demonstration row stays away until the next start.
      if (this._demoOf(id)) this._demoData = this._demoData.filter((demo) => demo.id !== id);
      else await this.#repository.deleteCountdown(id);
    } catch (error) {
      tellOfFailure('操作失败', '请重试', error);
      return false;
    }
    endDrafts(draftOf(id));
    navigator.snackbar('删除成功', `倒数日"${shortTitle(countdown)}"已删除`, { tone: 'warning', duration: 2000 });
    return true;
  }

  // --- Inside

  private get _coming(): CountdownModel[] {
    // What is over leaves the list at midnight, before it is read again.
    void today.key;
    const inFocus = new Set(this.focusCountdowns.map(({ id }) => id));
    return (this.isDemoMode ? this._demoData : this.home.records)
      .filter((countdown) => !countdown.isExpired && !inFocus.has(countdown.id))
      .sort((a, b) => a.daysRemaining - b.daysRemaining);
  }

  private _demoOf(id: string): CountdownModel | undefined {
    return this._demoData.find((demo) => demo.id === id);
  }

  private async _setPinned(id: string, isPinned: boolean): Promise<boolean> {
    if (this._demoOf(id)) return false;
    const stored = await this.updateCountdownWithNotifications(id, (countdown) => countdown.copyWith({ isPinned }));
    return stored !== null;
  }
}

function tellOfFailure(title: string, message: string, error: unknown): void {
  log(`❌ ${title}: `, error);
  navigator.snackbar(title, isStorageFull(error) ? reasonOf(error) : message, { tone: 'error' });
}
