/*
 * Models a note as an unchanging value and converts it between its database row, JSON and edited
 * copies. A row supplies the note's own columns, while tags, attachments and the readable text are
 * handed to `fromMap` separately and don't go back through `toMap`. Reading is strict about
 * required columns but lenient about keywords and format, which have fallbacks. Edits go through
 * `copyWith`, which also drops the readable text once the content is given anew.
 */
import { localIso } from '@/base/clock';
import { optional, readEntries, readInteger, readText, readTime, textOf, type ValueMap } from './map_values';
import type { NoteAttachmentModel } from './note_attachment_model';
import type { TagModel } from './tag_model';

/** What the content of a note is written in; rich text is the editor's Delta operations as JSON text. */
export enum NoteFormat {
  plainText = 'plainText',
  markdown = 'markdown',
  richText = 'richText',
  mixed = 'mixed',
}

/**
 * Stands before the format's name in rows only; `toJson` writes the bare name. Changing it would
 * make stored formats read as plain text.
 */
const formatPrefix = 'NoteFormat.';

/** Points to one attachment of a chat message. */
export class AttachmentReference {
  constructor(
    readonly messageId: string,
    readonly attachmentIndex: number,
    readonly createTime: Date,
  ) {}

  /**
   * Reads the snake case names of a row, whereas `toJson` writes camel case, so the output of one
   * is no input for the other.
   */
  static fromMap(row: ValueMap): AttachmentReference {
    return new AttachmentReference(
      readText(row, 'message_id'),
      readInteger(row, 'attachment_index'),
      readTime(row, 'create_time'),
    );
  }

  toJson() {
    return {
      messageId: this.messageId,
      attachmentIndex: this.attachmentIndex,
      createTime: localIso(this.createTime),
    };
  }
}

/** What a note's row does not hold. */
export interface NoteParts {
  /**
   * Lists left out here become empty ones in the note.
   */
  tags?: readonly TagModel[];
  attachmentRefs?: readonly AttachmentReference[];
  directAttachments?: readonly NoteAttachmentModel[];
  /** The content as a student reads it. The store keeps it; null where it doesn't have it yet. */
  plainText?: string | null;
}

export interface NoteFields extends NoteParts {
  id?: number | null;
  title: string;
  content: string;
  summary?: string | null;
  keywords?: readonly string[];
  createTime: Date;
  updateTime: Date;
  sourceMessageId?: string | null;
  format?: NoteFormat;
  isArchived?: boolean;
  isFavorite?: boolean;
  isPinned?: boolean;
  isDraft?: boolean;
}

/**
 * What an edit may touch. The id, creation time, format, source message and attachments are not
 * among it, and neither is `plainText`, which follows from the content.
 */
export type NoteChanges = Partial<
  Pick<
    NoteFields,
    | 'title'
    | 'content'
    | 'summary'
    | 'keywords'
    | 'tags'
    | 'updateTime'
    | 'isArchived'
    | 'isFavorite'
    | 'isPinned'
    | 'isDraft'
  >
>;

/**
 * Fields are set once in the constructor, so a change means a new note made by `copyWith`.
 */
export class NoteModel {
  readonly id: number | null;
  readonly title: string;
  readonly content: string;
  readonly summary: string | null;
  readonly keywords: readonly string[];
  readonly createTime: Date;
  readonly updateTime: Date;
  readonly tags: readonly TagModel[];
  readonly attachmentRefs: readonly AttachmentReference[];
  readonly directAttachments: readonly NoteAttachmentModel[];
  readonly plainText: string | null;
  readonly sourceMessageId: string | null;
  readonly format: NoteFormat;
  readonly isArchived: boolean;
  readonly isFavorite: boolean;
  readonly isPinned: boolean;
  /** Its making is not finished. Only the stored name calls it that: a draft is what the student has not saved. */
  readonly isDraft: boolean;

  /**
   * Title, content and both times must be given; they have no default, not even the current time.
   */
  constructor(fields: NoteFields) {
    this.id = fields.id ?? null;
    this.title = fields.title;
    this.content = fields.content;
    this.summary = fields.summary ?? null;
    this.keywords = fields.keywords ?? [];
    this.createTime = fields.createTime;
    this.updateTime = fields.updateTime;
    this.tags = fields.tags ?? [];
    this.attachmentRefs = fields.attachmentRefs ?? [];
    this.directAttachments = fields.directAttachments ?? [];
    this.plainText = fields.plainText ?? null;
    this.sourceMessageId = fields.sourceMessageId ?? null;
    this.format = fields.format ?? NoteFormat.plainText;
    this.isArchived = fields.isArchived ?? false;
    this.isFavorite = fields.isFavorite ?? false;
    this.isPinned = fields.isPinned ?? false;
    this.isDraft = fields.isDraft ?? false;
  }

