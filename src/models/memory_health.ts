import { observable, runInAction } from 'mobx';
import { clock, daysBetween, localIso, startOfDay } from '@/base/clock';
import { log } from '@/base/log';
import { optional, readInteger, readMember, readTime, type ValueMap } from './map_values';

export enum MasteryLevel {
  poor = 'poor',
  moderate = 'moderate',
  good = 'good',
  excellent = 'excellent',
}

interface MasteryRule {
  readonly text: string;
  /** The lowest score that counts as this level. */
  readonly from: number;
  readonly scoreAfterReview: number;
  readonly intervalFactor: number;
  /** The larger, the slower a note of this level is forgotten. */
  readonly retentionDays: number;
  readonly color: string;
}

export const masteryRules: Readonly<Record<MasteryLevel, MasteryRule>> = {
  poor: { text: '不会', from: 0, scoreAfterReview: 20, intervalFactor: 0.5, retentionDays: 3, color: '#FF5722' },
  moderate: { text: '模糊', from: 30, scoreAfterReview: 50, intervalFactor: 0.7, retentionDays: 7, color: '#FFC107' },
  good: { text: '熟悉', from: 70, scoreAfterReview: 80, intervalFactor: 1, retentionDays: 15, color: '#8BC34A' },
  excellent: {
    text: '精通',
    from: 90,
    scoreAfterReview: 100,
    intervalFactor: 1.5,
    retentionDays: 30,
    color: '#4CAF50',
  },
};

/** Stored by place, so the order is fixed. The last two are never set. */
export enum ReviewStatus {
  pending = 'pending',
  completed = 'completed',
  /** The student has paused the note's reviews. */
  skipped = 'skipped',
  postponed = 'postponed',
  auto_completed = 'auto_completed',
}

const secondsPerDay = 86_400;

/** One step of a note's ladder of review intervals. */
export class ReviewInterval {
  readonly minutes: number;
  readonly hours: number;
  readonly days: number;

  constructor({ minutes = 0, hours = 0, days = 0 }: { minutes?: number; hours?: number; days?: number }) {
    this.minutes = minutes;
    this.hours = hours;
    this.days = days;
  }

  static fromJson(map: ValueMap): ReviewInterval {
    return new ReviewInterval({
      minutes: optional(map, 'minutes', readInteger) ?? 0,
      hours: optional(map, 'hours', readInteger) ?? 0,
      days: optional(map, 'days', readInteger) ?? 0,
    });
  }

  toJson() {
    return { minutes: this.minutes, hours: this.hours, days: this.days };
  }

  /** In seconds. */
  toDuration(): number {
    return this.minutes * 60 + this.hours * 3600 + this.days * secondsPerDay;
  }
}

export const defaultReviewIntervals: readonly ReviewInterval[] = [
  { minutes: 5 },
  { minutes: 30 },
  { hours: 12 },
  ...[1, 2, 4, 7, 15, 30, 90, 180].map((days) => ({ days })),
].map((step) => new ReviewInterval(step));

export class ReviewRecord {
  constructor(
    readonly masteryLevel: MasteryLevel,
    readonly reviewDate: Date,
    /** Seconds of effective review. */
    readonly duration: number,
  ) {}

  static fromJson(map: ValueMap): ReviewRecord {
    return new ReviewRecord(
      readMember(MasteryLevel, map, 'masteryLevel'),
      readTime(map, 'review_date'),
      optional(map, 'duration', readInteger) ?? 0,
    );
  }

  toJson() {
    return { masteryLevel: this.masteryLevel, review_date: localIso(this.reviewDate), duration: this.duration };
  }
}

/** A step of the ladder that a note has climbed. */
interface ClimbedStep {
  readonly review: ReviewRecord;
  /** When that review was due; null for the first one. */
  readonly due: Date | null;
}

/** Where a note's reviews have led it. */
export interface ReviewProgress {
  /** From the foot of the ladder. Their number is the place of the step by which the next review is reckoned. */
  readonly steps: readonly ClimbedStep[];
  /** Both null before the first review. */
  readonly lastReview: Date | null;
  readonly due: Date | null;
}

