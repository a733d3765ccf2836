import { clock, localIso } from '@/base/clock';
import { log } from '@/base/log';
import { indexOfMember } from '@/models/map_values';
import { NoteAttachmentModel } from '@/models/note_attachment_model';
import { NoteModel, readNoteFormat } from '@/models/note_model';
import { defaultSubjectName, TagCategory, TagModel } from '@/models/tag_model';
import type { DatabaseExecutor, Row } from '@/platform/database/database';
import { readRows } from '../read_rows';
import { noteOf, readNoteRows, tagsOf } from './note_queries';
import { readPlainText, writeNoteTexts } from './note_texts';

/** How many notes go into one statement. */
const batch = 500;

interface Write {
  note: NoteModel;
  /** The row of `readNoteRows` that it replaces; null for a new note, whose own row is there already. */
  stored: Row | null;
}

/**
 * Inserts a note or replaces the stored one, and gives it as it is stored. Fails when the note is gone, or its new text
 * would be lost without a word. Takes a transaction, like all that follows: what is read here decides what is written.
 */
export async function writeNoteRow(transaction: DatabaseExecutor, note: NoteModel): Promise<NoteModel> {
  let write: Write;
  if (note.id === null) {
    const id = await transaction.insert('Note', note.toMap());
    // What lies in its place already belongs to the note from its first moment on.
    for (const attachment of note.directAttachments) {
      if (attachment.fileStored) await writeAttachment(transaction, attachment.copyWithNoteId(id));
    }
    write = { note: new NoteModel({ ...note, id }), stored: null };
  } else {
    const [stored] = await readNoteRows(transaction, 'WHERE id = ?', [note.id]);
    if (!stored) throw lost(note.id);
    write = { note, stored };
  }
  return (await writeAll(transaction, [write]))[0]!;
}

/** Takes the same few statements for one note as for hundreds. Gives the notes for which `change` gave one. */
export async function changeNotes(
  transaction: DatabaseExecutor,
  ids: readonly number[],
  change: (note: NoteModel) => NoteModel | null,
): Promise<NoteModel[]> {
  const rows = await readNoteRows(transaction, 'WHERE id IN (SELECT value FROM json_each(?))', [JSON.stringify(ids)]);
  const byId = new Map(rows.map((row) => [row.id, row]));
  const writes = [...new Set(ids)].flatMap((id) => {
    const stored = byId.get(id);
    const note = stored && change(noteOf(stored));
    return note ? [{ note, stored }] : [];
  });
  return writeAll(transaction, writes);
}

/** Inserts an attachment without an id, updates one that has it, and gives it with its id. */
export async function writeAttachment(
  transaction: DatabaseExecutor,
  attachment: NoteAttachmentModel,
): Promise<NoteAttachmentModel> {
  const { id } = attachment;
  const row = { ...attachment.toJson(), fileStored: attachment.fileStored ? 1 : 0 };
  if (id === null)
    return new NoteAttachmentModel({ ...attachment, id: await transaction.insert('NoteAttachment', row) });
  await transaction.update('NoteAttachment', row, { where: 'id = ?', whereArgs: [id] });
  return attachment;
}

export async function writeContent(transaction: DatabaseExecutor, id: number, content: string): Promise<void> {
  await updateNoteRow(transaction, id, { content, update_time: localIso(clock.now()) });
  const [row] = await transaction.query('Note', { columns: ['format'], where: 'id = ?', whereArgs: [id] });
  await writeNoteTexts(transaction, new Map([[id, readPlainText({ content, format: readNoteFormat(row!) })]]));
}

/** Fails when the note is gone. */
export async function updateNoteRow(transaction: DatabaseExecutor, id: number, values: Row): Promise<void> {
  const changed = await transaction.update('Note', values, { where: 'id = ?', whereArgs: [id] });
  if (changed === 0) throw lost(id);
}

const lost = (id: number) => new Error(`笔记不存在: ID=${id}`);

