import { merge, type Observable, Subject, skip } from 'rxjs';
import { clock, localIso } from '@/base/clock';
import { log } from '@/base/log';
import { AnalysisType, FlashcardAnalysisModel } from '@/models/flashcard_analysis_model';
import { type FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import type { ImageContentModel } from '@/models/image_content_model';
import type { InspirationModel } from '@/models/inspiration_model';
import { indexOfMember } from '@/models/map_values';
import type { QuestionModel } from '@/models/question_model';
import type { TagModel } from '@/models/tag_model';
import type { Database, DatabaseExecutor, DatabaseFactory } from '@/platform/database/database';
import type { AppFiles } from '@/platform/files';
import { BaseDbService } from '../base_db_service';
import { DatabaseSchemaManager } from '../database_schema_manager';
import type { NoteProvider } from '../note/note_provider';
import { readDueFlashcards } from './due_flashcards';
import {
  type AiCardStatistics,
  aiCards,
  allOf,
  type CardCondition,
  countAiCards,
  countBySubject,
  countCards,
  countPhotoCards,
  newestFirst,
  ofSubject,
  ofTypes,
  type PhotoCardStatistics,
  photoCards,
  readActiveSubjects,
  readCardPage,
  readSubjectsOf,
} from './flashcard_library';
import { readFlashcards, readSoundFlashcards, writeFlashcards } from './flashcard_rows';
import {
  countMistakes,
  emptyStatistics,
  type MistakeFilter,
  type MistakeStatistics,
  mistakes,
  readMistakes,
  writeMistake,
} from './mistake_book';
import {
  readImageContents,
  readInspirations,
  readQuestions,
  writeInspiration,
  writeQuestion,
} from './note_supplements';
import { deleteRow, writeRow } from './supplement_rows';

export interface NoteSupplements {
  inspirations: InspirationModel[];
  questions: QuestionModel[];
  /** Cards made from own photos. */
  flashcards: FlashcardModel[];
  imageContents: ImageContentModel[];
}

/**
 * The store of all that hangs on a note: flashcards with the mistake book, questions, ideas and image contents. Its
 * operations log their failures and answer null, false, 0 or an empty list, unless they say otherwise.
 */
export class NoteSupplementProvider extends BaseDbService {
  readonly dbName = DatabaseSchemaManager.dbName;
  readonly version = DatabaseSchemaManager.version;
  private readonly _changedCards = new Subject<FlashcardModel[]>();
  /** What was last announced of each card in this run. */
  private readonly _announced = new Map<number, string>();

  constructor(
    factory: DatabaseFactory,
    private readonly _files: AppFiles,
    private readonly _notes: NoteProvider,
  ) {
    super(factory);
  }

  /**
   * Emits now and after every write of notes or supplements, because deleting a note deletes its cards. Read with
   * `concatMap`, so that an older answer never replaces a newer one.
   */
  onNotesAndCards(): Observable<true> {
    const signal = async () => true as const;
    return merge(this.createUpdateStream(signal), this._notes.createUpdateStream(signal).pipe(skip(1)));
  }

  /** Gives the card's id, or null when it was not stored, for example because it was deleted meanwhile. */
  async saveFlashcard(card: FlashcardModel): Promise<number | null> {
    return (await this.saveFlashcards([card]))[0] ?? null;
  }

  /** Stores all of the cards, or none and gives an empty list. */
  async saveFlashcards(cards: readonly FlashcardModel[]): Promise<number[]> {
    const stored = await this._write('❌ 保存闪卡失败: ', (transaction) => writeFlashcards(transaction, cards));
    if (stored) this._announce(stored);
    return (stored ?? []).map((card) => card.id!);
  }

  getFlashcard(id: number): Promise<FlashcardModel | null> {
    return this._attempt(`❌ 查询闪卡失败: ID=${id}, 错误=`, null, async (database) => {
      const [card] = await readFlashcards(database, 'WHERE id = ?', [id]);
      if (!card) log(`⚠️ 未找到闪卡: ID=${id}`);
      return card ?? null;
    });
  }

  /** The newest change first. */
  getNoteFlashcards(noteId: number): Promise<FlashcardModel[]> {
    return this._attempt('❌ 获取闪卡列表失败: ', [], (database) =>
      readSoundFlashcards(database, `WHERE note_id = ? ${newestFirst}`, [noteId]),
    );
  }

  onNoteFlashcards(noteId: number): Observable<FlashcardModel[]> {
    return this.createUpdateStream(() => this.getNoteFlashcards(noteId));
  }

  getNoteFlashcardsByType(noteId: number, type: FlashcardType): Promise<FlashcardModel[]> {
    const { sql, args } = ofTypes('IN', [type]);
    return this._attempt('❌ 获取特定类型闪卡列表失败: ', [], (database) =>
      readFlashcards(database, `WHERE note_id = ? AND ${sql} ${newestFirst}`, [noteId, ...args]),
    );
  }

  getAllFlashcards(): Promise<FlashcardModel[]> {
    return this._attempt('❌ 获取闪卡列表失败: ', [], (database) => readSoundFlashcards(database, '', []));
  }

  async deleteFlashcard(id: number): Promise<boolean> {
    const deleted = await this._write('删除闪卡失败: ', (transaction) => deleteRow(transaction, 'Flashcard', id));
    return deleted !== null;
  }

  /** Gives the number of cards of the note. */
  async updateFlashcardsSubjectTagForNote(noteId: number, subjectTagId: number): Promise<number> {
    const values = { subject_tag_id: subjectTagId, update_time: localIso(clock.now()) };
    const changed = await this._write('❌ 更新题卡学科标签失败: ', (transaction) =>
      transaction.update('Flashcard', values, { where: 'note_id = ?', whereArgs: [noteId] }),
    );
    return changed ?? 0;
  }

  /** Saved cards whose times or kind changed since they were last saved in this run, each with its subject. */
  onFlashcardsIncremental(): Observable<FlashcardModel[]> {
    return this._changedCards.asObservable();
  }

  /** Pages count from 0; the newest change comes first, as in all lists of the library. */
  getAIFlashcardsWithPagination(
    page: number,
    pageSize: number,
    searchText: string | null = null,
    subjectTagId: number | null = null,
    type: FlashcardType | null = null,
  ): Promise<FlashcardModel[]> {
    return this._attempt('❌ 分页获取AI题卡列表失败: ', [], (database) =>
      readCardPage(database, aiCards({ searchText, subjectTagId }, type), page, pageSize),
    );
  }

  getAIFlashcardsStatistics(
    searchText: string | null = null,
    subjectTagId: number | null = null,
    type: FlashcardType | null = null,
  ): Promise<AiCardStatistics> {
    const none: AiCardStatistics = { total: 0, blank: 0, choice: 0, qa: 0, manual: 0 };
    return this._attempt('❌ 获取AI题卡统计信息失败: ', none, (database) =>
      countAiCards(database, { searchText, subjectTagId }, type),
    );
  }

  /** Cards made from own photos. */
  getFlashcardsWithPagination(
    page: number,
    pageSize: number,
    searchText: string | null = null,
    subjectTagId: number | null = null,
  ): Promise<FlashcardModel[]> {
    return this._attempt('❌ 分页获取闪卡列表失败: ', [], (database) =>
      readCardPage(database, photoCards({ searchText, subjectTagId }), page, pageSize),
    );
  }

  getManualEntryFlashcardsStatistics(
    searchText: string | null = null,
    subjectTagId: number | null = null,
  ): Promise<PhotoCardStatistics> {
    const none: PhotoCardStatistics = { total: 0, byTag: new Map(), blank: 0, choice: 0, qa: 0, manual: 0 };
    return this._attempt('❌ 获取手动添加题卡统计信息失败: ', none, (database) =>
      countPhotoCards(database, { searchText, subjectTagId }),
    );
  }

  /** Fails when the database does. */
  async getSubjectTagFlashcardsCount(
    tagId: number,
    { excludeTypes = [] }: { excludeTypes?: readonly FlashcardType[] } = {},
  ): Promise<number> {
    return countCards(await this.ready, allOf([ofSubject(tagId), ofTypes('NOT IN', excludeTypes)]));
  }

  /** The subjects that cards have; every subject while no card has one. */
  getActiveSubjectTags(): Promise<TagModel[]> {
    return this._attempt('❌ 获取活跃学科标签失败: ', [], readActiveSubjects);
  }

  getManualEntryCardCount(tagId: number): Promise<number> {
    return this._attempt('❌ 获取学科标签图片题卡统计失败: ', 0, (database) =>
      countCards(database, photoCards({ searchText: null, subjectTagId: tagId })),
    );
  }

  getManualEntrySubjectTags(): Promise<TagModel[]> {
    return this._attempt('❌ 获取图片题卡学科标签失败: ', [], (database) =>
      readSubjectsOf(database, photoCards({ searchText: null, subjectTagId: null })),
    );
  }

  /** Cards made between two moments, by the name of their subject; null stands for none. Fails when the database does. */
  async countFlashcardsBySubject(after: Date, before: Date): Promise<Map<string | null, number>> {
    return countBySubject(await this.ready, within('create_time', after, before));
  }

  /** Cards of the mistake book last answered wrongly between two moments; otherwise as above. */
  async countMistakesBySubject(after: Date, before: Date): Promise<Map<string | null, number>> {
    return countBySubject(await this.ready, allOf([mistakes, within('last_mistake_date', after, before)]));
  }

  /** Cards due before the end of today and not yet done, the most urgent first. */
  getTodayReviewFlashcards(): Promise<FlashcardModel[]> {
    return this._attempt('获取今日待复习闪卡失败: ', [], readDueFlashcards);
  }

  onTodayReviewFlashcards(): Observable<FlashcardModel[]> {
    return this.createUpdateStream(() => this.getTodayReviewFlashcards());
  }

  /** Marks the given object too. Each call counts as one more mistake. */
  async addToMistakeBook(card: FlashcardModel, answer: string): Promise<boolean> {
    if (card.id === null) {
      log('❌ 添加失败: 闪卡ID为空');
      return false;
    }
    const stored = await this._write('❌ 添加错题失败: ', (transaction) => writeMistake(transaction, card, answer));
    if (stored) this._announce([stored]);
    return stored !== null;
  }

  getMistakeBookFlashcards(filter: MistakeFilter = {}): Promise<FlashcardModel[]> {
    return this._attempt('❌ 获取错题本失败: ', [], (database) => readMistakes(database, filter));
  }

  getMistakeBookStatistics(): Promise<MistakeStatistics> {
    return this._attempt('❌ 获取错题统计信息失败: ', emptyStatistics(), countMistakes);
  }

  getMistakeBookSubjectTags(): Promise<TagModel[]> {
    return this._attempt('❌ 获取错题本学科标签列表失败: ', [], (database) => readSubjectsOf(database, mistakes));
  }

  getFlashcardAnalysis(flashcardId: number, type: AnalysisType): Promise<FlashcardAnalysisModel | null> {
    return this._attempt('❌ 查询闪卡分析失败: ', null, async (database) => {
      const [row] = await database.query('FlashcardAnalysis', {
        where: 'flashcard_id = ? AND type = ?',
        whereArgs: [flashcardId, indexOfMember(AnalysisType, type)],
        limit: 1,
      });
      return row ? FlashcardAnalysisModel.fromJson(row) : null;
    });
  }

  saveFlashcardAnalysis(analysis: FlashcardAnalysisModel): Promise<number | null> {
    return this._write('❌ 保存闪卡分析失败: ', (transaction) =>
      writeRow(transaction, 'FlashcardAnalysis', analysis.id, analysis.toJson()),
    );
  }

  getNoteQuestions(noteId: number): Promise<QuestionModel[]> {
    return this._attempt('获取问题失败: ', [], (database) => readQuestions(database, 'note_id = ?', noteId));
  }

  onNoteQuestions(noteId: number): Observable<QuestionModel[]> {
    return this.createUpdateStream(() => this.getNoteQuestions(noteId));
  }

  getQuestion(id: number): Promise<QuestionModel | null> {
    return this._attempt('获取问题失败: ', null, async (database) => {
      return (await readQuestions(database, 'id = ?', id))[0] ?? null;
    });
  }

  /** The questions that were asked on in the thread of a first question. */
  getFollowUpQuestions(id: number): Promise<QuestionModel[]> {
    return this._attempt('获取问题失败: ', [], (database) =>
      readQuestions(database, 'parent_id = ? AND id != parent_id', id),
    );
  }

  saveQuestion(question: QuestionModel): Promise<number | null> {
    return this._write('保存问题失败: ', (transaction) => writeQuestion(transaction, question));
  }

  /** Follow-ups stay, and watch streams hear of it with the next change of the store. */
  deleteQuestion(id: number): Promise<boolean> {
    return this._attempt('删除问题失败: ', false, (database) => deleteRow(database, 'Question', id));
  }

  getNoteInspirations(noteId: number): Promise<InspirationModel[]> {
    return this._attempt('获取灵感失败: ', [], (database) => readInspirations(database, 'note_id = ?', noteId));
  }

  onNoteInspirations(noteId: number): Observable<InspirationModel[]> {
    return this.createUpdateStream(() => this.getNoteInspirations(noteId));
  }

  getInspiration(id: number): Promise<InspirationModel | null> {
    return this._attempt('获取灵感失败: ', null, async (database) => {
      return (await readInspirations(database, 'id = ?', id))[0] ?? null;
    });
  }

  saveInspiration(inspiration: InspirationModel): Promise<number | null> {
    return this._write('❌ 保存灵感失败: ', (transaction) => writeInspiration(transaction, inspiration));
  }

  /** Watch streams hear of it with the next change of the store. */
  deleteInspiration(id: number): Promise<boolean> {
    return this._attempt('删除灵感失败: ', false, (database) => deleteRow(database, 'Inspiration', id));
  }

  /** The newest first. */
  getNoteImageContents(noteId: number): Promise<ImageContentModel[]> {
    return this._attempt('❌ 获取图片补充内容列表失败: ', [], (database) =>
      readImageContents(database, 'note_id = ? ORDER BY create_time DESC', noteId),
    );
  }

  getImageContent(id: number): Promise<ImageContentModel | null> {
    return this._attempt(`❌ 查询图片补充内容失败: ID=${id}, 错误=`, null, async (database) => {
      const [content] = await readImageContents(database, 'id = ?', id);
      if (!content) log(`⚠️ 未找到图片补充内容: ID=${id}`);
      return content ?? null;
    });
  }

  saveImageContent(content: ImageContentModel): Promise<number | null> {
    return this._write('❌ 保存图片补充内容失败: ', (transaction) =>
      writeRow(transaction, 'ImageContent', content.id, content.toJson()),
    );
  }

  /** Its picture goes too. */
  async deleteImageContent(id: number): Promise<boolean> {
    const content = await this.getImageContent(id);
    const deleted = await this._write('❌ 删除图片补充内容失败: ', (transaction) =>
      deleteRow(transaction, 'ImageContent', id),
    );
    if (deleted && content?.imagePath) {
      await this._files.delete(content.imagePath).catch((error) => {
        log('⚠️ 删除图片文件失败，但数据库记录已删除: ', error);
      });
    }
    return deleted ?? false;
  }

  async getAllNoteSupplements(noteId: number): Promise<NoteSupplements> {
    const [inspirations, questions, flashcards, imageContents] = await Promise.all([
      this.getNoteInspirations(noteId),
      this.getNoteQuestions(noteId),
      this.getNoteFlashcardsByType(noteId, FlashcardType.manualEntry),
      this.getNoteImageContents(noteId),
    ]);
    return { inspirations, questions, flashcards, imageContents };
  }

  /** Gives `otherwise` when the work fails. */
  private async _attempt<T>(failure: string, otherwise: T, work: (database: Database) => Promise<T>): Promise<T> {
    try {
      return await work(await this.ready);
    } catch (error) {
      log(failure, error);
      return otherwise;
    }
  }

  /** Writes all or nothing and tells the watch streams. Gives null when it fails. */
  private async _write<T>(failure: string, write: (transaction: DatabaseExecutor) => Promise<T>): Promise<T | null> {
    return this._attempt(failure, null, async (database) => {
      const result = await database.transaction(write);
      this.triggerUpdate();
      return result;
    });
  }

  private _announce(cards: readonly FlashcardModel[]): void {
    const changed = cards.filter((card) => {
      const state = [card.createTime.getTime(), card.updateTime.getTime(), card.type].join('_');
      const isChanged = this._announced.get(card.id!) !== state;
      this._announced.set(card.id!, state);
      return isChanged;
    });
    if (changed.length > 0) queueMicrotask(() => this._changedCards.next(changed));
  }
}

function within(column: 'create_time' | 'last_mistake_date', after: Date, before: Date): CardCondition {
  return { sql: `${column} > ? AND ${column} < ?`, args: [localIso(after), localIso(before)] };
}
