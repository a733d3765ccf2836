/*
 * Describes a score to aim for and reads it from its stored row. The interface and the constant
 * share one name, one as a type and the other as a value, so a single import brings both.
 */
import { type ExamType, ExamTypes } from './exam_type';
import { optional, readInteger, readNumber, readText, readTime, type ValueMap } from './map_values';
import { readFullMarks } from './score_model';

/** A score that a student wants to reach. */
export interface ScoreTargetModel {
  readonly id: number | null;
  readonly subjectTagId: number;
  readonly targetScore: number;
  readonly fullMarks: number;
  readonly targetDate: Date;
  readonly examType: ExamType;
  readonly remark: string | null;
  readonly isCompleted: boolean;
  readonly completedAt: Date | null;
  readonly createdAt: Date | null;
  readonly updatedAt: Date | null;
}

export const ScoreTargetModel = {
  // Without a stored full score the target is out of 100, as for exam results. Completion is
  // stored as a number: 1 means reached, and anything else, even true or a missing value, reads as
  // not completed.
  fromMap: (map: ValueMap): ScoreTargetModel => ({
    id: optional(map, 'id', readInteger),
    subjectTagId: readInteger(map, 'subject_tag_id'),
    targetScore: readNumber(map, 'target_score'),
    fullMarks: readFullMarks(map),
    targetDate: readTime(map, 'target_date'),
    examType: ExamTypes.fromStored(map.exam_type),
    remark: optional(map, 'remark', readText),
    isCompleted: map.is_completed === 1,
    completedAt: optional(map, 'completed_at', readTime),
    createdAt: optional(map, 'created_at', readTime),
    updatedAt: optional(map, 'updated_at', readTime),
  }),
};
