import { observable, runInAction } from 'mobx';
import { clock, daysBetween, localIso } from '@/base/clock';
import { log } from '@/base/log';
import { datesUntil } from './future_dates';
import { levelOf, type MasteryLevel, masteryRules } from './mastery';
import {
  defaultReviewIntervals,
  followReviews,
  isDoneAt,
  isDueAt,
  type ReviewInterval,
  type ReviewProgress,
  ReviewRecord,
  secondsPerDay,
} from './review_ladder';

/** Stored by place, so the order is fixed. The last two are never set. */
export enum ReviewStatus {
  pending = 'pending',
  completed = 'completed',
  /** The student has paused the note's reviews. */
  skipped = 'skipped',
  postponed = 'postponed',
  auto_completed = 'auto_completed',
}

export interface MemoryHealthOptions {
  firstLearnedAt?: Date;
  initialScore?: number;
  initialStatus?: ReviewStatus | null;
  nextReviewTime?: Date;
  reviewHistory?: readonly ReviewRecord[];
  reviewIntervals?: readonly ReviewInterval[];
}

interface ObservedState {
  readonly baseScore: number;
  readonly score: number;
  /** Oldest first. */
  readonly reviewHistory: readonly ReviewRecord[];
  readonly nextReviewTime: Date;
  readonly reviewStatus: ReviewStatus;
}

/** How well one note is remembered, and when it is due again. */
export class MemoryHealth {
  readonly noteId: number;
  firstLearnedAt: Date;
  /** The larger, the earlier in today's list. */
  reviewPriority = 0;
  reviewIntervals: readonly ReviewInterval[];
  /** The score before the first review recorded here; set once. */
  preReviewScore: number | null = null;
  /** Seconds of all reviews. */
  reviewDuration = 0;
  /** One observable for all that screens show: thousands of records are made at every start. */
  readonly #state: { get(): ObservedState; set(state: ObservedState): void };

  constructor(noteId: number, options: MemoryHealthOptions = {}) {
    const now = clock.now();
    this.noteId = noteId;
    this.firstLearnedAt = options.firstLearnedAt ?? now;
    this.reviewIntervals = options.reviewIntervals ?? defaultReviewIntervals;
    const baseScore = clamp(options.initialScore ?? 61, 0, 100);
    const reviewHistory = options.reviewHistory ?? [];
    const state: ObservedState = {
      baseScore,
      score: remainingScore(baseScore, reviewHistory.at(-1)?.reviewDate ?? this.firstLearnedAt),
      reviewHistory,
      nextReviewTime: options.nextReviewTime ?? new Date(now.getTime() + secondsPerDay * 1000),
      reviewStatus: options.initialStatus ?? ReviewStatus.pending,
    };
    this.#state = observable.box(state, { deep: false });
  }

  /** The score that the last review set, or the initial one. It is what is stored: time doesn't change it. */
  get baseScore(): number {
    return this.#state.get().baseScore;
  }

  /** What is left of it today. */
  get score(): number {
    return this.#state.get().score;
  }

  get reviewHistory(): readonly ReviewRecord[] {
    return this.#state.get().reviewHistory;
  }

  get nextReviewTime(): Date {
    return this.#state.get().nextReviewTime;
  }

  set nextReviewTime(nextReviewTime: Date) {
    this.#change({ nextReviewTime });
  }

  get reviewStatus(): ReviewStatus {
    return this.#state.get().reviewStatus;
  }

  set reviewStatus(reviewStatus: ReviewStatus) {
    this.#change({ reviewStatus });
  }

  get masteryLevel(): MasteryLevel {
    return levelOf(this.score);
  }

  get masteryLevelText(): string {
    return masteryRules[this.masteryLevel].text;
  }

