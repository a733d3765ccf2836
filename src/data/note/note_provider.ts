import { type Observable, Subject } from 'rxjs';
import { localIso } from '@/base/clock';
import { log } from '@/base/log';
import type { DraftName } from '@/core/draft_kinds';
import { registry } from '@/core/registry';
import type { NoteAttachmentModel } from '@/models/note_attachment_model';
import { type NoteModel, readKeywords, readNoteFormat } from '@/models/note_model';
import { noteTextForModel } from '@/models/note_text';
import { TagCategory } from '@/models/tag_model';
import { type DatabaseExecutor, DatabaseFactory } from '@/platform/database/database';
import { AppFiles } from '@/platform/files';
import { MainDbService } from '../main_db_service';
import { storing } from '../stored_drafts';
import { countKeywords } from './keyword_counts';
import { NoteAttachmentStorageHelper } from './note_attachment_storage_helper';
import {
  hasKeyword,
  keywordPattern,
  type NotePage,
  readDirectAttachments,
  readNote,
  readNotePage,
  readNotes,
  readPageIds,
  type Search,
  searchForWords,
} from './note_queries';
import { fillNoteTexts } from './note_texts';
import { changeNotes, deleteNoteRows, updateNoteRow, writeAttachment, writeContent, writeNoteRow } from './note_writes';

/** Null without a subject. */
const subjectOfNote = '(SELECT name FROM NoteTag JOIN Tag ON Tag.id = tag_id WHERE note_id = Note.id AND category = 1)';

/** The store of notes. Photos stay in their files: a note brings the paths of its attachments, not their bytes. */
export class NoteProvider extends MainDbService {
  protected override readonly datedTables = [{ name: 'Note', time: 'update_time', others: ['create_time'] }];
  readonly attachmentStorage: NoteAttachmentStorageHelper;
  readonly #changedNotes = new Subject<NoteModel[]>();
  /** What was last announced of each note in this run. */
  readonly #announced = new Map<number, string>();

  constructor(factory = registry.find(DatabaseFactory), files = registry.find(AppFiles)) {
    super(factory);
    this.attachmentStorage = new NoteAttachmentStorageHelper(files);
  }

  async getNote(id: number): Promise<NoteModel | null> {
    return readNote(await this.ready, id);
  }

  /** In the order of the ids; those of deleted notes are skipped. Direct attachments are left out, as in all lists. */
  async getNotesByIds(ids: readonly number[]): Promise<NoteModel[]> {
    const rest = 'WHERE id IN (SELECT value FROM json_each(?))';
    const notes = await readNotes(await this.ready, rest, [JSON.stringify(ids)]);
    const byId = new Map(notes.map((note) => [note.id, note]));
    return ids.flatMap((id) => byId.get(id) ?? []);
  }

  /** Finished notes, the pinned ones first. */
  async getNotes(page: NotePage = {}): Promise<NoteModel[]> {
    return readNotePage(await this.ready, page);
  }

  /** The ids of what `getNotes` gives, for callers that hold most of these notes already. */
  async getNoteIds(page: NotePage = {}): Promise<number[]> {
    return readPageIds(await this.ready, page);
  }

  /** Those of the ids that belong to no note, neither a finished one nor a draft nor a damaged one. */
  async getLostNoteIds(ids: readonly number[]): Promise<number[]> {
    const rows = await (await this.ready).rawQuery(
      'SELECT value FROM json_each(?) WHERE value NOT IN (SELECT id FROM Note)',
      [JSON.stringify(ids)],
    );
    return rows.map((row) => row.value as number);
  }

  /** Notes whose making was never finished. */
  async getUnfinishedNotes(): Promise<NoteModel[]> {
    return readNotes(await this.ready, 'WHERE is_draft = 1', []);
  }

  /** Without any word it finds nothing. */
  async searchNotes({ words, ...search }: Search): Promise<NoteModel[]> {
    const wanted = words.map((terms) => terms.filter((term) => term !== '')).filter((terms) => terms.length > 0);
    return wanted.length === 0 ? [] : searchForWords(await this.ready, { ...search, words: wanted });
  }

  /**
   * The keywords of each note that has any; drafts included, as in all that counts keywords and tags. They come as one
   * text: ten thousand rows would take longer on their way than everything else.
   */
  async getNotesKeywordData(): Promise<string[][]> {
    const [row] = await (await this.ready).rawQuery(
      `SELECT json_group_array(keywords) AS texts
       FROM (SELECT keywords FROM Note WHERE typeof(keywords) = 'text' ORDER BY id)`,
    );
    const texts: string[] = JSON.parse(row!.texts as string);
    return texts.map((keywords) => readKeywords({ keywords }));
  }

