/*
 * Holds one exam result and converts it to and from its stored map. fromMap and toMap must agree
 * on the keys, and the constructor turns absent optional fields into null. The helpers at the end
 * stand outside the class because other code needs them too: score targets read their full score
 * with the same default.
 */
import { localIso } from '@/base/clock';
import { type ExamType, ExamTypes } from './exam_type';
import { optional, readInteger, readNumber, readText, readTime, type ValueMap } from './map_values';

export interface ScoreFields {
  id?: number | null;
  subjectTagId: number;
  score: number;
  fullMarks: number;
  examDateTime: Date;
  examType: ExamType;
  remark?: string | null;
  createdAt?: Date | null;
  updatedAt?: Date | null;
}

/** What a student reached in one subject of one exam. */
export class ScoreModel {
  readonly id: number | null;
  readonly subjectTagId: number;
  readonly score: number;
  readonly fullMarks: number;
  readonly examDateTime: Date;
  readonly examType: ExamType;
  readonly remark: string | null;
  /** Set by the store, like the next one. */
  readonly createdAt: Date | null;
  readonly updatedAt: Date | null;

  constructor(fields: ScoreFields) {
    this.id = fields.id ?? null;
    this.subjectTagId = fields.subjectTagId;
    this.score = fields.score;
    this.fullMarks = fields.fullMarks;
    this.examDateTime = fields.examDateTime;
    this.examType = fields.examType;
    this.remark = fields.remark ?? null;
    this.createdAt = fields.createdAt ?? null;
    this.updatedAt = fields.updatedAt ?? null;
  }

  static fromMap(map: ValueMap): ScoreModel {
    return new ScoreModel({
      id: optional(map, 'id', readInteger),
      subjectTagId: readInteger(map, 'subject_tag_id'),
      score: readNumber(map, 'score'),
      fullMarks: readFullMarks(map),
      examDateTime: readTime(map, 'exam_date'),
      examType: ExamTypes.fromStored(map.exam_type),
      remark: optional(map, 'remark', readText),
      createdAt: optional(map, 'created_at', readTime),
      updatedAt: optional(map, 'updated_at', readTime),
    });
  }

  /**
   * The exam type is written as its place in ExamTypes.all, so the order of that list is part of
   * the stored data. A creation or update time that is still null stays null, as localIso is
   * called only for a real date.
   */
  toMap() {
    return {
      id: this.id,
      subject_tag_id: this.subjectTagId,
      score: this.score,
      full_score: this.fullMarks,
      exam_date: localIso(this.examDateTime),
      exam_type: ExamTypes.all.indexOf(this.examType),
      remark: this.remark,
      created_at: this.createdAt && localIso(this.createdAt),
      updated_at: this.updatedAt && localIso(this.updatedAt),
    };
  }

  /**
   * Later keys win, even when their value is undefined: { id: 7 } keeps createdAt, while { id: 7,
   * createdAt: undefined } clears it to null. Pass only what should change.
   */
  copyWith(changes: Pick<ScoreFields, 'id' | 'createdAt' | 'updatedAt'>): ScoreModel {
    return new ScoreModel({ ...this, ...changes });
  }

  /** Of the full score, from 0 to 100. */
  get percentage(): number {
    // Held within the range at both ends: 45 of 60 gives 75, while 130 of 120 gives 100 instead of
    // about 108.3.
    return Math.min(Math.max((this.score * 100) / this.fullMarks, 0), 100);
  }
}

/** A missing one stands for 100. */
export const readFullMarks = (map: ValueMap) => optional(map, 'full_score', readNumber) ?? 100;

/** As every score is written: "95.0", "87.25". */
export const formatScore = (score: number) => (Number.isInteger(score) ? score.toFixed(1) : String(score));
