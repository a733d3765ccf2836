import { observable, runInAction } from 'mobx';
import { clock, daysBetween, localIso } from '@/base/clock';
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

/** Stored by place, so the order is fixed. Only the first two are ever set. */
export enum ReviewStatus {
  pending = 'pending',
  completed = 'completed',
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

  completeReview(level: MasteryLevel, seconds: number): void {
    this.preReviewScore ??= this.score;
    this.reviewDuration += seconds;
    const reviewHistory = [...this.reviewHistory, new ReviewRecord(level, clock.now(), seconds)];
    const score = masteryRules[level].scoreAfterReview;
    this._change({
      reviewHistory,
      baseScore: score,
      score,
      reviewStatus: ReviewStatus.completed,
      nextReviewTime: this._nextReviewAfter(reviewHistory.length, level),
    });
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
    const last = this.reviewHistory.at(-1);
    return last !== undefined && daysBetween(last.reviewDate, clock.now()) === 0;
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

  /**
   * A note reviewed before it was due moves on from its due time; one that the student didn't know has to come back soon,
   * whenever that was.
   */
  private _nextReviewAfter(reviews: number, level: MasteryLevel): Date {
    const step = this.reviewIntervals[reviews] ?? this.reviewIntervals.at(-1)!;
    const minutes = Math.round((step.toDuration() / 60) * masteryRules[level].intervalFactor);
    const now = clock.now().getTime();
    const isKnown = level === MasteryLevel.good || level === MasteryLevel.excellent;
    const start = isKnown ? Math.max(this.nextReviewTime.getTime(), now) : now;
    const time = new Date(start + minutes * 60_000);
    log(`📅 下次复习时间: ${localIso(time)}，间隔 ${minutes} 分钟 ${JSON.stringify(step.toJson())}`);
    return time;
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