/**
 * Goes through the reviews of a note, oldest first. Each one leads a step up the ladder, but for practice before the note
 * was due. What was not known falls back to the first step of a day or more, and a second rating of the same review
 * counts in place of the first.
 */
function followReviews(history: readonly ReviewRecord[], ladder: readonly ReviewInterval[]): ReviewProgress {
  const start: ReviewProgress = { steps: [], lastReview: null, due: null };
  let beforeLast = start;
  let progress = start;
  for (const review of history) {
    if (!isDoneAt(review.reviewDate, progress.due, progress.lastReview)) beforeLast = progress;
    progress = progressAfter(beforeLast, review, ladder);
  }
  return progress;
}

function progressAfter(
  { steps, lastReview, due }: ReviewProgress,
  review: ReviewRecord,
  ladder: readonly ReviewInterval[],
): ReviewProgress {
  const { reviewDate, masteryLevel } = review;
  const isPractice = due !== null && !isDueAt(reviewDate, due, lastReview);
  const firstDay = ladder.findIndex((step) => step.toDuration() >= secondsPerDay);
  const highest = masteryLevel === MasteryLevel.poor && firstDay >= 0 ? firstDay : ladder.length;
  const climbed = (isPractice ? steps : [...steps, { review, due }]).slice(0, highest);
  const minutes = Math.round(
    (stepAt(ladder, climbed.length).toDuration() / 60) * masteryRules[masteryLevel].intervalFactor,
  );
  return { steps: climbed, lastReview: reviewDate, due: new Date(reviewDate.getTime() + minutes * 60_000) };
}

/** Beyond its end the ladder goes on with its last step. */
export const stepAt = (ladder: readonly ReviewInterval[], index: number): ReviewInterval =>
  ladder[index] ?? ladder.at(-1)!;

/** For so long midnight changes nothing for a student who is still up. */
const lateEvening = 6 * 3_600_000;

function isRecentAt(now: Date, moment: Date | null): boolean {
  if (!moment) return false;
  const passed = now.getTime() - moment.getTime();
  return daysBetween(moment, now) === 0 || (passed >= 0 && passed < lateEvening);
}

/**
 * What was reviewed or planned today waits for its time. Anything else is due on its whole day: who studies at eight
 * each evening would otherwise meet every note a day late.
 */
const isDueAt = (now: Date, due: Date, lastTouch: Date | null): boolean =>
  (isRecentAt(now, lastTouch) ? due : startOfDay(due)) <= now;

