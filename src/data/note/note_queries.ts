import { log } from '@/base/log';
import { optional, readText, type ValueMap } from '@/models/map_values';
import { NoteAttachmentModel } from '@/models/note_attachment_model';
import { AttachmentReference, NoteModel } from '@/models/note_model';
import { TagModel } from '@/models/tag_model';
import { inTitleOrder } from '@/models/title_order';
import type { DatabaseExecutor, Row, SqlValue } from '@/platform/database/database';
import { allOf, anyOf, type Condition, holdsTerm } from '../conditions';
import { readRows } from '../read_rows';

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
      FROM NoteAttachmentRef WHERE note_id = Note.id) AS attachment_refs,
    (SELECT text FROM NoteText WHERE note_id = Note.id) AS plain_text
  FROM Note`;

/** The rest of the statement may read `Note` only. Direct attachments are left out. */
export async function readNotes(
  database: DatabaseExecutor,
  rest: string,
  args: readonly SqlValue[],
): Promise<NoteModel[]> {
  return readRows('Note', await readNoteRows(database, rest, args), noteOf);
}

/** What `noteOf` makes a note of. */
export function readNoteRows(database: DatabaseExecutor, rest: string, args: readonly SqlValue[]): Promise<Row[]> {
  return database.rawQuery(`${completeNotes} ${rest}`, args);
}

/**
 * With the paths of its direct attachments, where these can be read. Null only when there is no such note: a damaged one
 * is not gone, so reading it fails.
 */
export async function readNote(database: DatabaseExecutor, id: number): Promise<NoteModel | null> {
  const [[row], directAttachments] = await Promise.all([
    readNoteRows(database, 'WHERE id = ?', [id]),
    readDirectAttachments(database, id).catch((error) => {
      log('获取笔记附件失败: ', error);
      return [];
    }),
  ]);
  return row ? new NoteModel({ ...noteOf(row), directAttachments }) : null;
}

export function noteOf(row: Row): NoteModel {
  return NoteModel.fromMap(row, {
    tags: tagsOf(row),
    attachmentRefs: readRows('NoteAttachmentRef', readList(row, 'attachment_refs'), AttachmentReference.fromMap),
    plainText: row.plain_text as string | null,
  });
}

export const tagsOf = (row: Row): TagModel[] => readRows('Tag', readList(row, 'tags'), TagModel.fromMap);

export async function readDirectAttachments(
  database: DatabaseExecutor,
  noteId: number,
): Promise<NoteAttachmentModel[]> {
  const rows = await database.query('NoteAttachment', { where: 'noteId = ?', whereArgs: [noteId] });
  return readRows('NoteAttachment', rows, NoteAttachmentModel.fromJson);
}

interface NoteFilter {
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
  if (page.orderBy === 'title') return readIdsByTitle(database, page);
  const { sql, args } = idsOfPage(page);
  return (await database.rawQuery(sql, args)).map((row) => row.id as number);
}

export async function readNotePage(database: DatabaseExecutor, page: NotePage): Promise<NoteModel[]> {
  if (page.orderBy === 'title') {
    const ids = JSON.stringify(await readIdsByTitle(database, page));
    return readNotes(database, 'JOIN (SELECT value AS id, key AS place FROM json_each(?)) USING (id) ORDER BY place', [
      ids,
    ]);
  }
  const { sql, args, order } = idsOfPage(page);
  return readNotes(database, `JOIN (${sql}) USING (id) ${order}`, args);
}

interface TitleEntry {
  readonly id: number;
  readonly title: string;
  readonly isPinned: number;
}

/** The titles that were put in order last, as they were read. The next page of the list mostly meets the same. */
let sorted: { titles: string; entries: readonly TitleEntry[] } = { titles: '[]', entries: [] };

/** SQLite knows no pinyin, so all titles are put in order here. Ten thousand come faster as one text than as rows. */
async function readIdsByTitle(database: DatabaseExecutor, page: NotePage): Promise<number[]> {
  const { sql, args } = filterCondition(page);
  const [row] = await database.rawQuery(
    `SELECT json_group_array(json_object('id', id, 'title', title, 'isPinned', is_pinned)) AS titles
     FROM (SELECT id, title, is_pinned FROM Note WHERE ${sql} ORDER BY id)`,
    args,
  );
  const titles = row!.titles as string;
  if (titles !== sorted.titles) sorted = { titles, entries: inTitleOrder(JSON.parse(titles) as TitleEntry[]) };
  const entries = page.ascending ? sorted.entries : sorted.entries.toReversed();
  const { offset = 0, limit = -1 } = page;
  return [...entries.filter(({ isPinned }) => isPinned), ...entries.filter(({ isPinned }) => !isPinned)]
    .slice(offset, limit < 0 ? undefined : offset + limit)
    .map(({ id }) => id);
}

/**
 * A page is chosen by ids alone, from the indexes; whole notes are read for that page only. Equal times are told apart
 * by the id, so that no note stands on two pages.
 */
function idsOfPage(page: NotePage) {
  const { sql, args } = filterCondition(page);
  const field = page.orderBy === 'createTime' ? 'create_time' : 'update_time';
  const direction = page.ascending ? 'ASC' : 'DESC';
  const order = `ORDER BY is_pinned DESC, ${field} ${direction}, id ${direction}`;
  return {
    sql: `SELECT id FROM Note WHERE ${sql} ${order} LIMIT ? OFFSET ?`,
    args: [...args, page.limit ?? -1, page.offset ?? 0],
    order,
  };
}

function filterCondition({ tagIds, keywords, isArchived, isFavorite }: NoteFilter): Condition {
  const conditions: Condition[] = [{ sql: 'is_draft = 0', args: [] }];
  for (const id of tagIds ?? []) {
    conditions.push({ sql: 'id IN (SELECT note_id FROM NoteTag WHERE tag_id = ?)', args: [id] });
  }
  if (typeof isArchived === 'boolean') conditions.push({ sql: 'is_archived = ?', args: [Number(isArchived)] });
  if (typeof isFavorite === 'boolean') conditions.push({ sql: 'is_favorite = ?', args: [Number(isFavorite)] });
  if (keywords?.length) {
    conditions.push(anyOf(keywords.map((keyword) => ({ sql: hasKeyword, args: [keywordPattern(keyword)] }))));
  }
  return allOf(conditions);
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

/** Which notes a search gives where more match than it gives. */
export type SearchPreference = 'best' | 'newest' | 'oldest';

/** So many notes a search gives at most. */
export const searchPlaces = 50;

export interface Search {
  /** The words of the query, each with its synonyms. */
  readonly words: readonly (readonly string[])[];
  readonly scope: SearchScope;
  readonly preference?: SearchPreference;
}

/**
 * At most 50 notes, the latest change first. Of more matches the best are those that hold each word, then those with a
 * term in the title, then those with one in a keyword or tag, then those with one in the text alone; among equals the
 * latest change. Without any scope, all notes match alike.
 */
export async function searchForWords(
  database: DatabaseExecutor,
  { words, scope, preference = 'best' }: Search,
): Promise<NoteModel[]> {
  const ids: number[] = [];
  const places = searchSteps(words.flat(), scope);
  const steps = preference === 'best' ? places : [anyOf(places)];
  const holdsAll = words.length > 1 ? allOf(words.map((terms) => anyOf(searchSteps(terms, scope)))) : null;
  // What holds all and was not found in any other place holds them in the last one.
  const complete = holdsAll ? [...steps.slice(0, -1).map((step) => allOf([step, holdsAll])), holdsAll] : [];
  const direction = preference === 'oldest' ? 'ASC' : 'DESC';
  for (const { sql, args } of [...complete, ...steps]) {
    const free = searchPlaces - ids.length;
    if (free === 0) break;
    // What an earlier step found is complete here, or there would be no free place.
    const rows = await database.rawQuery(
      `SELECT id FROM Note LEFT JOIN NoteText ON note_id = id
       WHERE is_draft = 0 AND id NOT IN (SELECT value FROM json_each(?)) AND (${sql}) ORDER BY update_time ${direction} LIMIT ?`,
      [JSON.stringify(ids), ...args, free],
    );
    ids.push(...rows.map((row) => row.id as number));
  }
  const rest = 'WHERE id IN (SELECT value FROM json_each(?)) ORDER BY update_time DESC';
  return readNotes(database, rest, [JSON.stringify(ids)]);
}

function searchSteps(terms: readonly string[], scope: SearchScope): Condition[] {
  const steps: Condition[] = [];
  if (scope.searchTitle) steps.push(holdsTerm('title', terms));
  const labels: Condition[] = [];
  // A keyword is found by its beginning: the stored list has a quotation mark before it.
  const beginnings = terms.map((term) => JSON.stringify(term).slice(0, -1));
  if (scope.searchKeywords) labels.push(holdsTerm('keywords', beginnings));
  if (scope.searchTags) {
    const { sql, args } = holdsTerm('name', terms);
    labels.push({ sql: `id IN (SELECT note_id FROM NoteTag WHERE tag_id IN (SELECT id FROM Tag WHERE ${sql}))`, args });
  }
  if (labels.length > 0) steps.push(anyOf(labels));
  if (scope.searchContent) steps.push(holdsTerm('coalesce(text, content)', terms));
  return steps.length > 0 ? steps : [{ sql: 'true', args: [] }];
}

function readList(row: ValueMap, key: string): ValueMap[] {
  return JSON.parse(optional(row, key, readText) ?? '[]') as ValueMap[];
}
