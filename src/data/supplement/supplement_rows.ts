import { TagModel } from '@/models/tag_model';
import type { DatabaseExecutor, Row } from '@/platform/database/database';
import { readRows } from '../read_rows';

/**
 * Inserts a record without an id, updates one that has it, and gives the id. Fails when the record was deleted
 * meanwhile, or what the student changed would be lost without a word.
 */
export async function writeRow(
  database: DatabaseExecutor,
  table: string,
  id: number | null,
  values: Row,
): Promise<number> {
  if (id === null) return database.insert(table, values);
  const changed = await database.update(table, values, { where: 'id = ?', whereArgs: [id] });
  if (changed === 0) throw new Error(`${table} 中没有这条记录: ID=${id}`);
  return id;
}

/** True also when there is no such row. */
export async function deleteRow(database: DatabaseExecutor, table: string, id: number): Promise<true> {
  await database.delete(table, { where: 'id = ?', whereArgs: [id] });
  return true;
}

interface WithSubject {
  readonly subjectTagId: number | null;
  subjectTag: TagModel | null;
}

/** Fills in the subjects and gives the records back. */
export async function attachSubjects<T extends WithSubject>(database: DatabaseExecutor, records: T[]): Promise<T[]> {
  const ids = new Set(records.map((record) => record.subjectTagId));
  ids.delete(null);
  if (ids.size === 0) return records;
  const rows = await database.query('Tag', {
    where: 'id IN (SELECT value FROM json_each(?))',
    whereArgs: [JSON.stringify([...ids])],
  });
  const tags = new Map(readRows('Tag', rows, TagModel.fromMap).map((tag) => [tag.id, tag]));
  for (const record of records) record.subjectTag = tags.get(record.subjectTagId) ?? null;
  return records;
}
