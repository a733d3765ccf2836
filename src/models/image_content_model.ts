/*
 * Holds one recognised page as a record and turns it into a map and back. fromJson reads the
 * snake_case keys with readers that throw on a value of the wrong kind, the constructor fills in
 * what is missing, and toJson writes the same keys again. The subject tag alone can be set after
 * construction. It takes no part in either direction, so a round trip keeps its id but not the tag
 * itself.
 */
import { clock, localIso } from '@/base/clock';
import { optional, readInteger, readText, readTime, type ValueMap } from './map_values';
import type { TagModel } from './tag_model';

export interface ImageContentFields {
  id?: number | null;
  noteId: number;
  title: string;
  /** The text recognised on the page. */
  ocrText: string;
  /** The model's write-up of it, in Markdown. */
  organizedContent: string;
  imagePath?: string | null;
  subjectTagId?: number | null;
  subjectTag?: TagModel | null;
  createTime?: Date | null;
  updateTime?: Date | null;
}

/** A photographed page turned into text. */
export class ImageContentModel {
  readonly id: number | null;
  readonly noteId: number;
  readonly title: string;
  readonly ocrText: string;
  readonly organizedContent: string;
  readonly imagePath: string | null;
  readonly subjectTagId: number | null;
  /** Filled by the store after reading; never stored with the record. */
  subjectTag: TagModel | null;
  readonly createTime: Date;
  readonly updateTime: Date;

  constructor(fields: ImageContentFields) {
    // One reading of the clock serves both defaults, so a record made without times has createTime
    // equal to updateTime. Null counts as missing, as for a map without these keys.
    const now = clock.now();
    this.id = fields.id ?? null;
    this.noteId = fields.noteId;
    this.title = fields.title;
    this.ocrText = fields.ocrText;
    this.organizedContent = fields.organizedContent;
    this.imagePath = fields.imagePath ?? null;
    this.subjectTagId = fields.subjectTagId ?? null;
    this.subjectTag = fields.subjectTag ?? null;
    this.createTime = fields.createTime ?? now;
    this.updateTime = fields.updateTime ?? now;
  }

  static fromJson(map: ValueMap): ImageContentModel {
    // The note id and the three texts must be present or this throws. An empty text passes, since
    // only the type is checked.
    return new ImageContentModel({
      id: optional(map, 'id', readInteger),
      noteId: readInteger(map, 'note_id'),
      title: readText(map, 'title'),
      ocrText: readText(map, 'ocr_text'),
      organizedContent: readText(map, 'organized_content'),
      imagePath: optional(map, 'image_path', readText),
      subjectTagId: optional(map, 'subject_tag_id', readInteger),
      createTime: optional(map, 'create_time', readTime),
      updateTime: optional(map, 'update_time', readTime),
    });
  }

  toJson() {
    return {
      id: this.id,
      note_id: this.noteId,
      title: this.title,
      ocr_text: this.ocrText,
      organized_content: this.organizedContent,
      image_path: this.imagePath,
      subject_tag_id: this.subjectTagId,
      create_time: localIso(this.createTime),
      update_time: localIso(this.updateTime),
    };
  }
}