  /** Reviewed today, or in the hours before midnight, and not due again. */
  get isDone(): boolean {
    return isDoneAt(clock.now(), this.nextReviewTime, this.#lastReview);
  }

  get isDue(): boolean {
    return isDueAt(clock.now(), this.nextReviewTime, this.#lastReview ?? this.firstLearnedAt);
  }

  get isPaused(): boolean {
    return this.reviewStatus === ReviewStatus.skipped;
  }

  get progress(): ReviewProgress {
    return followReviews(this.reviewHistory, this.reviewIntervals);
  }

  /** Another rating of a note that is done corrects the last one. A review that the student asks for never does. */
  completeReview(level: MasteryLevel, seconds: number, { isCorrection = this.isDone } = {}): void {
    this.preReviewScore ??= this.score;
    this.reviewDuration += seconds;
    const now = clock.now();
    const { due, lastReview } = this.progress;
    const corrected = isCorrection ? this.reviewHistory.at(-1)! : null;
    const earlier = corrected ? this.reviewHistory.slice(0, -1) : this.reviewHistory;
    const isExtra = corrected?.isExtra ?? isDoneAt(now, due, lastReview);
    const reviewHistory = [...earlier, new ReviewRecord(level, now, seconds + (corrected?.duration ?? 0), isExtra)];
    const nextReviewTime = followReviews(reviewHistory, this.reviewIntervals).due!;
    log(`📅 下次复习时间: ${localIso(nextReviewTime)}`);
    const score = masteryRules[level].scoreAfterReview;
    this.#change({ reviewHistory, baseScore: score, score, reviewStatus: ReviewStatus.completed, nextReviewTime });
  }

  /**
   * What a clock that was ahead has dated into the future counts as done now: the note would else not come back before
   * that date. Tells whether there was any of it.
   */
  correctFutureDates(): boolean {
    const dates = [this.firstLearnedAt, ...this.reviewHistory.map(({ reviewDate }) => reviewDate)];
    const corrected = datesUntil(clock.now(), dates);
    if (!corrected) return false;
    const [firstLearnedAt, ...reviewDates] = corrected;
    this.firstLearnedAt = firstLearnedAt!;
    const reviewHistory = reviewsAt(reviewDates, this.reviewHistory, this.reviewIntervals);
    const ahead = dates.at(-1)!.getTime() - corrected.at(-1)!.getTime();
    // "立即复习" may have moved it away from the plan.
    const isPlanned = this.progress.due?.getTime() === this.nextReviewTime.getTime();
    const { due } = followReviews(reviewHistory, this.reviewIntervals);
    const nextReviewTime = isPlanned ? due! : new Date(this.nextReviewTime.getTime() - ahead);
    this.#change({ reviewHistory, nextReviewTime });
    log(`⏰ 笔记[${this.noteId}]的复习时间曾被错误的时钟记到将来，现已更正`);
    return true;
  }

  /** Reckons the score for today. However often it is called, the outcome is the same. */
  decayHealthScore(): void {
    const score = remainingScore(this.baseScore, this.reviewHistory.at(-1)?.reviewDate ?? this.firstLearnedAt);
    if (score !== this.score) this.#change({ score });
  }

  /** The part of today's score that will be left after so many days. */
  calculateRetentionRate(days: number): number {
    return retentionRate(this.masteryLevel, days);
  }

  /** The score before today's first review; null when nothing is known of it. */
  get scoreBeforeToday(): number | null {
    const now = clock.now();
    const earlier = this.reviewHistory.findLast(({ reviewDate }) => daysBetween(reviewDate, now) > 0);
    if (!earlier) return this.preReviewScore;
    return remainingScore(masteryRules[earlier.masteryLevel].scoreAfterReview, earlier.reviewDate);
  }

  /** The change of the score since before today's first review. */
  getHealthImprovementPercent(): number {
    return improvementPercent(this.scoreBeforeToday, this.score);
  }

  /** Whether it was reviewed today, also when it is due again. */
  isCompletedToday(): boolean {
    return this.#lastReview !== null && daysBetween(this.#lastReview, clock.now()) === 0;
  }

  /** Seconds of today's reviews. */
  get todayDuration(): number {
    const now = clock.now();
    const reviews = this.reviewHistory.filter(({ reviewDate }) => daysBetween(reviewDate, now) === 0);
    return reviews.reduce((sum, { duration }) => sum + duration, 0);
  }

  toJson() {
    return {
      noteId: this.noteId,
      score: this.baseScore,
      firstLearnedAt: this.firstLearnedAt.getTime(),
      reviewHistory: this.reviewHistory.map((record) => record.toJson()),
      nextReviewTime: this.nextReviewTime.getTime(),
      reviewIntervals: this.reviewIntervals.map((interval) => interval.toJson()),
      reviewStatus: Object.values(ReviewStatus).indexOf(this.reviewStatus),
      preReviewScore: this.preReviewScore,
      reviewDuration: this.reviewDuration,
      reviewPriority: this.reviewPriority,
    };
  }

  get #lastReview(): Date | null {
    return this.reviewHistory.at(-1)?.reviewDate ?? null;
  }

  #change(changes: Partial<ObservedState>): void {
    runInAction(() => this.#state.set({ ...this.#state.get(), ...changes }));
  }
}

/** From -100 to 100; 0 where nothing is known of the score before. */
export const improvementPercent = (before: number | null, now: number): number =>
  before ? clamp(((now - before) / before) * 100, -100, 100) : 0;

/** By the wrong clock a note may have seemed due again. Without it, such a review was an extra one. */
function reviewsAt(
  dates: readonly Date[],
  history: readonly ReviewRecord[],
  ladder: readonly ReviewInterval[],
): ReviewRecord[] {
  const moved: ReviewRecord[] = [];
  for (const [index, review] of history.entries()) {
    const date = dates[index]!;
    const { due, lastReview } = followReviews(moved, ladder);
    const isSame = date.getTime() === review.reviewDate.getTime();
    moved.push(isSame ? review : review.at(date, isDoneAt(date, due, lastReview)));
  }
  return moved;
}

function retentionRate(level: MasteryLevel, days: number): number {
  if (days <= 0) return 1;
  return clamp(1 / (1 + (0.5 * days) / masteryRules[level].retentionDays), 0.1, 1);
}

function remainingScore(baseScore: number, since: Date): number {
  return baseScore * retentionRate(levelOf(baseScore), daysBetween(since, clock.now()));
}

function clamp(value: number, low: number, high: number): number {
  return Math.min(high, Math.max(low, value));
}
