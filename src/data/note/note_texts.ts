import { log } from '@/base/log';
import { readNoteFormat } from '@/models/note_model';
import { notePlainText } from '@/models/note_text';
import type { Database, DatabaseExecutor, Row, SqlValue } from '@/platform/database/database';
import { idleTime } from '@/platform/idle';

/** How many notes are read and written at once, so that other statements never wait long. */
const piece = 20;

type StoredText = Parameters<typeof notePlainText>[0];

/** What a student reads of a note. Whatever its text is, the note can be stored. */
export function readPlainText(note: StoredText): string {
  try {
    return notePlainText(note);
  } catch (error) {
    log('❌ 提取笔记纯文本失败，使用原文: ', error);
    return note.content;
  }
}

/** Belongs into the transaction that writes the notes. */
export async function writeNoteTexts(transaction: DatabaseExecutor, texts: ReadonlyMap<number, string>): Promise<void> {
  const statements = Array.from(texts, (row) =>
    transaction.rawInsert('INSERT OR REPLACE INTO NoteText (note_id, text) VALUES (?, ?)', row),
  );
  await Promise.all(statements);
}

/**
 * Fills in the texts that are missing, piece by piece. It may end at any moment: what is done is done, and the next call
 * goes on from there.
 */
export async function fillNoteTexts(database: Database): Promise<void> {
  let end = 0;
  for (;;) {
    const rows = await database.rawQuery(
      `SELECT note_id, content, format FROM NoteText JOIN Note ON Note.id = note_id WHERE text IS NULL LIMIT ${piece}`,
    );
    if (rows.length === 0) return;
    const texts: SqlValue[][] = [];
    for (const row of rows) {
      if (performance.now() >= end) end = (await idleTime()) + performance.now();
      texts.push([readPlainText(storedTextOf(row)), row.note_id!]);
    }
    // A note written meanwhile has its text already, and a deleted one has no row.
    const sql = 'UPDATE NoteText SET text = ? WHERE note_id = ? AND text IS NULL';
    const started = performance.now();
    await database.transaction((transaction) => Promise.all(texts.map((text) => transaction.rawUpdate(sql, text))));
    // A write takes long on a phone, and whatever the student wants from the database waits for its end.
    const rest = 4 * (performance.now() - started);
    await new Promise((resolve) => setTimeout(resolve, rest));
  }
}

const storedTextOf = (row: Row): StoredText => ({ content: String(row.content), format: readNoteFormat(row) });
