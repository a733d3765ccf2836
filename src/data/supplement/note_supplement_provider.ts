import type { Observable } from 'rxjs';
import { log } from '@/base/log';
import type { DraftName } from '@/core/draft_kinds';
import { registry } from '@/core/registry';
import { MarkdownOperation, markIdOf } from '@/markdown_text/markup_format';
import { unmarkedText } from '@/markdown_text/passage_mark';
import { type FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import type { ImageContentModel } from '@/models/image_content_model';
import type { InspirationModel } from '@/models/inspiration_model';
import { indexOfMember } from '@/models/map_values';
import type { QuestionModel } from '@/models/question_model';
import { type DatabaseExecutor, DatabaseFactory } from '@/platform/database/database';
import { AppFiles } from '@/platform/files';
import { MainDbService } from '../main_db_service';
import { changeMarks } from '../note/note_marks';
import { NoteProvider } from '../note/note_provider';
import { storing } from '../stored_drafts';
import { FlashcardProvider } from './flashcard_provider';
import { readFlashcards } from './flashcard_rows';
import {
  readImageContents,
  readInspirations,
  readQuestions,
  writeInspiration,
  writeQuestion,
} from './note_supplements';
import { deleteRow, writeRow } from './supplement_rows';

/** Puts the mark of what is being stored into the text of its note; null where none can stand. */
export type MarkText = (markdown: string, id: number) => string | null;

export interface StoredPassage {
  id: number;
  isMarked: boolean;
}

export interface NoteSupplements {
  inspirations: InspirationModel[];
  questions: QuestionModel[];
  /** Cards made from own photos. */
  flashcards: FlashcardModel[];
  imageContents: ImageContentModel[];
}

/**
 * The store of what the student adds to a note: questions with the model's answers, ideas, and pages organised from
 * photos. Its operations log their failures and answer null, false or an empty list, unless they say otherwise.
 */
export class NoteSupplementProvider extends MainDbService {
  protected override readonly datedTables = [
    { name: 'Inspiration', time: 'update_time', others: ['create_time'] },
    { name: 'Question', time: 'create_time', others: ['update_time'] },
    { name: 'ImageContent', time: 'create_time', others: ['update_time'] },
  ];

  constructor(
    factory = registry.find(DatabaseFactory),
    private readonly _files = registry.find(AppFiles),
    cards = registry.find(FlashcardProvider),
  ) {
    super(factory, cards);
  }

  /**
   * All that stands under a note or, with a limit, at most so many of each kind: the ideas last changed, and what was
   * made last of everything else. Fails when the database does, so that a list that follows it with
   * `createUpdateStream` keeps what it shows.
   */
  async getAllNoteSupplements(noteId: number, limit = -1): Promise<NoteSupplements> {
    const database = await this.ready;
    const newest = `${ofNoteNewestFirst} LIMIT ?`;
    const ownCards = `WHERE type = ${indexOfMember(FlashcardType, FlashcardType.manualEntry)} AND ${newest}`;
    const [inspirations, questions, flashcards, imageContents] = await Promise.all([
      readInspirations(database, 'note_id = ? ORDER BY update_time DESC LIMIT ?', noteId, limit),
      readQuestions(database, newest, noteId, limit),
      readFlashcards(database, ownCards, [noteId, limit]),
      readImageContents(database, newest, noteId, limit),
    ]);
    return { inspirations, questions, flashcards, imageContents };
  }

  // --- Questions

  getNoteQuestions(noteId: number): Promise<QuestionModel[]> {
    return this.attempt('获取问题失败: ', [], (database) => readQuestions(database, 'note_id = ?', noteId));
  }

  onNoteQuestions(noteId: number): Observable<QuestionModel[]> {
    return this.createUpdateStream(() => this.getNoteQuestions(noteId));
  }

  /** Fails when the database does. */
  async getQuestion(id: number): Promise<QuestionModel | null> {
    return (await readQuestions(await this.ready, 'id = ?', id))[0] ?? null;
  }

  /** The questions that were asked on in the thread of a first question. Fails when the database does. */
  async getFollowUpQuestions(id: number): Promise<QuestionModel[]> {
    return readQuestions(await this.ready, 'parent_id = ? AND id != parent_id', id);
  }

  saveQuestion(question: QuestionModel, ...drafts: DraftName[]): Promise<number | null> {
    const work = storing(drafts, (transaction) => writeQuestion(transaction, question));
    return this.tryWrite<number | null>('保存问题失败: ', null, work);
  }

  /** Stores a question about a part of its note and marks it there: both or neither. */
  saveMarkedQuestion(question: QuestionModel, mark: MarkText, ...drafts: DraftName[]): Promise<StoredPassage | null> {
    const store = (transaction: DatabaseExecutor) => writeQuestion(transaction, question);
    return this.#saveMarked('保存问题失败: ', question.noteId, store, mark, drafts);
  }

  /** Its follow-ups stay. */
  deleteQuestion(id: number): Promise<boolean> {
    return this.#deleteMarked('删除问题失败: ', MarkdownOperation.question, 'id = ?', id);
  }

  /** Deletes the question and all that was asked on in its thread, or nothing. */
  deleteQuestionWithFollowUps(id: number): Promise<boolean> {
    return this.#deleteMarked('删除问题失败: ', MarkdownOperation.question, 'id = ?1 OR parent_id = ?1', id);
  }

  // --- Ideas

  getNoteInspirations(noteId: number): Promise<InspirationModel[]> {
    return this.attempt('获取灵感失败: ', [], (database) => readInspirations(database, 'note_id = ?', noteId));
  }

  onNoteInspirations(noteId: number): Observable<InspirationModel[]> {
    return this.createUpdateStream(() => this.getNoteInspirations(noteId));
  }

  /** Fails when the database does. */
  async getInspiration(id: number): Promise<InspirationModel | null> {
    return (await readInspirations(await this.ready, 'id = ?', id))[0] ?? null;
  }

  /** Its text is what the named drafts hold. */
  saveInspiration(inspiration: InspirationModel, ...drafts: DraftName[]): Promise<number | null> {
    const work = storing(drafts, (transaction) => writeInspiration(transaction, inspiration));
    return this.tryWrite<number | null>('❌ 保存灵感失败: ', null, work);
  }

  /**
   * Stores an idea about a part of its note and marks it there: both or neither. Where no mark can stand, the idea has the
   * other text, which says what it is about.
   */
  saveMarkedInspiration(
    inspiration: InspirationModel,
    mark: MarkText,
    unmarkedContent: string,
    ...drafts: DraftName[]
  ): Promise<StoredPassage | null> {
    const store = (transaction: DatabaseExecutor) => writeInspiration(transaction, inspiration);
    const completeUnmarked = (transaction: DatabaseExecutor, id: number) =>
      transaction.update('Inspiration', { content: unmarkedContent }, { where: 'id = ?', whereArgs: [id] });
    return this.#saveMarked('❌ 保存灵感失败: ', inspiration.noteId, store, mark, drafts, completeUnmarked);
  }

  deleteInspiration(id: number): Promise<boolean> {
    return this.#deleteMarked('删除灵感失败: ', MarkdownOperation.idea, 'id = ?', id);
  }

  // --- Pages organised from photos

  /** The newest first. */
  getNoteImageContents(noteId: number): Promise<ImageContentModel[]> {
    return this.attempt('❌ 获取图片补充内容列表失败: ', [], (database) =>
      readImageContents(database, ofNoteNewestFirst, noteId),
    );
  }

  /** Fails when the database does. */
  async getImageContent(id: number): Promise<ImageContentModel | null> {
    const [content] = await readImageContents(await this.ready, 'id = ?', id);
    if (!content) log(`⚠️ 未找到图片补充内容: ID=${id}`);
    return content ?? null;
  }

  saveImageContent(content: ImageContentModel, ...drafts: DraftName[]): Promise<number | null> {
    const work = storing(drafts, (transaction) => writeRow(transaction, 'ImageContent', content.id, content.toJson()));
    return this.tryWrite<number | null>('❌ 保存图片补充内容失败: ', null, work);
  }

  /** The photos of all cards and organised pages. Fails when the database does. */
  async getPhotos(): Promise<string[]> {
    const photos = (table: string) => `SELECT image_path FROM ${table} WHERE image_path <> ''`;
    const rows = await (await this.ready).rawQuery(`${photos('Flashcard')} UNION ${photos('ImageContent')}`);
    return rows.map((row) => row.image_path as string);
  }

  /** Its picture goes too. */
  async deleteImageContent(id: number): Promise<boolean> {
    const deleted = await this.tryWrite('❌ 删除图片补充内容失败: ', null, async (transaction) => {
      const [content] = await readImageContents(transaction, 'id = ?', id);
      await deleteRow(transaction, 'ImageContent', id);
      return { photo: content?.imagePath };
    });
    if (deleted?.photo) {
      await this._files.delete(deleted.photo).catch((error) => {
        log('⚠️ 删除图片文件失败，但数据库记录已删除: ', error);
      });
    }
    return deleted !== null;
  }

  async #saveMarked(
    failure: string,
    noteId: number,
    store: (transaction: DatabaseExecutor) => Promise<number>,
    mark: MarkText,
    drafts: readonly DraftName[],
    completeUnmarked?: (transaction: DatabaseExecutor, id: number) => Promise<unknown>,
  ): Promise<StoredPassage | null> {
    const notes = registry.find(NoteProvider);
    const work = storing(drafts, async (transaction) => {
      const id = await store(transaction);
      const change = changeMarks((markdown) => mark(markdown, id));
      const announce = await notes.changeWithin(transaction, noteId, change);
      if (!announce) await completeUnmarked?.(transaction, id);
      return { id, announce };
    });
    const stored = await this.tryWrite(failure, null, work);
    stored?.announce?.();
    return stored && { id: stored.id, isMarked: stored.announce !== null };
  }

  /** Deletes records of one note together with the marks that lead to them, or nothing. True also when there are none. */
  async #deleteMarked(
    failure: string,
    operation: MarkdownOperation.question | MarkdownOperation.idea,
    where: string,
    id: number,
  ): Promise<boolean> {
    const notes = registry.find(NoteProvider);
    const table = operation === MarkdownOperation.question ? 'Question' : 'Inspiration';
    const deleted = await this.tryWrite(failure, null, async (transaction) => {
      const rows = await transaction.query(table, { columns: ['id', 'note_id'], where, whereArgs: [id] });
      await transaction.delete(table, { where, whereArgs: [id] });
      const marks = rows.map((row) => markIdOf(operation, row.id as number));
      const change = changeMarks((text) => marks.reduce((rest, mark) => unmarkedText(rest, operation, mark), text));
      const noteId = rows[0]?.note_id as number | undefined;
      return { announce: noteId === undefined ? null : await notes.changeWithin(transaction, noteId, change) };
    });
    deleted?.announce?.();
    return deleted !== null;
  }
}

const ofNoteNewestFirst = 'note_id = ? ORDER BY create_time DESC';