const isDoneAt = (now: Date, due: Date | null, lastReview: Date | null): boolean =>
  due !== null && isRecentAt(now, lastReview) && !isDueAt(now, due, lastReview);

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
  readonly firstLearnedAt: Date;
  /** The larger, the earlier in today's list. */
  reviewPriority = 0;
  reviewIntervals: readonly ReviewInterval[];
  /** The score before the first review recorded here; set once. */
  preReviewScore: number | null = null;
  /** Seconds of all reviews. */
  reviewDuration = 0;
  /** One observable for all that screens show: thousands of records are made at every start. */
  private readonly _state: { get(): ObservedState; set(state: ObservedState): void };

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
    this._state = observable.box(state, { deep: false });
  }

  /** The score that the last review set, or the initial one. It is what is stored: time doesn't change it. */
  get baseScore(): number {
    return this._state.get().baseScore;
  }

  /** What is left of it today. */
  get score(): number {
    return this._state.get().score;
  }

  get reviewHistory(): readonly ReviewRecord[] {
    return this._state.get().reviewHistory;
  }

  get nextReviewTime(): Date {
    return this._state.get().nextReviewTime;
  }

  set nextReviewTime(nextReviewTime: Date) {
    this._change({ nextReviewTime });
  }

  get reviewStatus(): ReviewStatus {
    return this._state.get().reviewStatus;
  }

  set reviewStatus(reviewStatus: ReviewStatus) {
    this._change({ reviewStatus });
  }

  get masteryLevel(): MasteryLevel {
    return levelOf(this.score);
  }

  get masteryLevelText(): string {
    return masteryRules[this.masteryLevel].text;
  }

  /** Reviewed today, or in the hours before midnight, and not due again: another rating corrects the last one. */
  get isDone(): boolean {
    return isDoneAt(clock.now(), this.nextReviewTime, this._lastReview);
  }

  get isDue(): boolean {
    return isDueAt(clock.now(), this.nextReviewTime, this._lastReview ?? this.firstLearnedAt);
  }

  get isPaused(): boolean {
    return this.reviewStatus === ReviewStatus.skipped;
  }

  get progress(): ReviewProgress {
    return followReviews(this.reviewHistory, this.reviewIntervals);
  }

  completeReview(level: MasteryLevel, seconds: number): void {
    this.preReviewScore ??= this.score;
    this.reviewDuration += seconds;
    const now = clock.now();
    const { due, lastReview } = this.progress;
    const corrected = isDoneAt(now, due, lastReview) ? this.reviewHistory.at(-1)! : null;
    const earlier = corrected ? this.reviewHistory.slice(0, -1) : this.reviewHistory;
    const reviewHistory = [...earlier, new ReviewRecord(level, now, seconds + (corrected?.duration ?? 0))];
    const nextReviewTime = followReviews(reviewHistory, this.reviewIntervals).due!;
    log(`📅 下次复习时间: ${localIso(nextReviewTime)}`);
    const score = masteryRules[level].scoreAfterReview;
    this._change({ reviewHistory, baseScore: score, score, reviewStatus: ReviewStatus.completed, nextReviewTime });
  }

  /** Reckons the score for today. However often it is called, the outcome is the same. */
  decayHealthScore(): void {
    const score = remainingScore(this.baseScore, this.reviewHistory.at(-1)?.reviewDate ?? this.firstLearnedAt);
    if (score !== this.score) this._change({ score });
  }

  /** The part of today's score that will be left after so many days. */
  calculateRetentionRate(days: number): number {
    return retentionRate(this.masteryLevel, days);
  }

  /** The change of the score since before the first review, in per cent from -100 to 100. */
  getHealthImprovementPercent(): number {
    if (!this.preReviewScore) return 0;
    return clamp(((this.score - this.preReviewScore) / this.preReviewScore) * 100, -100, 100);
  }

  /** Whether it was reviewed today, also when it is due again. */
  isCompletedToday(): boolean {
    return this._lastReview !== null && daysBetween(this._lastReview, clock.now()) === 0;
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

  private get _lastReview(): Date | null {
    return this.reviewHistory.at(-1)?.reviewDate ?? null;
  }

  private _change(changes: Partial<ObservedState>): void {
    runInAction(() => this._state.set({ ...this._state.get(), ...changes }));
  }
}

/** The colours of a note's mastery, and of the track that they are drawn on. */
export class MemoryHealthTheme {
  static readonly light = MemoryHealthTheme._withBackground('#EEEEEE');
  static readonly dark = MemoryHealthTheme._withBackground('#424242');

  constructor(
    readonly excellent: string,
    readonly good: string,
    readonly moderate: string,
    readonly poor: string,
    readonly background: string,
  ) {}

  /** The colours a part `t` (0 to 1) of the way to the other theme; anything else leaves this one as it is. */
  lerp(other: unknown, t: number): MemoryHealthTheme {
    if (!(other instanceof MemoryHealthTheme)) return this;
    const mix = (from: string, to: string) => `color-mix(in srgb, ${from}, ${to} ${t * 100}%)`;
    return new MemoryHealthTheme(
      mix(this.excellent, other.excellent),
      mix(this.good, other.good),
      mix(this.moderate, other.moderate),
      mix(this.poor, other.poor),
      mix(this.background, other.background),
    );
  }

  private static _withBackground(background: string): MemoryHealthTheme {
    const { excellent, good, moderate, poor } = masteryRules;
    return new MemoryHealthTheme(excellent.color, good.color, moderate.color, poor.color, background);
  }
}

function levelOf(score: number): MasteryLevel {
  const { excellent, good, moderate, poor } = MasteryLevel;
  return [excellent, good, moderate].find((level) => score >= masteryRules[level].from) ?? poor;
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