  async getAllKeywords(): Promise<string[]> {
    return [...(await this.getNoteStatsByKeywords()).keys()];
  }

  async getNotesCountWithKeyword(keyword: string): Promise<number> {
    const sql = `SELECT COUNT(*) AS count FROM Note WHERE ${hasKeyword}`;
    const [row] = await (await this.ready).rawQuery(sql, [keywordPattern(keyword)]);
    return row!.count as number;
  }

  /** Each keyword, in the order of first appearance, with the number of its notes; Latin letters match in any case. */
  async getNoteStatsByKeywords(): Promise<Map<string, number>> {
    return countKeywords(await this.getNotesKeywordData());
  }

  /** By the id of the tag. Fails when the database does. */
  async getTagNoteCounts(): Promise<Map<number, number>> {
    const rows = await (await this.ready).rawQuery(
      'SELECT tag_id, COUNT(*) AS count FROM NoteTag JOIN Note ON Note.id = note_id GROUP BY tag_id',
    );
    return new Map(rows.map((row) => [row.tag_id as number, row.count as number]));
  }

  /**
   * Finished notes created in a period, both ends included, by the name of their subject; null stands for none. The
   * subjects come in the order in which the library shows their first notes.
   */
  async countNotesBySubject(start: Date, end: Date): Promise<Map<string | null, number>> {
    // Naming both kinds of pinned notes lets the index find those of the period, or all notes would be read.
    const rows = await (await this.ready).rawQuery(
      `SELECT COUNT(*) AS count, ${subjectOfNote} AS subject
       FROM Note WHERE is_draft = 0 AND is_pinned IN (0, 1) AND create_time BETWEEN ? AND ?
       GROUP BY subject ORDER BY MAX(is_pinned || update_time) DESC`,
      [localIso(start), localIso(end)],
    );
    return new Map(rows.map((row) => [row.subject as string | null, row.count as number]));
  }

  /** How many of these notes have which subject, by its name; null stands for none. The most frequent comes first. */
  async countSubjects(ids: readonly number[]): Promise<Map<string | null, number>> {
    const rows = await (await this.ready).rawQuery(
      `SELECT COUNT(*) AS count, ${subjectOfNote} AS subject
       FROM json_each(?) JOIN Note ON Note.id = value GROUP BY subject ORDER BY count DESC, MIN(key)`,
      [JSON.stringify(ids)],
    );
    return new Map(rows.map((row) => [row.subject as string | null, row.count as number]));
  }

  /** What the model reads of a finished note, or of one in the given draft state, or of any. */
  getNoteContent(id: number, options: { includeAll?: boolean; isDraft?: boolean } = {}): Promise<string | null> {
    return this.attempt('获取笔记内容失败: ', null, async (database) => {
      const isDraft = options.isDraft ? 1 : 0;
      const [row] = await database.query('Note', {
        columns: ['content', 'format'],
        where: options.includeAll ? 'id = ?' : 'id = ? AND is_draft = ?',
        whereArgs: options.includeAll ? [id] : [id, isDraft],
      });
      if (!row) {
        log(`未找到指定笔记: ID=${id}`);
        return null;
      }
      return noteTextForModel({ content: row.content as string, format: readNoteFormat(row) });
    });
  }

  /** The note now and after every write of this store; null once it is gone. */
  onNote(id: number): Observable<NoteModel | null> {
    return this.createUpdateStream(() => this.getNote(id));
  }

  /** Saved notes whose times, draft flag, length or subject changed since they were last announced in this run. */
  onNotesIncremental(): Observable<NoteModel[]> {
    return this.#changedNotes.asObservable();
  }

  /**
   * Gives the note's id. The caller sets the time of the change. Fails when the note was deleted meanwhile. Here as below,
   * the named drafts hold what is being stored.
   */
  async saveNote(note: NoteModel, ...drafts: DraftName[]): Promise<number> {
    const ids = note.id === null ? [] : [note.id];
    const work = storing(drafts, (transaction) => writeNoteRow(transaction, note));
    const stored = await this.write('保存笔记失败: ', work, ids);
    this.#announce([stored]);
    return stored.id!;
  }

