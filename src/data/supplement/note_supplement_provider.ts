import type { Observable } from 'rxjs';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { type FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import type { ImageContentModel } from '@/models/image_content_model';
import type { InspirationModel } from '@/models/inspiration_model';
import { indexOfMember } from '@/models/map_values';
import { NoteFormat } from '@/models/note_model';
import type { QuestionModel } from '@/models/question_model';
import { type DatabaseExecutor, DatabaseFactory } from '@/platform/database/database';
import { AppFiles } from '@/platform/files';
import { MainDbService } from '../main_db_service';
import { NoteProvider } from '../note/note_provider';
import { storing } from '../stored_drafts';
import { FlashcardProvider } from './flashcard_provider';
import { readFlashcards } from './flashcard_rows';
import {
  deleteThread,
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

  getQuestion(id: number): Promise<QuestionModel | null> {
    return this.attempt('获取问题失败: ', null, async (database) => {
      return (await readQuestions(database, 'id = ?', id))[0] ?? null;
    });
  }

  /** The questions that were asked on in the thread of a first question. */
  getFollowUpQuestions(id: number): Promise<QuestionModel[]> {
    return this.attempt('获取问题失败: ', [], (database) =>
      readQuestions(database, 'parent_id = ? AND id != parent_id', id),
    );
  }

  saveQuestion(question: QuestionModel, ...drafts: string[]): Promise<number | null> {
    const work = storing(drafts, (transaction) => writeQuestion(transaction, question));
    return this.tryWrite<number | null>('保存问题失败: ', null, work);
  }

  /** Stores a question about a part of its note and marks it there: both or neither. */
  saveMarkedQuestion(question: QuestionModel, mark: MarkText, ...drafts: string[]): Promise<StoredPassage | null> {
    const store = (transaction: DatabaseExecutor) => writeQuestion(transaction, question);
    return this.#saveMarked('保存问题失败: ', question.noteId, store, mark, drafts);
  }

  /** Its follow-ups stay. */
  deleteQuestion(id: number): Promise<boolean> {
    return this.tryWrite('删除问题失败: ', false, (transaction) => deleteRow(transaction, 'Question', id));
  }

  /** Deletes the question and all that was asked on in its thread, or nothing. */
  deleteQuestionWithFollowUps(id: number): Promise<boolean> {
    return this.tryWrite('删除问题失败: ', false, (transaction) => deleteThread(transaction, id));
  }

  // --- Ideas

  getNoteInspirations(noteId: number): Promise<InspirationModel[]> {
    return this.attempt('获取灵感失败: ', [], (database) => readInspirations(database, 'note_id = ?', noteId));
  }

  onNoteInspirations(noteId: number): Observable<InspirationModel[]> {
    return this.createUpdateStream(() => this.getNoteInspirations(noteId));
  }

  getInspiration(id: number): Promise<InspirationModel | null> {
    return this.attempt('获取灵感失败: ', null, async (database) => {
      return (await readInspirations(database, 'id = ?', id))[0] ?? null;
    });
  }

  /** Its text is what the named drafts hold. */
  saveInspiration(inspiration: InspirationModel, ...drafts: string[]): Promise<number | null> {
    const work = storing(drafts, (transaction) => writeInspiration(transaction, inspiration));
    return this.tryWrite<number | null>('❌ 保存灵感失败: ', null, work);
  }

  /** Stores an idea about a part of its note and marks it there: both or neither. */
  saveMarkedInspiration(
    inspiration: InspirationModel,
    mark: MarkText,
    ...drafts: string[]
  ): Promise<StoredPassage | null> {
    const store = (transaction: DatabaseExecutor) => writeInspiration(transaction, inspiration);
    return this.#saveMarked('❌ 保存灵感失败: ', inspiration.noteId, store, mark, drafts);
  }

  deleteInspiration(id: number): Promise<boolean> {
    return this.tryWrite('删除灵感失败: ', false, (transaction) => deleteRow(transaction, 'Inspiration', id));
  }

  // --- Pages organised from photos

  /** The newest first. */
  getNoteImageContents(noteId: number): Promise<ImageContentModel[]> {
    return this.attempt('❌ 获取图片补充内容列表失败: ', [], (database) =>
      readImageContents(database, ofNoteNewestFirst, noteId),
    );
  }

  getImageContent(id: number): Promise<ImageContentModel | null> {
    return this.attempt(`❌ 查询图片补充内容失败: ID=${id}, 错误=`, null, async (database) => {
      const [content] = await readImageContents(database, 'id = ?', id);
      if (!content) log(`⚠️ 未找到图片补充内容: ID=${id}`);
      return content ?? null;
    });
  }

  saveImageContent(content: ImageContentModel, ...drafts: string[]): Promise<number | null> {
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
    const content = await this.getImageContent(id);
    const isDeleted = await this.tryWrite('❌ 删除图片补充内容失败: ', false, (transaction) =>
      deleteRow(transaction, 'ImageContent', id),
    );
    if (isDeleted && content?.imagePath) {
      await this._files.delete(content.imagePath).catch((error) => {
        log('⚠️ 删除图片文件失败，但数据库记录已删除: ', error);
      });
    }
    return isDeleted;
  }

  async #saveMarked(
    failure: string,
    noteId: number,
    store: (transaction: DatabaseExecutor) => Promise<number>,
    mark: MarkText,
    drafts: readonly string[],
  ): Promise<StoredPassage | null> {
    const notes = registry.find(NoteProvider);
    const work = storing(drafts, async (transaction) => {
      const id = await store(transaction);
      const announce = await notes.changeWithin(transaction, noteId, (note) => {
        const content = note.format === NoteFormat.richText ? null : mark(note.content, id);
        return content === null ? null : note.copyWith({ content, updateTime: clock.now() });
      });
      return { id, announce };
    });
    const stored = await this.tryWrite(failure, null, work);
    stored?.announce?.();
    return stored && { id: stored.id, isMarked: stored.announce !== null };
  }
}

const ofNoteNewestFirst = 'note_id = ? ORDER BY create_time DESC';
