/*
 * Translates questions, inspirations and image contents between database rows and their models. A
 * reader takes a condition with its numeric arguments, queries one table and turns the rows into
 * models through `readRows`. A writer spreads the model's JSON, puts the place of the category in
 * its enumeration over it and leaves the choice between insert and update to `writeRow`. Since
 * rows hold that place, reordering the members of a category would change the meaning of what is
 * already stored.
 */
import { log } from '@/base/log';
import { ImageContentModel } from '@/models/image_content_model';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import { indexOfMember, memberAt, readEntries } from '@/models/map_values';
import { QuestionCategory, QuestionModel } from '@/models/question_model';
import type { DatabaseExecutor, Row } from '@/platform/database/database';
import { readRows } from '../read_rows';
import { attachSubjects, writeRow } from './supplement_rows';

/** The column holds the place of the category, the record its name. */
function readCategory<T extends string>(members: Record<string, T>, row: Row, title: string, otherwise: T): T {
  const category = memberAt(members, row.category);
  // The row is kept under the default category, so one bad number does not cost the student the
  // record.
  if (!category) log(`警告: 无效的${title}分类值 ${row.category}，使用默认值 ${otherwise}`);
  return category ?? otherwise;
}

export async function readQuestions(
  database: DatabaseExecutor,
  where: string,
  ...whereArgs: number[]
): Promise<QuestionModel[]> {
  const rows = await database.query('Question', { where, whereArgs });
  return readRows('Question', rows, (row) => {
    const category = readCategory(QuestionCategory, row, '问题', QuestionCategory.textFragmentQuestion);
    return QuestionModel.fromJson({ ...row, category });
  });
}

/** The first question of a thread names itself as its parent. */
export async function writeQuestion(transaction: DatabaseExecutor, question: QuestionModel): Promise<number> {
  const category = indexOfMember(QuestionCategory, question.category);
  // `category` stands after the spread so that the number wins over what `toJson` gives. A new
  // question has no id before this insert, which is why its parent can only be set by a second
  // statement: stored as 12, it gets `parent_id` 12.
  const id = await writeRow(transaction, 'Question', question.id, { ...question.toJson(), category });
  if (question.parentId === null) {
    await transaction.update('Question', { parent_id: id }, { where: 'id = ?', whereArgs: [id] });
  }
  return id;
}

export async function readInspirations(
  database: DatabaseExecutor,
  where: string,
  ...whereArgs: number[]
): Promise<InspirationModel[]> {
  const rows = await database.query('Inspiration', { where, whereArgs });
  return readRows('Inspiration', rows, (row) => {
    const category = readCategory(InspirationCategory, row, '灵感', InspirationCategory.textFragmentIdea);
    const referencedNoteIds = readEntries(row, 'referenced_note_ids', readNoteId);
    // The row still carries the column as it was stored; `copyWith` puts the parsed ids in its
    // place.
    return InspirationModel.fromJson({ ...row, category }).copyWith({ referencedNoteIds });
  });
}

function readNoteId(value: unknown): number {
  // `Number` alone would turn null and an empty text into 0. Here 12 and '12' pass, while -1, 1.5
  // and null throw.
  if (!/^\d+$/.test(String(value))) throw new TypeError(`Not the id of a note: ${value}`);
  return Number(value);
}

export function writeInspiration(transaction: DatabaseExecutor, inspiration: InspirationModel): Promise<number> {
  return writeRow(transaction, 'Inspiration', inspiration.id, {
    ...inspiration.toJson(),
    category: indexOfMember(InspirationCategory, inspiration.category),
    referenced_note_ids: JSON.stringify(inspiration.referencedNoteIds),
  });
}

/** Each with its subject. */
export async function readImageContents(
  database: DatabaseExecutor,
  where: string,
  ...whereArgs: number[]
): Promise<ImageContentModel[]> {
  const rows = await database.query('ImageContent', { where, whereArgs });
  return attachSubjects(database, readRows('ImageContent', rows, ImageContentModel.fromJson));
}