  /**
   * Changes fields of the stored note, whatever was saved since the caller read it. Gives the note as stored, or null
   * when there is no such note or `change` gave null.
   */
  async updateNote(
    id: number,
    change: (note: NoteModel) => NoteModel | null,
    ...drafts: DraftName[]
  ): Promise<NoteModel | null> {
    return (await this.updateNotes([id], change, ...drafts))[0] ?? null;
  }

  /** Changes all of them or, after a failure, none. Gives those that were there to be changed. */
  async updateNotes(
    ids: readonly number[],
    change: (note: NoteModel) => NoteModel | null,
    ...drafts: DraftName[]
  ): Promise<NoteModel[]> {
    const work = storing(drafts, (transaction) => changeNotes(transaction, ids, change));
    const stored = await this.write('更新笔记失败: ', work, ids);
    this.#announce(stored);
    return stored;
  }

  /**
   * Changes a note within a transaction of another store of the main database. Gives null when nothing was changed, and
   * otherwise what tells the note's followers, to be called once the transaction is done.
   */
  async changeWithin(
    transaction: DatabaseExecutor,
    id: number,
    change: (note: NoteModel) => NoteModel | null,
  ): Promise<(() => void) | null> {
    const stored = await changeNotes(transaction, [id], change);
    if (stored.length === 0) return null;
    return () => {
      this.triggerUpdate([id]);
      this.#announce(stored);
    };
  }

  async updateNoteContent(id: number, content: string): Promise<void> {
    await this.write('更新笔记内容失败: ', (transaction) => writeContent(transaction, id, content), [id]);
  }

  async updateNotePinned(id: number, isPinned: boolean): Promise<void> {
    const values = { is_pinned: isPinned ? 1 : 0 };
    await this.write('更新笔记置顶状态失败: ', (transaction) => updateNoteRow(transaction, id, values), [id]);
  }

  /** Fills in what searches and cards read of older notes, in small pieces; for the time after the start. */
  fillPlainTexts(): Promise<void> {
    return this.attempt('补充笔记纯文本失败: ', undefined, fillNoteTexts);
  }

  deleteNote(id: number): Promise<boolean> {
    return this.deleteNotes([id]);
  }

  /**
   * Deletes the notes with their cards, supplements, links and files or, after a failure, none of them. Groups and
   * memory health have their own stores.
   */
  async deleteNotes(ids: readonly number[]): Promise<boolean> {
    const isDeleted = await this.tryWrite(
      '❌ 删除笔记及相关数据失败: ',
      false,
      async (transaction) => {
        await deleteNoteRows(transaction, ids);
        return true;
      },
      ids,
    );
    if (!isDeleted) return false;
    await Promise.all(ids.map((id) => this.attachmentStorage.deleteNoteAttachments(id)));
    return true;
  }

  /** Stores the bytes that the attachment still holds, then its row; gives it with its id. */
  async saveNoteAttachment(attachment: NoteAttachmentModel): Promise<NoteAttachmentModel> {
    let stored = attachment;
    if (attachment.data && !attachment.fileStored) {
      const { noteId, name, data } = attachment;
      stored = attachment.copyWithStorageInfo(await this.attachmentStorage.saveAttachment(noteId, name, data));
    }
    return this.write('保存笔记附件失败: ', (transaction) => writeAttachment(transaction, stored), [stored.noteId]);
  }

  /** The files of all notes. Fails when the database does. */
  async getAttachedFiles(): Promise<string[]> {
    const rows = await (await this.ready).query('NoteAttachment', {
      columns: ['storedPath'],
      where: 'storedPath IS NOT NULL',
    });
    return rows.map((row) => this.attachmentStorage.getFullAttachmentPath(row.storedPath as string));
  }

  async getNoteDirectAttachments(noteId: number): Promise<NoteAttachmentModel[]> {
    return readDirectAttachments(await this.ready, noteId);
  }

  #announce(notes: readonly NoteModel[]): void {
    const changed = notes.filter((note) => {
      const times = [note.createTime.getTime(), note.updateTime.getTime()];
      const subject = note.tags.find(({ category }) => category === TagCategory.subject);
      const state = [...times, note.isDraft, note.content.length, subject?.id].join('_');
      const isChanged = this.#announced.get(note.id!) !== state;
      this.#announced.set(note.id!, state);
      return isChanged;
    });
    if (changed.length > 0) queueMicrotask(() => this.#changedNotes.next(changed));
  }
}
