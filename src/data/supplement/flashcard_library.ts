import { localIso } from '@/base/clock';
import { log } from '@/base/log';
import { type FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { indexOfMember } from '@/models/map_values';
import { TagModel } from '@/models/tag_model';
import type { DatabaseExecutor, SqlValue } from '@/platform/database/database';
import { readRows } from '../read_rows';
import { readFlashcards } from './flashcard_rows';

/** A condition on `Flashcard`. */
export interface CardCondition {
  sql: string;
  args: readonly SqlValue[];
}

export interface CardFilter {
  searchText?: string | null;
  subjectTagId?: number | null;
}

export interface AiCardFilter extends CardFilter {
  type?: FlashcardType | null;
}

export interface CardPage {
  /** The first page is 0. */
  page: number;
  pageSize: number;
}

export interface AiCardStatistics {
  total: number;
  blank: number;
  choice: number;
  qa: number;
  manual: 0;
}

export interface PhotoCardStatistics {
  total: number;
  /** By the name of the subject; cards without one count in the total only. */
  byTag: Map<string, number>;
  blank: 0;
  choice: 0;
  qa: 0;
  manual: number;
}

const typeIndex = (type: FlashcardType) => indexOfMember(FlashcardType, type);
const { fillInBlank, multipleChoice, questionAnswer, manualEntry } = FlashcardType;
const aiTypes: readonly FlashcardType[] = [fillInBlank, multipleChoice, questionAnswer];

/** Cards that the model wrote: all, or one of its kinds. */
export function aiCards({ type, ...filter }: AiCardFilter): CardCondition {
  if (type && !aiTypes.includes(type)) log(`⚠️ 无效的AI题型筛选: ${type}`);
  return cardsLike(type && aiTypes.includes(type) ? [type] : aiTypes, filter);
}

/** Cards made from own photos. */
export const photoCards = (filter: CardFilter) => cardsLike([manualEntry], filter);

function cardsLike(types: readonly FlashcardType[], { searchText, subjectTagId }: CardFilter): CardCondition {
  const conditions = [ofTypes('IN', types)];
  if (typeof subjectTagId === 'number') conditions.push(ofSubject(subjectTagId));
  if (searchText) conditions.push(withText(searchText));
  return allOf(conditions);
}

export function ofTypes(test: 'IN' | 'NOT IN', types: readonly FlashcardType[]): CardCondition {
  return { sql: `type ${test} (${types.map(() => '?').join(', ')})`, args: types.map(typeIndex) };
}

export const ofSubject = (tagId: number): CardCondition => ({ sql: 'subject_tag_id = ?', args: [tagId] });

/** Wildcards in the text act as such. */
export function withText(text: string): CardCondition {
  return { sql: '(question LIKE ? OR answer LIKE ?)', args: [`%${text}%`, `%${text}%`] };
}

export function within(column: 'create_time' | 'last_mistake_date', after: Date, before: Date): CardCondition {
  return { sql: `${column} > ? AND ${column} < ?`, args: [localIso(after), localIso(before)] };
}

export function allOf(conditions: readonly CardCondition[]): CardCondition {
  return { sql: conditions.map(({ sql }) => sql).join(' AND '), args: conditions.flatMap(({ args }) => args) };
}

/** Cards saved together stay in their order, and none stands on two pages. */
export const newestFirst = 'ORDER BY update_time DESC, id';

export function readNoteCards(
  database: DatabaseExecutor,
  noteId: number,
  type: FlashcardType,
): Promise<FlashcardModel[]> {
  const { sql, args } = ofTypes('IN', [type]);
  return readFlashcards(database, `WHERE note_id = ? AND ${sql} ${newestFirst}`, [noteId, ...args]);
}

export function readCardPage(
  database: DatabaseExecutor,
  { sql, args }: CardCondition,
  { page, pageSize }: CardPage,
): Promise<FlashcardModel[]> {
  const rest = `WHERE ${sql} ${newestFirst} LIMIT ? OFFSET ?`;
  return readFlashcards(database, rest, [...args, pageSize, page * pageSize]);
}

/** With a kind, the others count as 0. */
export async function countAiCards(database: DatabaseExecutor, filter: AiCardFilter): Promise<AiCardStatistics> {
  const { type } = filter;
  const { sql, args } = aiCards(filter);
  const rows = await database.rawQuery(
    `SELECT type, COUNT(*) AS count FROM Flashcard WHERE ${sql} GROUP BY type`,
    args,
  );
  const counts = new Map(rows.map((row) => [row.type, row.count as number]));
  const countOf = (kind: FlashcardType) => (type && type !== kind ? 0 : (counts.get(typeIndex(kind)) ?? 0));
  return {
    total: sum(counts.values()),
    blank: countOf(fillInBlank),
    choice: countOf(multipleChoice),
    qa: countOf(questionAnswer),
    manual: 0,
  };
}

export async function countPhotoCards(database: DatabaseExecutor, filter: CardFilter): Promise<PhotoCardStatistics> {
  const counts = await countBySubject(database, photoCards(filter));
  const total = sum(counts.values());
  const byTag = new Map([...counts].flatMap(([name, count]) => (name === null ? [] : [[name, count]])));
  return { total, byTag, blank: 0, choice: 0, qa: 0, manual: total };
}

export async function countCards(database: DatabaseExecutor, { sql, args }: CardCondition): Promise<number> {
  const [row] = await database.rawQuery(`SELECT COUNT(*) AS count FROM Flashcard WHERE ${sql}`, args);
  return row!.count as number;
}

/** By the name of the subject; null stands for none. */
export async function countBySubject(
  database: DatabaseExecutor,
  { sql, args }: CardCondition,
): Promise<Map<string | null, number>> {
  const rows = await database.rawQuery(
    `SELECT name, SUM(count) AS count
     FROM (SELECT subject_tag_id, COUNT(*) AS count FROM Flashcard WHERE ${sql} GROUP BY subject_tag_id)
     LEFT JOIN Tag ON Tag.id = subject_tag_id GROUP BY name`,
    args,
  );
  return new Map(rows.map((row) => [row.name as string | null, row.count as number]));
}

/** The subjects that such cards have. */
export function readSubjectsOf(
  database: DatabaseExecutor,
  { sql, args }: CardCondition,
  orderBy = 'name',
): Promise<TagModel[]> {
  return readSubjects(
    database,
    ` AND EXISTS (SELECT 1 FROM Flashcard WHERE subject_tag_id = Tag.id AND ${sql})`,
    args,
    orderBy,
  );
}

/** Every subject while no card has one. */
export async function readActiveSubjects(database: DatabaseExecutor): Promise<TagModel[]> {
  const used = await readSubjectsOf(database, { sql: '1', args: [] }, 'id');
  return used.length > 0 ? used : readSubjects(database, '', [], 'name');
}

async function readSubjects(
  database: DatabaseExecutor,
  condition: string,
  whereArgs: readonly SqlValue[],
  orderBy: string,
): Promise<TagModel[]> {
  const rows = await database.query('Tag', { where: `category = 1${condition}`, whereArgs, orderBy });
  return readRows('Tag', rows, TagModel.fromMap);
}

function sum(counts: Iterable<number>): number {
  return [...counts].reduce((total, count) => total + count, 0);
}
