import { localIso } from '@/base/clock';
import { type FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { indexOfMember, memberAt } from '@/models/map_values';
import { TagModel } from '@/models/tag_model';
import type { DatabaseExecutor } from '@/platform/database/database';
import { allOf, anyOf, type Condition, holdsReadTerm, holdsTerm } from '../conditions';
import { readRows } from '../read_rows';
import { readFlashcards } from './flashcard_rows';

/** A part of the library. Texts and ids that are empty or missing narrow nothing. */
export interface LibraryFilter {
  types: readonly FlashcardType[];
  searchText?: string;
  subjectTagId?: number | null;
}

/** A stretch of a list. */
export interface CardRange {
  offset: number;
  /** -1 for all that follow. */
  limit: number;
}

export interface SubjectCount {
  readonly subject: TagModel;
  readonly count: number;
}

const typeIndex = (type: FlashcardType) => indexOfMember(FlashcardType, type);

export function libraryCards({ types, searchText, subjectTagId }: LibraryFilter): Condition {
  const conditions = [ofTypes(types)];
  if (typeof subjectTagId === 'number') conditions.push(ofSubject(subjectTagId));
  if (searchText) conditions.push(withText(searchText));
  return allOf(conditions);
}

function ofTypes(types: readonly FlashcardType[]): Condition {
  return { sql: `type IN (${types.map(() => '?').join(', ')})`, args: types.map(typeIndex) };
}

export const ofSubject = (tagId: number): Condition => ({ sql: 'subject_tag_id = ?', args: [tagId] });

/** In question, answer or an option. Wildcards in the text act as such. */
export const withText = (text: string): Condition =>
  anyOf([holdsReadTerm('question', [text]), holdsReadTerm('answer', [text]), optionWithText(text)]);

/**
 * Taking the list of each card apart would take longer than all the rest, so only those are that may hold the text. In
 * their JSON a sign stands as it is or behind a backslash: a quotation mark and its like in any way, others only as \u….
 * A "_" in the text may be any sign.
 */
function optionWithText(text: string): Condition {
  const hidden = /["\\/_\p{Cc}]/u.test(text) ? '\\' : '\\u';
  const mayHold = anyOf([holdsTerm('options', [text]), { sql: 'instr(options, ?)', args: [hidden] }]);
  const option = holdsTerm('value', [text]);
  // A damaged list has no texts, and hides no other card.
  const options = "json_each(CASE WHEN json_valid(options) THEN options ELSE '[]' END)";
  return {
    sql: `options <> '[]' AND (${mayHold.sql}) AND EXISTS (SELECT 1 FROM ${options} WHERE ${option.sql})`,
    args: [...mayHold.args, ...option.args],
  };
}

export function within(column: 'create_time' | 'last_mistake_date', start: Date, end: Date): Condition {
  return { sql: `${column} BETWEEN ? AND ?`, args: [localIso(start), localIso(end)] };
}

/** Cards saved together stay in their order, and none stands on two pages. */
export const newestFirst = 'ORDER BY update_time DESC, id';

export function readNoteCards(
  database: DatabaseExecutor,
  noteId: number,
  type: FlashcardType,
): Promise<FlashcardModel[]> {
  const { sql, args } = ofTypes([type]);
  return readFlashcards(database, `WHERE note_id = ? AND ${sql} ${newestFirst}`, [noteId, ...args]);
}

export async function readCardIds(
  database: DatabaseExecutor,
  { sql, args }: Condition,
  order: string,
  { offset, limit }: CardRange,
): Promise<number[]> {
  const rows = await database.rawQuery(`SELECT id FROM Flashcard WHERE ${sql} ${order} LIMIT ? OFFSET ?`, [
    ...args,
    limit,
    offset,
  ]);
  return rows.map((row) => row.id as number);
}

/** Kinds without cards are left out. */
export async function countTypes(
  database: DatabaseExecutor,
  { sql, args }: Condition,
): Promise<Map<FlashcardType, number>> {
  const rows = await database.rawQuery(
    `SELECT type, COUNT(*) AS count FROM Flashcard WHERE ${sql} GROUP BY type`,
    args,
  );
  return new Map(rows.map((row) => [memberAt(FlashcardType, row.type)!, row.count as number]));
}

/** The subjects that such cards have, in their usual order. */
export async function countLibrarySubjects(
  database: DatabaseExecutor,
  types: readonly FlashcardType[],
): Promise<SubjectCount[]> {
  const { sql, args } = ofTypes(types);
  const rows = await database.rawQuery(
    `SELECT Tag.*, count
     FROM (SELECT subject_tag_id, COUNT(*) AS count FROM Flashcard WHERE ${sql} GROUP BY subject_tag_id)
     JOIN Tag ON Tag.id = subject_tag_id WHERE category = 1 ORDER BY Tag.id`,
    args,
  );
  return readRows('Tag', rows, (row) => ({ subject: TagModel.fromMap(row), count: row.count as number }));
}

/** By the name of the subject; null stands for none. The subject of the oldest or the last changed card comes first. */
export async function countBySubject(
  database: DatabaseExecutor,
  { sql, args }: Condition,
  first: 'oldest' | 'last changed',
): Promise<Map<string | null, number>> {
  const place = first === 'oldest' ? 'MIN(id)' : 'MAX(update_time)';
  const rows = await database.rawQuery(
    `SELECT name, SUM(count) AS count
     FROM (SELECT subject_tag_id, COUNT(*) AS count, ${place} AS place FROM Flashcard WHERE ${sql} GROUP BY subject_tag_id)
     LEFT JOIN Tag ON Tag.id = subject_tag_id
     GROUP BY name ORDER BY ${first === 'oldest' ? 'MIN(place)' : 'MAX(place) DESC'}`,
    args,
  );
  return new Map(rows.map((row) => [row.name as string | null, row.count as number]));
}

/** The subjects that such cards have, by name. */
export async function readSubjectsOf(database: DatabaseExecutor, { sql, args }: Condition): Promise<TagModel[]> {
  const rows = await database.query('Tag', {
    where: `category = 1 AND id IN (SELECT subject_tag_id FROM Flashcard WHERE ${sql})`,
    whereArgs: args,
    orderBy: 'name',
  });
  return readRows('Tag', rows, TagModel.fromMap);
}
