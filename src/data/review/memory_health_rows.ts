/*
 * Translates a memory health record into its database row and back. Times become milliseconds, and
 * intervals and history become JSON text. On the way back, a missing score or time makes the whole
 * row fail, while damaged history, intervals, status or duration are logged and replaced by a
 * fallback.
 */
import { log } from '@/base/log';
import { indexOfMember, memberAt, optional, readInteger, readNumber, type ValueMap } from '@/models/map_values';
import { masteryRules } from '@/models/mastery';
import { MemoryHealth, ReviewStatus } from '@/models/memory_health';
import { defaultReviewIntervals, ReviewInterval, ReviewRecord } from '@/models/review_ladder';
import type { Row } from '@/platform/database/database';

/** Nearly every row holds it, so it is neither read nor written anew for each. */
const defaultIntervalsText = JSON.stringify(defaultReviewIntervals.map((interval) => interval.toJson()));

/**
 * The batch insert takes its column names from the first row and the values by position, so all
 * rows need the same keys in the same order. The score written is the base score, not the one that
 * sinks from day to day.
 */
export function writeMemoryHealth(health: MemoryHealth): Row {
  return {
    note_id: health.noteId,
    score: health.baseScore,
    first_learned_at: health.firstLearnedAt.getTime(),
    next_review_time: health.nextReviewTime.getTime(),
    review_priority: health.reviewPriority,
    review_intervals: writeIntervals(health.reviewIntervals),
    review_history: JSON.stringify(health.reviewHistory.map((record) => record.toJson())),
    review_status: indexOfMember(ReviewStatus, health.reviewStatus),
    pre_review_score: health.preReviewScore,
    review_duration: health.reviewDuration,
  };
}

/** Fails only when the row lacks what nobody can guess: the note, the score and the two times. */
export function readMemoryHealth(row: Row): MemoryHealth {
  // Comes first because the score depends on it: with a last review rated good, a stored 50 is
  // read as 80.
  const reviewHistory = readHistory(row.review_history as string | null);
  const last = reviewHistory.at(-1);
  // Read even if the last review overrules it, so an unreadable score fails the row in either
  // case.
  const storedScore = readNumber(row, 'score');
  const health = new MemoryHealth(readInteger(row, 'note_id'), {
    // Earlier versions lowered the stored score day by day.
    initialScore: last ? masteryRules[last.masteryLevel].scoreAfterReview : storedScore,
    firstLearnedAt: new Date(readInteger(row, 'first_learned_at')),
    nextReviewTime: new Date(readInteger(row, 'next_review_time')),
    initialStatus: attempt('解析复习状态失败: ', null, () =>
      memberAt(ReviewStatus, optional(row, 'review_status', readInteger)),
    ),
    reviewHistory,
  });
  health.reviewPriority = optional(row, 'review_priority', readInteger) ?? 0;
  health.reviewIntervals = readIntervals(row.review_intervals as string | null);
  // Null also protects the column: when the record is saved again, COALESCE leaves the stored
  // value as it is.
  health.preReviewScore = attempt('解析复习前分数失败: ', null, () => optional(row, 'pre_review_score', readNumber));
  health.reviewDuration = attempt('解析复习时长失败: ', 0, () => optional(row, 'review_duration', readInteger) ?? 0);
  return health;
}

/** The records before one that cannot be read are kept. */
function readHistory(text: string | null): ReviewRecord[] {
  // Filled from outside the callback, so what was pushed before an error survives it.
  const records: ReviewRecord[] = [];
  attempt('解析复习历史记录失败: ', null, () => {
    for (const entry of JSON.parse(text ?? '[]') as ValueMap[]) records.push(ReviewRecord.fromJson(entry));
  });
  return records;
}

/**
 * Compares by identity. An equal copy of the defaults is merely serialised anew, with the same
 * text as result.
 */
const writeIntervals = (intervals: readonly ReviewInterval[]) =>
  intervals === defaultReviewIntervals
    ? defaultIntervalsText
    : JSON.stringify(intervals.map((interval) => interval.toJson()));

function readIntervals(text: string | null): readonly ReviewInterval[] {
  // Returning the shared list itself lets the next write recognise it without serialising.
  if (text === defaultIntervalsText) return defaultReviewIntervals;
  return attempt('解析复习间隔失败: ', defaultReviewIntervals, () => {
    const entries: unknown = JSON.parse(text ?? '[]');
    // Only the first entry is examined: '[5, 30]' fails here and gives the defaults. Null needs
    // its own check because its typeof is 'object' too.
    const isLadder = Array.isArray(entries) && typeof entries[0] === 'object' && entries[0] !== null;
    return isLadder ? (entries as ValueMap[]).map(ReviewInterval.fromJson) : defaultReviewIntervals;
  });
}

/**
 * For synchronous reads only; the rejection of a returned promise would slip past this catch.
 */
function attempt<T>(failure: string, fallback: T, read: () => T): T {
  try {
    return read();
  } catch (error) {
    log(failure, error);
    return fallback;
  }
}
