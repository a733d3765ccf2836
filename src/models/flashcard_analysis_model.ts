/*
 * One analysis of a flashcard is held here as an unchangeable object and converted to and from a
 * map with snake_case keys. `fromJson` passes what it reads through the constructor, so the
 * defaults for a missing id or time are set in one place.
 */
import { clock, localIso } from '@/base/clock';
import { indexOfMember, memberAt, optional, readInteger, readText, readTime, type ValueMap } from './map_values';

/** Stored by place, so the order is fixed. */
export enum AnalysisType {
  /**
   * Also the fallback in `fromJson` when `memberAt` finds no member for the stored value.
   */
  solutionAnalysis = 'solutionAnalysis',
  mistakeAnalysis = 'mistakeAnalysis',
}

export interface FlashcardAnalysisFields {
  id?: number | null;
  flashcardId: number;
  noteId: number;
  type: AnalysisType;
  /** Markdown that the model wrote. */
  content: string;
  createTime?: Date | null;
  updateTime?: Date | null;
}

export class FlashcardAnalysisModel {
  readonly id: number | null;
  readonly flashcardId: number;
  readonly noteId: number;
  readonly type: AnalysisType;
  readonly content: string;
  readonly createTime: Date;
  readonly updateTime: Date;

  constructor(fields: FlashcardAnalysisFields) {
    // Read once, so that a new analysis without times gets exactly the same moment for both.
    const now = clock.now();
    // Null and undefined both end as null, so readers of `id` need to check for one value only.
    this.id = fields.id ?? null;
    this.flashcardId = fields.flashcardId;
    this.noteId = fields.noteId;
    this.type = fields.type;
    this.content = fields.content;
    this.createTime = fields.createTime ?? now;
    this.updateTime = fields.updateTime ?? now;
  }

  static fromJson(map: ValueMap): FlashcardAnalysisModel {
    return new FlashcardAnalysisModel({
      id: optional(map, 'id', readInteger),
      flashcardId: readInteger(map, 'flashcard_id'),
      noteId: readInteger(map, 'note_id'),
      type: memberAt(AnalysisType, map.type) ?? AnalysisType.solutionAnalysis,
      content: readText(map, 'content'),
      createTime: optional(map, 'create_time', readTime),
      updateTime: optional(map, 'update_time', readTime),
    });
  }

  /**
   * The type goes out as its place in the enum, the counterpart of `memberAt` in `fromJson`, and
   * the times as text from `localIso`.
   */
  toJson() {
    return {
      id: this.id,
      flashcard_id: this.flashcardId,
      note_id: this.noteId,
      type: indexOfMember(AnalysisType, this.type),
      content: this.content,
      create_time: localIso(this.createTime),
      update_time: localIso(this.updateTime),
    };
  }
}
