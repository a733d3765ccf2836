import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { daysBetween } from '@/base/clock';
import { log } from '@/base/log';
import type { DraftName } from '@/core/draft_kinds';
import { tellOfFullStorage } from '@/core/full_storage';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { ScoreModel } from '@/models/score_model';
import { ScoreProvider } from './score_provider';

/** All stored scores, as a list that follows its store. */
export class ScoreController {
  static readonly lives = 'always';
  /** The newest first. */
  scores: readonly ScoreModel[] = [];
  hasLoaded = false;
  /** The last attempt to read them failed; those of before stay. */
  hasFailed = false;
  isLoading = false;
  readonly #store: ScoreProvider;
  readonly #cleanups = new Cleanups();

  constructor(store = registry.find(ScoreProvider)) {
    this.#store = store;
    makeAutoObservable(this, { scores: observableRef }, { autoBind: true });
  }

  onInit(): void {
    this.#cleanups.add(this.#store.createUpdateStream(this.loadScores).subscribe());
  }

  onClose(): void {
    this.#cleanups.run();
  }

  get isEmpty(): boolean {
    return this.scores.length === 0;
  }

  async loadScores(): Promise<void> {
    // What the student waits for is said; that a list is read again after a write is not.
    this.isLoading = !this.hasLoaded || this.hasFailed;
    try {
      const scores = await this.#store.getScores();
      runInAction(() => {
        Object.assign(this, { scores, hasLoaded: true, hasFailed: false, isLoading: false });
      });
    } catch (error) {
      log('❌ 加载成绩记录失败: ', error);
      runInAction(() => {
        Object.assign(this, { hasFailed: true, isLoading: false });
      });
    }
  }

  /**
   * The newest score of each subject, the newest first. Those that were typed together stand as they were typed, and what
   * was typed later for the same day stands before them.
   */
  get latestScoresBySubject(): readonly ScoreModel[] {
    // Of each subject the last to be set remains.
    const latest = new Map(this.scores.toReversed().map((score) => [score.subjectTagId, score]));
    const storedAt = ({ createdAt }: ScoreModel) => createdAt?.getTime() ?? 0;
    return [...latest.values()].sort(
      (a, b) => daysBetween(a.examDateTime, b.examDateTime) || storedAt(b) - storedAt(a) || a.id! - b.id!,
    );
  }

  /** The newest first. */
  getSubjectHistoryScores(subjectTagId: number): readonly ScoreModel[] {
    return this.scores.filter((score) => score.subjectTagId === subjectTagId);
  }

  /**
   * Stores the scores of one exam, all or none, in place of its former ones, given by their ids. Gives them as stored, or null
   * when that fails.
   */
  async addScoreBatch(
    scores: readonly ScoreModel[],
    former: readonly number[] = [],
    ...drafts: DraftName[]
  ): Promise<ScoreModel[] | null> {
    try {
      return await this.#store.saveScores(scores, former, ...drafts);
    } catch (error) {
      tellOfFullStorage(error);
      return null;
    }
  }

  /** Leaves the score in the list when that fails. */
  async deleteScore({ id }: ScoreModel): Promise<void> {
    try {
      await this.#store.deleteScore(id!);
    } catch (error) {
      tellOfFullStorage(error);
      navigator.snackbar('错误', '删除成绩记录失败', { tone: 'error' });
      return;
    }
    runInAction(() => {
      this.scores = this.scores.filter((score) => score.id !== id);
    });
    navigator.snackbar('成功', '成绩记录已删除');
  }
}
