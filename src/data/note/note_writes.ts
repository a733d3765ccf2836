import { log } from '@/base/log';
import { indexOfMember } from '@/models/map_values';
import { NoteModel } from '@/models/note_model';
import { defaultSubjectName, TagCategory, TagModel } from '@/models/tag_model';
import type { DatabaseExecutor } from '@/platform/database/database';

const isSubject = (tag: TagModel) => tag.category === TagCategory.subject;

/**
 * Inserts or updates a note with its tag links and gives it as it is stored. Takes a transaction: the subjects are read
 * and written in it.
 */
export async function writeNote(transaction: DatabaseExecutor, note: NoteModel): Promise<NoteModel> {
  const storedTags = note.id === null ? [] : await readTags(transaction, note.id);
  const tags = (await settleSubject(transaction, note, storedTags)).filter((tag) => tag.id !== null);
  const id = note.id ?? (await transaction.insert('Note', note.toMap()));
  if (note.id !== null) await updateNoteRow(transaction, id, note.toMap());
  await writeTagLinks(transaction, id, storedTags, tags);
  return new NoteModel({ ...note, id, tags });
}

/** Fails when the note is gone, or its new text would be lost without a word. */
export async function updateNoteRow(
  database: DatabaseExecutor,
  id: number,
  values: Record<string, string | number | null>,
): Promise<void> {
  const changed = await database.update('Note', values, { where: 'id = ?', whereArgs: [id] });
  if (changed === 0) throw new Error(`笔记不存在: ID=${id}`);
}

async function readTags(database: DatabaseExecutor, noteId: number): Promise<TagModel[]> {
  const sql = 'SELECT Tag.* FROM NoteTag JOIN Tag ON Tag.id = tag_id WHERE note_id = ?';
  return (await database.rawQuery(sql, [noteId])).map(TagModel.fromMap);
}

/**
 * A note has one subject: the first given, else the one it has. A finished note that never had one gets the default;
 * the default alone is not kept, because the subject that replaces it is on its way.
 */
async function settleSubject(
  database: DatabaseExecutor,
  note: NoteModel,
  storedTags: readonly TagModel[],
): Promise<readonly TagModel[]> {
  const given = note.tags.find(isSubject);
  if (given) return note.tags.filter((tag) => !isSubject(tag) || tag.equals(given));
  const [stored, ...others] = storedTags.filter(isSubject);
  if (stored) {
    return others.length === 0 && stored.name === defaultSubjectName ? note.tags : [...note.tags, stored];
  }
  if (note.isDraft) return note.tags;
  const [row] = await database.query('Tag', {
    where: 'name = ? AND category = ?',
    whereArgs: [defaultSubjectName, indexOfMember(TagCategory, TagCategory.subject)],
  });
  return row ? [...note.tags, TagModel.fromMap(row)] : note.tags;
}

/** Most saves leave the tags alone, and then nothing is written. A tag deleted meanwhile gets no link. */
async function writeTagLinks(
  database: DatabaseExecutor,
  noteId: number,
  storedTags: readonly TagModel[],
  tags: readonly TagModel[],
): Promise<void> {
  const wanted = new Set(tags.map((tag) => tag.id));
  if (wanted.size === storedTags.length && storedTags.every((tag) => wanted.has(tag.id))) return;
  if (storedTags.length > 0) await database.delete('NoteTag', { where: 'note_id = ?', whereArgs: [noteId] });
  if (wanted.size === 0) return;
  await database.rawInsert(
    'INSERT INTO NoteTag (note_id, tag_id) SELECT ?, id FROM Tag WHERE id IN (SELECT value FROM json_each(?))',
    [noteId, JSON.stringify([...wanted])],
  );
}

const listed = 'IN (SELECT value FROM json_each(?))';
const ofCards = (key: string) => `flashcard_id IN (SELECT ${key} FROM Flashcard WHERE note_id ${listed})`;

/** In this order: the first two are found through the notes' cards. */
const rowsOfNotes = [
  ['FlashcardMemoryHealth', ofCards("'flashcard_' || id")],
  ['MistakeBook', ofCards('id')],
  ['FlashcardAnalysis', `note_id ${listed}`],
  ['Flashcard', `note_id ${listed}`],
  ['Inspiration', `note_id ${listed}`],
  ['Question', `note_id ${listed}`],
  ['ImageContent', `note_id ${listed}`],
  ['NoteTag', `note_id ${listed}`],
  ['NoteAttachmentRef', `note_id ${listed}`],
  ['NoteAttachment', `noteId ${listed}`],
  ['Note', `id ${listed}`],
] as const;

/** Deletes the notes and every row that belongs to them; SQLite is not asked to do so. */
export async function deleteNoteRows(transaction: DatabaseExecutor, noteIds: readonly number[]): Promise<void> {
  for (const [table, where] of rowsOfNotes) {
    const count = await transaction.delete(table, { where, whereArgs: [JSON.stringify(noteIds)] });
    if (count > 0) log(`✅ 删除笔记 ${noteIds} 的 ${table}: ${count}`);
  }
}
