import { log } from '@/base/log';
import { optional, readText, type ValueMap } from '@/models/map_values';
import { NoteAttachmentModel } from '@/models/note_attachment_model';
import { AttachmentReference, NoteModel } from '@/models/note_model';
import { TagModel } from '@/models/tag_model';
import type { DatabaseExecutor, SqlValue } from '@/platform/database/database';

/**
 * A note with its tags and references in one row: a further statement for each note, or for each page, costs more than
 * these look-ups.
 */
const completeNotes = `
  SELECT Note.*,
    (SELECT json_group_array(json_object(
      'id', Tag.id, 'name', Tag.name, 'category', Tag.category, 'updated_at', Tag.updated_at))
      FROM NoteTag JOIN Tag ON Tag.id = tag_id WHERE note_id = Note.id) AS tags,
    (SELECT json_group_array(json_object(
      'message_id', message_id, 'attachment_index', attachment_index, 'create_time', create_time))
      FROM NoteAttachmentRef WHERE note_id = Note.id) AS attachment_refs
  FROM Note`;

/** The rest of the statement may read `Note` only. Direct attachments are left out. */
export async function readNotes(
  database: DatabaseExecutor,
  rest: string,
  args: readonly SqlValue[],
): Promise<NoteModel[]> {
  const rows = await database.rawQuery(`${completeNotes} ${rest}`, args);
  return rows.map((row) =>
    NoteModel.fromMap(row, {
      tags: readList(row, 'tags').map(TagModel.fromMap),
      attachmentRefs: readList(row, 'attachment_refs').map(AttachmentReference.fromMap),
    }),
  );
}

/** With its direct attachments: their paths, not their bytes. */
export async function readNote(database: DatabaseExecutor, id: number): Promise<NoteModel | null> {
  const [notes, directAttachments] = await Promise.all([
    readNotes(database, 'WHERE id = ?', [id]),
    readDirectAttachments(database, id),
  ]);
  return notes[0] ? new NoteModel({ ...notes[0], directAttachments }) : null;
}

/** A note opens without its attachments when these cannot be read. */
export async function readDirectAttachments(
  database: DatabaseExecutor,
  noteId: number,
): Promise<NoteAttachmentModel[]> {
  try {
    const rows = await database.query('NoteAttachment', { where: 'noteId = ?', whereArgs: [noteId] });
    return rows.map(NoteAttachmentModel.fromJson);
  } catch (error) {
    log('获取笔记附件失败: ', error);
    return [];
  }
}

export interface NoteFilter {
  /** Notes carry all of these tags, and at least one of these keywords. */
  tagIds?: readonly number[] | null;
  keywords?: readonly string[] | null;
  isArchived?: boolean | null;
  isFavorite?: boolean | null;
}

export interface NotePage extends NoteFilter {
  limit?: number;
  offset?: number;
  /** "title", "createTime" or, in every other case, the time of the last change. Pinned notes always come first. */
  orderBy?: string | null;
  ascending?: boolean;
}

export async function readPageIds(database: DatabaseExecutor, page: NotePage): Promise<number[]> {
  const { sql, args } = idsOfPage(page);
  return (await database.rawQuery(sql, args)).map((row) => row.id as number);
}

export function readNotePage(database: DatabaseExecutor, page: NotePage): Promise<NoteModel[]> {
  const { sql, args, order } = idsOfPage(page);
  return readNotes(database, `JOIN (${sql}) USING (id) ${order}`, args);
}

/**
 * A page is chosen by ids alone, from the indexes; whole notes are read for that page only. Equal times are told apart
 * by the id, so that no note stands on two pages.
 */
function idsOfPage(page: NotePage) {
  const { sql, args } = filterCondition(page);
  const field = page.orderBy === 'title' ? 'title' : page.orderBy === 'createTime' ? 'create_time' : 'update_time';
  const direction = page.ascending ? 'ASC' : 'DESC';
  const order = `ORDER BY is_pinned DESC, ${field} ${direction}, id ${direction}`;
  return {
    sql: `SELECT id FROM Note WHERE ${sql} ${order} LIMIT ? OFFSET ?`,
    args: [...args, page.limit ?? -1, page.offset ?? 0],
    order,
  };
}

function filterCondition({ tagIds, keywords, isArchived, isFavorite }: NoteFilter) {
  const conditions = ['is_draft = 0'];
  const args: SqlValue[] = [];
  for (const id of tagIds ?? []) {
    conditions.push('id IN (SELECT note_id FROM NoteTag WHERE tag_id = ?)');
    args.push(id);
  }
  if (typeof isArchived === 'boolean') conditions.push(`is_archived = ${isArchived ? 1 : 0}`);
  if (typeof isFavorite === 'boolean') conditions.push(`is_favorite = ${isFavorite ? 1 : 0}`);
  if (keywords?.length) {
    conditions.push(`(${keywords.map(() => hasKeyword).join(' OR ')})`);
    args.push(...keywords.map(keywordPattern));
  }
  return { sql: conditions.join(' AND '), args };
}

/** Takes a `keywordPattern`. */
export const hasKeyword = "keywords LIKE ? ESCAPE '\\'";

/** Finds a whole keyword as it stands in the stored list, whatever characters it has. */
export function keywordPattern(keyword: string): string {
  return `%${JSON.stringify(keyword).replace(/[\\%_]/g, '\\$&')}%`;
}

export interface SearchScope {
  searchTitle?: boolean;
  searchContent?: boolean;
  searchKeywords?: boolean;
  searchTags?: boolean;
}

/** The 50 notes changed last that hold one of the terms; without any scope, the 50 notes changed last. */
export function searchForTerms(
  database: DatabaseExecutor,
  terms: readonly string[],
  scope: SearchScope,
): Promise<NoteModel[]> {
  const conditions: string[] = [];
  const args: SqlValue[] = [];
  const addTerms = (column: string, texts: readonly string[]) => {
    const tests = texts.map((text) => {
      // Wildcards and the case of Latin letters are LIKE's matter; all other texts are found twice as fast without it.
      const isPlain = !/[a-z%_]/i.test(text);
      args.push(isPlain ? text : `%${text}%`);
      return isPlain ? `instr(${column}, ?)` : `${column} LIKE ?`;
    });
    return tests.join(' OR ');
  };
  // The contents come last: they are read only where nothing shorter matches.
  if (scope.searchTitle) conditions.push(addTerms('title', terms));
  // A keyword is found by its beginning: the stored list has a quotation mark before it.
  const beginnings = terms.map((term) => JSON.stringify(term).slice(0, -1));
  if (scope.searchKeywords) conditions.push(addTerms('keywords', beginnings));
  if (scope.searchTags) {
    const tags = `SELECT id FROM Tag WHERE ${addTerms('name', terms)}`;
    conditions.push(`id IN (SELECT note_id FROM NoteTag WHERE tag_id IN (${tags}))`);
  }
  if (scope.searchContent) conditions.push(addTerms('content', terms));
  const matches = conditions.length > 0 ? `AND (${conditions.join(' OR ')})` : '';
  return readNotes(database, `WHERE is_draft = 0 ${matches} ORDER BY update_time DESC LIMIT 50`, args);
}

function readList(row: ValueMap, key: string): ValueMap[] {
  return JSON.parse(optional(row, key, readText) ?? '[]') as ValueMap[];
}