  /**
   * Throws when a required column is null or unreadable. `is_archived` and `is_favorite` are
   * required, while a null in `is_pinned` or `is_draft` reads as false.
   */
  static fromMap(row: ValueMap, parts: NoteParts = {}): NoteModel {
    return new NoteModel({
      id: optional(row, 'id', readInteger),
      title: readText(row, 'title'),
      content: readText(row, 'content'),
      summary: optional(row, 'summary', readText),
      keywords: readKeywords(row),
      createTime: readTime(row, 'create_time'),
      updateTime: readTime(row, 'update_time'),
      sourceMessageId: optional(row, 'source_message_id', readText),
      format: readNoteFormat(row),
      isArchived: readInteger(row, 'is_archived') === 1,
      isFavorite: readInteger(row, 'is_favorite') === 1,
      isPinned: optional(row, 'is_pinned', readInteger) === 1,
      isDraft: optional(row, 'is_draft', readInteger) === 1,
      // Named one by one: spreading them in took five times as long as all the rest.
      tags: parts.tags,
      attachmentRefs: parts.attachmentRefs,
      directAttachments: parts.directAttachments,
      plainText: parts.plainText,
    });
  }

  /** The note's own row, without an id for a new note. */
  toMap(): Record<string, string | number | null> {
    // Keywords become JSON text, which `readKeywords` can read back even when one contains a comma
    // or a quote.
    return {
      ...(this.id !== null && { id: this.id }),
      title: this.title,
      content: this.content,
      summary: this.summary,
      keywords: JSON.stringify(this.keywords),
      create_time: localIso(this.createTime),
      update_time: localIso(this.updateTime),
      source_message_id: this.sourceMessageId,
      format: formatPrefix + this.format,
      is_archived: this.isArchived ? 1 : 0,
      is_favorite: this.isFavorite ? 1 : 0,
      is_pinned: this.isPinned ? 1 : 0,
      is_draft: this.isDraft ? 1 : 0,
    };
  }

  /**
   * Differs from the row in that the id is present even when null, keywords stay a list and flags
   * are booleans. Tags and attachment references are included; direct attachments and the readable
   * text are not.
   */
  toJson() {
    return {
      id: this.id,
      title: this.title,
      content: this.content,
      summary: this.summary,
      keywords: this.keywords,
      create_time: localIso(this.createTime),
      update_time: localIso(this.updateTime),
      tags: this.tags.map((tag) => tag.toJson()),
      attachments: this.attachmentRefs.map((reference) => reference.toJson()),
      source_message_id: this.sourceMessageId,
      format: this.format,
      is_archived: this.isArchived,
      is_favorite: this.isFavorite,
      is_pinned: this.isPinned,
      is_draft: this.isDraft,
    };
  }

  /** A field left out or undefined keeps its value; null clears the summary. */
  copyWith(changes: NoteChanges): NoteModel {
    // An undefined value has to go before the spread below, where it would overwrite the old one:
    // an undefined summary would end up as null, and an undefined title would stay undefined.
    const given = Object.fromEntries(Object.entries(changes).filter(([, value]) => value !== undefined));
    // The readable text belongs to the old content. It is dropped whenever content is given,
    // without comparing the two, and null marks it as not there yet.
    const plainText = 'content' in given ? null : this.plainText;
    // The order matters: given changes come last so that they win over the note's own fields.
    return new NoteModel({ ...this, plainText, ...given });
  }
}

/** Where their text is no JSON, they stand between its commas. */
export const readKeywords = (row: ValueMap): string[] => readEntries(row, 'keywords', textOf, splitKeywords);

/**
 * Strips spaces, quotes and the list's brackets from the ends of each piece and drops empty
 * pieces. The text [algebra, "limits",] is no valid JSON and gives algebra and limits; an empty
 * text gives no keywords.
 */
const splitKeywords = (text: string): string[] =>
  text
    .split(',')
    .map((keyword) => keyword.replace(/^[\s["]+|[\s\]"]+$/g, ''))
    .filter((keyword) => keyword !== '');

/**
 * Doesn't throw: a missing value, one that is no text, one without the prefix and an unknown name
 * all read as plain text.
 */
export function readNoteFormat(row: ValueMap): NoteFormat {
  const stored = row.format;
  if (typeof stored !== 'string' || !stored.startsWith(formatPrefix)) return NoteFormat.plainText;
  const name = stored.slice(formatPrefix.length);
  // Compares with the known names instead of casting, so 'NoteFormat.richText' is cut to
  // 'richText' and found, while 'NoteFormat.other' is not.
  return Object.values(NoteFormat).find((format) => format === name) ?? NoteFormat.plainText;
}