async function writeAll(transaction: DatabaseExecutor, writes: readonly Write[]): Promise<NoteModel[]> {
  const needsSubject = writes.some(({ note }) => !note.isDraft && !note.tags.some(isSubject));
  const defaultSubject = needsSubject ? await readDefaultSubject(transaction) : null;
  const links: TagLinks = { gone: [], added: [] };
  const texts = new Map<number, string>();
  const written = writes.map(({ note, stored }) => {
    const storedTags = stored ? tagsOf(stored) : [];
    const tags = settleTags(note, storedTags, defaultSubject).filter((tag) => tag.id !== null);
    compareTags(links, note.id!, storedTags, tags);
    const { content, format } = note.toMap();
    const hasText = stored && stored.content === content && stored.format === format;
    if (!hasText) texts.set(note.id!, readPlainText(note));
    const plainText = hasText ? (stored.plain_text as string | null) : texts.get(note.id!);
    return new NoteModel({ ...note, tags, plainText });
  });
  await updateRows(transaction, writes);
  await writeTagLinks(transaction, links);
  await writeNoteTexts(transaction, texts);
  return written;
}

/** Writes only the columns that change: a flag doesn't cost a text of 50,000 characters. */
async function updateRows(transaction: DatabaseExecutor, writes: readonly Write[]): Promise<void> {
  const updates = writes.flatMap(({ note, stored }) => (stored ? [{ row: note.toMap(), stored }] : []));
  const columns = Object.keys(updates[0]?.row ?? {}).filter((column) =>
    updates.some(({ row, stored }) => row[column] !== stored[column]),
  );
  if (columns.length === 0) return;
  const changes = columns.map((column, index) => `${column} = column${index + 2}`).join(', ');
  const places = `(?${', ?'.repeat(columns.length)})`;
  for (let start = 0; start < updates.length; start += batch) {
    const rows = updates.slice(start, start + batch).map(({ row }) => row);
    await transaction.rawUpdate(
      `UPDATE Note SET ${changes} FROM (VALUES ${rows.map(() => places).join(', ')}) WHERE id = column1`,
      rows.flatMap((row) => [row.id!, ...columns.map((column) => row[column]!)]),
    );
  }
}

const isSubject = (tag: TagModel) => tag.category === TagCategory.subject;

/**
 * A note has one subject: the first given, else the one it has. A finished note that never had one gets the default;
 * the default alone is not kept, because the subject that replaces it is on its way.
 */
function settleTags(
  note: NoteModel,
  storedTags: readonly TagModel[],
  defaultSubject: TagModel | null,
): readonly TagModel[] {
  const given = note.tags.find(isSubject);
  if (given) return note.tags.filter((tag) => !isSubject(tag) || tag.equals(given));
  const [stored, ...others] = storedTags.filter(isSubject);
  if (stored) {
    return others.length === 0 && stored.name === defaultSubjectName ? note.tags : [...note.tags, stored];
  }
  return note.isDraft || !defaultSubject ? note.tags : [...note.tags, defaultSubject];
}

async function readDefaultSubject(transaction: DatabaseExecutor): Promise<TagModel | null> {
  const rows = await transaction.query('Tag', {
    where: 'name = ? AND category = ?',
    whereArgs: [defaultSubjectName, indexOfMember(TagCategory, TagCategory.subject)],
  });
  return readRows('Tag', rows, TagModel.fromMap)[0] ?? null;
}

/** Pairs of a note's and a tag's id. */
interface TagLinks {
  gone: [number, number][];
  added: [number, number][];
}

function compareTags(links: TagLinks, noteId: number, stored: readonly TagModel[], wanted: readonly TagModel[]): void {
  const [before, after] = [stored, wanted].map((tags) => new Set(tags.map((tag) => tag.id!)));
  for (const id of before!) if (!after!.has(id)) links.gone.push([noteId, id]);
  for (const id of after!) if (!before!.has(id)) links.added.push([noteId, id]);
}

/** A tag deleted meanwhile gets no link. */
async function writeTagLinks(transaction: DatabaseExecutor, { gone, added }: TagLinks): Promise<void> {
  const pairs = 'json_each(?) AS pair';
  if (gone.length > 0) {
    await transaction.rawDelete(
      `DELETE FROM NoteTag WHERE rowid IN (SELECT NoteTag.rowid FROM ${pairs}
         CROSS JOIN NoteTag ON note_id = pair.value ->> 0 AND tag_id = pair.value ->> 1)`,
      [JSON.stringify(gone)],
    );
  }
  if (added.length > 0) {
    await transaction.rawInsert(
      `INSERT INTO NoteTag (note_id, tag_id)
       SELECT pair.value ->> 0, Tag.id FROM ${pairs} JOIN Tag ON Tag.id = pair.value ->> 1`,
      [JSON.stringify(added)],
    );
  }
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
  ['NoteText', `note_id ${listed}`],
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
