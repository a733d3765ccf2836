import { daysBetween, localIso, startOfDay } from '@/base/clock';
import { harmlessLead } from './future_dates';
import { optional, readInteger, readMember, readTime, type ValueMap } from './map_values';
import { MasteryLevel, masteryRules } from './mastery';

export const secondsPerDay = 86_400;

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
    /** Asked for though the note was done. It stands beside the rating before it; any other one would correct that. */
    readonly isExtra = false,
  ) {}

  static fromJson(map: ValueMap): ReviewRecord {
    return new ReviewRecord(
      readMember(MasteryLevel, map, 'masteryLevel'),
      readTime(map, 'review_date'),
      optional(map, 'duration', readInteger) ?? 0,
      map.isExtra === true,
    );
  }

  at(reviewDate: Date, isExtra: boolean): ReviewRecord {
    return new ReviewRecord(this.masteryLevel, reviewDate, this.duration, isExtra);
  }

  toJson() {
    const { masteryLevel, reviewDate, duration, isExtra } = this;
    return { masteryLevel, review_date: localIso(reviewDate), duration, ...(isExtra && { isExtra }) };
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
 * counts in place of the first. An extra review minutes later can't tell how long the note will be remembered: it may
 * bring the note sooner, not later.
 */
export function followReviews(history: readonly ReviewRecord[], ladder: readonly ReviewInterval[]): ReviewProgress {
  const start: ReviewProgress = { steps: [], lastReview: null, due: null };
  let beforeLast = start;
  let progress = start;
  for (const review of history) {
    const isCorrection = !review.isExtra && isDoneAt(review.reviewDate, progress.due, progress.lastReview);
    if (!isCorrection) beforeLast = progress;
    progress = progressAfter(beforeLast, review, ladder);
  }
  return progress;
}

function progressAfter(
  { steps, lastReview, due }: ReviewProgress,
  review: ReviewRecord,
  ladder: readonly ReviewInterval[],
): ReviewProgress {
  const { reviewDate, masteryLevel, isExtra } = review;
  const isPractice = due !== null && !isDueAt(reviewDate, due, lastReview);
  const firstDay = ladder.findIndex((step) => step.toDuration() >= secondsPerDay);
  const highest = masteryLevel === MasteryLevel.poor && firstDay >= 0 ? firstDay : ladder.length;
  const climbed = (isPractice ? steps : [...steps, { review, due }]).slice(0, highest);
  const minutes = Math.round(
    (stepAt(ladder, climbed.length).toDuration() / 60) * masteryRules[masteryLevel].intervalFactor,
  );
  const longest = isExtra && due && lastReview ? due.getTime() - lastReview.getTime() : Number.POSITIVE_INFINITY;
  const distance = Math.min(minutes * 60_000, longest);
  return { steps: climbed, lastReview: reviewDate, due: new Date(reviewDate.getTime() + distance) };
}

/** Beyond its end the ladder goes on with its last step. */
export const stepAt = (ladder: readonly ReviewInterval[], index: number): ReviewInterval =>
  ladder[index] ?? ladder.at(-1)!;

/** For so long midnight changes nothing for a student who is still up. */
const lateEvening = 6 * 3_600_000;

function isRecentAt(now: Date, moment: Date | null): boolean {
  if (!moment) return false;
  const passed = now.getTime() - moment.getTime();
  return daysBetween(moment, now) === 0 || (passed < lateEvening && passed > -harmlessLead);
}

/**
 * What was reviewed or planned today waits for its time. Anything else is due on its whole day: who studies at eight
 * each evening would otherwise meet every note a day late.
 */
export const isDueAt = (now: Date, due: Date, lastTouch: Date | null): boolean =>
  (isRecentAt(now, lastTouch) ? due : startOfDay(due)) <= now;

export const isDoneAt = (now: Date, due: Date | null, lastReview: Date | null): boolean =>
  due !== null && isRecentAt(now, lastReview) && !isDueAt(now, due, lastReview);
