/*
 * Carries one question with its answer between the stored map form and the program. Defaults for
 * absent fields are filled in by the constructor, apart from the category, so fromJson and
 * copyWith both go through it. toJson writes the keys that fromJson reads, so a renamed key has to
 * change in both.
 */
import { clock, localIso } from '@/base/clock';
import { optional, readInteger, readMember, readText, readTime, type ValueMap } from './map_values';

/** The column holds the place, the map form the name. */
export enum QuestionCategory {
  /**
   * With the place kept in the column, the order of these two is part of the stored data: a new
   * one belongs at the end.
   */
  noteQuestion = 'noteQuestion',
  textFragmentQuestion = 'textFragmentQuestion',
}

export interface QuestionFields {
  id?: number | null;
  /** The first question of the thread; that one names itself. */
  parentId?: number | null;
  noteId: number;
  question: string;
  answer: string;
  createTime?: Date | null;
  updateTime?: Date | null;
  /** Name of the template that the model was asked with. */
  questionTemplate?: string | null;
  category: QuestionCategory;
}

/** A question about a note and the model's answer in Markdown. */
export class QuestionModel {
  readonly id: number | null;
  readonly parentId: number | null;
  readonly noteId: number;
  readonly question: string;
  readonly answer: string;
  readonly createTime: Date;
  readonly updateTime: Date;
  readonly questionTemplate: string | null;
  readonly category: QuestionCategory;

  constructor(fields: QuestionFields) {
    // One reading of the clock serves both times, so a question made without them gets a
    // createTime and an updateTime that are equal.
    const now = clock.now();
    this.id = fields.id ?? null;
    this.parentId = fields.parentId ?? null;
    this.noteId = fields.noteId;
    this.question = fields.question;
    this.answer = fields.answer;
    this.createTime = fields.createTime ?? now;
    this.updateTime = fields.updateTime ?? now;
    this.questionTemplate = fields.questionTemplate ?? null;
    this.category = fields.category;
  }

  /**
   * A map without a time gets the moment of reading, through the constructor, and one without a
   * category counts as textFragmentQuestion.
   */
  static fromJson(map: ValueMap): QuestionModel {
    return new QuestionModel({
      id: optional(map, 'id', readInteger),
      parentId: optional(map, 'parent_id', readInteger),
      noteId: readInteger(map, 'note_id'),
      question: readText(map, 'question'),
      answer: readText(map, 'answer'),
      createTime: optional(map, 'create_time', readTime),
      updateTime: optional(map, 'update_time', readTime),
      questionTemplate: optional(map, 'question_template', readText),
      category:
        optional(map, 'category', (from, key) => readMember(QuestionCategory, from, key)) ??
        QuestionCategory.textFragmentQuestion,
    });
  }

  toJson() {
    return {
      id: this.id,
      parent_id: this.parentId,
      note_id: this.noteId,
      question: this.question,
      answer: this.answer,
      create_time: localIso(this.createTime),
      update_time: localIso(this.updateTime),
      question_template: this.questionTemplate,
      category: this.category,
    };
  }

  /**
   * The spread hands the instance's own fields to the constructor, so a new field must be in
   * QuestionFields and assigned there, or the copy loses it. updateTime stands last to override
   * the old one, while createTime stays.
   */
  copyWith(changes: { category: QuestionCategory }): QuestionModel {
    return new QuestionModel({ ...this, ...changes, updateTime: clock.now() });
  }
}
