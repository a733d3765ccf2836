/*
 * Wraps the four kinds of supplement records as uniform list entries. The class of the record
 * decides the type, and type and record number together form the id.
 */
import { FlashcardModel } from '@/models/flashcard_model';
import { ImageContentModel } from '@/models/image_content_model';
import { InspirationModel } from '@/models/inspiration_model';
import type { QuestionModel } from '@/models/question_model';

/**
 * Each value equals its name, so a type also serves as a key in lookup tables and page arguments.
 */
export enum SupplementCardType {
  inspiration = 'inspiration',
  question = 'question',
  flashcard = 'flashcard',
  imageContent = 'imageContent',
}

export type SupplementRecord = InspirationModel | QuestionModel | FlashcardModel | ImageContentModel;

/** One entry of a note's mixed list of supplements. */
export class SupplementItem {
  readonly type: SupplementCardType;
  /** The same for the same stored record, however often it is read. */
  readonly id: string;

  constructor(readonly data: SupplementRecord) {
    this.type = typeOf(data);
    // Numbers may repeat between kinds, so the type goes in front.
    this.id = `${this.type}_${data.id}`;
  }

  get updateTime(): Date {
    return this.data.updateTime;
  }

  get createTime(): Date {
    return this.data.createTime;
  }
}

function typeOf(data: SupplementRecord): SupplementCardType {
  if (data instanceof InspirationModel) return SupplementCardType.inspiration;
  if (data instanceof FlashcardModel) return SupplementCardType.flashcard;
  if (data instanceof ImageContentModel) return SupplementCardType.imageContent;
  // Whatever matched no check counts as a question, including any kind added to the union without
  // a check.
  return SupplementCardType.question;
}
