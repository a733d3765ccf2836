/*
 * Keeps one idea and the ids of the notes that it refers to, and converts it to a map and back.
 * The ids are absent from both fromJson and toJson, so whoever stores or loads an idea has to
 * carry them separately. All fields are fixed after construction, but the list of ids can still
 * grow in place when the content is searched for references.
 */
import { clock, localIso } from '@/base/clock';
import { log } from '@/base/log';
import { optional, readInteger, readMember, readText, readTime, type ValueMap } from './map_values';

/** The column holds the place, the map form the name. */
export enum InspirationCategory {
  /**
   * The order of the members matters as much as their names: a stored place would point to another
   * category if one were inserted before it.
   */
  noteIdea = 'noteIdea',
  textFragmentIdea = 'textFragmentIdea',
}

export interface InspirationFields {
  category: InspirationCategory;
  id?: number | null;
  noteId: number;
  content: string;
  createTime?: Date | null;
  updateTime?: Date | null;
  referencedNoteIds?: readonly number[];
}

/** An idea that the student wrote on a note. */
export class InspirationModel {
  readonly category: InspirationCategory;
  readonly id: number | null;
  readonly noteId: number;
  readonly content: string;
  readonly createTime: Date;
  readonly updateTime: Date;
  readonly referencedNoteIds: number[];

  constructor(fields: InspirationFields) {
    const now = clock.now();
    this.category = fields.category;
    this.id = fields.id ?? null;
    this.noteId = fields.noteId;
    this.content = fields.content;
    this.createTime = fields.createTime ?? now;
    this.updateTime = fields.updateTime ?? now;
    // Copied because extractReferencedNotesFromContent pushes into this list. Without the copy, an
    // idea made by copyWith would share its ids with the one it came from.
    this.referencedNoteIds = [...(fields.referencedNoteIds ?? [])];
  }

  /** The referenced notes stand in a column of their own, which the store reads. */
  static fromJson(map: ValueMap): InspirationModel {
    // A missing or null category becomes textFragmentIdea, while an unknown name throws in
    // readMember.
    return new InspirationModel({
      category:
        optional(map, 'category', (from, key) => readMember(InspirationCategory, from, key)) ??
        InspirationCategory.textFragmentIdea,
      id: optional(map, 'id', readInteger),
      noteId: readInteger(map, 'note_id'),
      content: readText(map, 'content'),
      createTime: optional(map, 'create_time', readTime),
      updateTime: optional(map, 'update_time', readTime),
    });
  }

  toJson() {
    return {
      category: this.category,
      id: this.id,
      note_id: this.noteId,
      content: this.content,
      create_time: localIso(this.createTime),
      update_time: localIso(this.updateTime),
    };
  }

  copyWith(
    changes: Partial<Pick<InspirationFields, 'category' | 'content' | 'referencedNoteIds' | 'updateTime'>>,
  ): InspirationModel {
    // The update time is carried over unless the caller passes a new one. An empty content
    // replaces the old one, since only null and undefined fall back.
    return new InspirationModel({
      ...this,
      category: changes.category ?? this.category,
      content: changes.content ?? this.content,
      referencedNoteIds: changes.referencedNoteIds ?? this.referencedNoteIds,
      updateTime: changes.updateTime ?? this.updateTime,
    });
  }

  /** Adds the notes that the text names as "@title#id". Notes no longer named stay listed. */
  extractReferencedNotesFromContent(): void {
    // Each piece but the last is followed by a "#", so the next piece must begin with the id.
    // "看@力学#12。" splits into "看@力学" and "12。", which gives 12. Without a character after "@", or
    // without leading digits, nothing is added.
    const pieces = this.content.split('#');
    for (const [index, title] of pieces.slice(0, -1).entries()) {
      const digits = /@./s.test(title) && /^\d+/.exec(pieces[index + 1]!)?.[0];
      if (!digits) continue;
      const id = Number(digits);
      if (!Number.isSafeInteger(id)) log(`无法解析笔记ID: ${digits}`);
      else if (!this.referencedNoteIds.includes(id)) this.referencedNoteIds.push(id);
    }
  }
}
