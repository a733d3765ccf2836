import { map, merge, type Observable, Subject } from 'rxjs';
import { clock, localIso } from '@/base/clock';
import { log } from '@/base/log';
import type { DraftName } from '@/core/draft_kinds';
import { Draft, endDrafts } from '@/core/drafts';
import { registry } from '@/core/registry';
import { AnalysisType, FlashcardAnalysisModel } from '@/models/flashcard_analysis_model';
import type { FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { indexOfMember } from '@/models/map_values';
import { DatabaseFactory, type QueryOptions, type Row } from '@/platform/database/database';
import type { WrittenIds } from '../base_db_service';
import { MainDbService } from '../main_db_service';
import { NoteProvider } from '../note/note_provider';
import { storing } from '../stored_drafts';
import { readDueFlashcards } from './due_flashcards';
import {
  type CardRange,
  countBySubject,
  countLibrarySubjects,
  countTypes,
  type LibraryFilter,
  libraryCards,
  newestFirst,
  readCardIds,
  readNoteCards,
  type SubjectCount,
  within,
} from './flashcard_library';
import { readFlashcards, writeFlashcards } from './flashcard_rows';
import { writeRow } from './supplement_rows';

const isListed = 'id IN (SELECT value FROM json_each(?))';

/** What had arrived of the analyses of these cards. */
function endAnalyses(ids: readonly number[]): void {
  for (const name of Draft.names('note/')) {
    const id = /^note\/\d+\/card-analysis\/(\d+)\//.exec(name)?.[1];
    if (id && ids.includes(Number(id))) endDrafts(name);
  }
}

/**
 * The store of all flashcards: those of a note, the library with the cards of all notes, the day's review list, and
 * what the model wrote about a card. Its operations log their failures and answer null, false, 0 or an empty list,
 * unless they say otherwise.
 */
export class FlashcardProvider extends MainDbService {
  protected override readonly datedTables = [
    { name: 'Flashcard', time: 'update_time', others: ['create_time'] },
    { name: 'Flashcard', time: 'last_mistake_date' },
    { name: 'FlashcardAnalysis', time: 'update_time', others: ['create_time'] },
  ];
  readonly #changedCards = new Subject<FlashcardModel[]>();
  /** What was last announced of each card in this run. */
  readonly #announced = new Map<number, string>();

  constructor(
    factory = registry.find(DatabaseFactory),
    private readonly _notes = registry.find(NoteProvider),
  ) {
    super(factory);
  }

  // --- Single cards and those of a note

  /** Gives the card's id, or null when it was not stored, for example because it was deleted meanwhile. */
  async saveFlashcard(card: FlashcardModel): Promise<number | null> {
    return (await this.saveFlashcards([card]))[0] ?? null;
  }

  /** Stores all of the cards, or none and gives an empty list. They are what the named drafts hold. */
  async saveFlashcards(cards: readonly FlashcardModel[], ...drafts: DraftName[]): Promise<number[]> {
    const ids = cards.flatMap(({ id }) => id ?? []);
    const stored = await this.tryWrite(
      '❌ 保存闪卡失败: ',
      [],
      storing(drafts, (transaction) => writeFlashcards(transaction, cards)),
      ids,
    );
    this.announceCards(stored);
    return stored.map((card) => card.id!);
  }

  /** Fails when the database does. */
  async getFlashcard(id: number): Promise<FlashcardModel | null> {
    const [card] = await this.getFlashcardsByIds([id]);
    if (!card) log(`⚠️ 未找到闪卡: ID=${id}`);
    return card ?? null;
  }

  /** The newest change first. Fails when the database does, so that nobody takes the note for one without cards. */
  async getNoteFlashcards(noteId: number): Promise<FlashcardModel[]> {
    return readFlashcards(await this.ready, `WHERE note_id = ? ${newestFirst}`, [noteId]);
  }

  onNoteFlashcards(noteId: number): Observable<FlashcardModel[]> {
    return this.createUpdateStream(() => this.getNoteFlashcards(noteId));
  }

  getNoteFlashcardsByType(noteId: number, type: FlashcardType): Promise<FlashcardModel[]> {
    return this.attempt('❌ 获取特定类型闪卡列表失败: ', [], (database) => readNoteCards(database, noteId, type));
  }

  /** Those of them that there are, in no certain order. Fails when the database does. */
  async getFlashcardsByIds(ids: readonly number[]): Promise<FlashcardModel[]> {
    return ids.length > 0 ? readFlashcards(await this.ready, `WHERE ${isListed}`, [JSON.stringify(ids)]) : [];
  }

  getAllFlashcards(): Promise<FlashcardModel[]> {
    return this.attempt('❌ 获取闪卡列表失败: ', [], (database) => readFlashcards(database, '', []));
  }

  deleteFlashcard(id: number): Promise<boolean> {
    return this.deleteFlashcards([id]);
  }

  /** All of them or none. One that is gone already counts as deleted. */
  async deleteFlashcards(ids: readonly number[]): Promise<boolean> {
    const areDeleted = await this.tryWrite(
      '删除闪卡失败: ',
      false,
      async (transaction) => {
        await transaction.delete('Flashcard', { where: isListed, whereArgs: [JSON.stringify(ids)] });
        return true;
      },
      ids,
    );
    if (areDeleted) endAnalyses(ids);
    return areDeleted;
  }

  /** All cards that end with these notes, and those among them that are in the mistake book; null when nobody can tell. */
  countCardsOfNotes(noteIds: readonly number[]): Promise<{ cards: number; mistakes: number } | null> {
    return this.attempt('❌ 统计笔记的题卡失败: ', null, async (database) => {
      const [row] = await database.query('Flashcard', {
        columns: ['COUNT(*) AS cards', 'COUNT(*) FILTER (WHERE is_in_mistake_book = 1) AS mistakes'],
        where: 'note_id IN (SELECT value FROM json_each(?))',
        whereArgs: [JSON.stringify(noteIds)],
      });
      return { cards: row!.cards as number, mistakes: row!.mistakes as number };
    });
  }

  /** Gives the number of cards of the note. */
  updateFlashcardsSubjectTagForNote(noteId: number, subjectTagId: number): Promise<number> {
    const values = { subject_tag_id: subjectTagId, update_time: localIso(clock.now()) };
    return this.#changeSubject(noteId, values, { where: 'note_id = ?', whereArgs: [noteId] });
  }

  /** For cards that are older than the subject of their note. They keep their place in the lists. */
  async fillSubjectTagForNote(noteId: number, subjectTagId: number, unsortedTagId: number | null): Promise<void> {
    const where = 'note_id = ? AND (subject_tag_id IS NULL OR subject_tag_id = ?)';
    const whereArgs = [noteId, unsortedTagId];
    await this.#changeSubject(noteId, { subject_tag_id: subjectTagId }, { where, whereArgs });
  }

  async #changeSubject(noteId: number, values: Row, filter: QueryOptions): Promise<number> {
    const stored = await this.tryWrite<FlashcardModel[]>('❌ 更新题卡学科标签失败: ', [], async (transaction) => {
      await transaction.update('Flashcard', values, filter);
      return readFlashcards(transaction, 'WHERE note_id = ?', [noteId]);
    });
    this.announceCards(stored);
    return stored.length;
  }

  // --- Changes

  /** As `writtenIds`, and after every write of notes, because deleting a note deletes its cards. */
  onNotesAndCards(): Observable<WrittenIds> {
    return merge(this.writtenIds, this._notes.writtenIds.pipe(map(() => null)));
  }

  /** Saved cards whose times, kind or subject changed since they were last saved in this run, each with its subject. */
  onFlashcardsIncremental(): Observable<FlashcardModel[]> {
    return this.#changedCards.asObservable();
  }

  /** For stores that write cards, too. */
  announceCards(cards: readonly FlashcardModel[]): void {
    const changed = cards.filter((card) => {
      const state = [card.createTime.getTime(), card.updateTime.getTime(), card.type, card.subjectTagId].join('_');
      const isChanged = this.#announced.get(card.id!) !== state;
      this.#announced.set(card.id!, state);
      return isChanged;
    });
    if (changed.length > 0) queueMicrotask(() => this.#changedCards.next(changed));
  }

  // --- The library

  // The newest change comes first. Nothing hides a failure: a library that cannot be read is not empty.

  async getLibraryIds(filter: LibraryFilter, range: CardRange): Promise<number[]> {
    return readCardIds(await this.ready, libraryCards(filter), newestFirst, range);
  }

  async countLibraryTypes(filter: LibraryFilter): Promise<Map<FlashcardType, number>> {
    return countTypes(await this.ready, libraryCards(filter));
  }

  /** All subjects that cards of these kinds have, in their usual order. */
  async countLibrarySubjects(types: readonly FlashcardType[]): Promise<SubjectCount[]> {
    return countLibrarySubjects(await this.ready, types);
  }

  /** Cards made between two moments, by the name of their subject; null stands for none. Fails when the database does. */
  async countFlashcardsBySubject(start: Date, end: Date): Promise<Map<string | null, number>> {
    return countBySubject(await this.ready, within('create_time', start, end), 'oldest');
  }

  /** Cards due before the end of today and not yet done, the most urgent first. */
  getTodayReviewFlashcards(): Promise<FlashcardModel[]> {
    return this.attempt('获取今日待复习闪卡失败: ', [], readDueFlashcards);
  }

  onTodayReviewFlashcards(): Observable<FlashcardModel[]> {
    return this.createUpdateStream(() => this.getTodayReviewFlashcards());
  }

  // --- What the model wrote about a card

  getFlashcardAnalysis(flashcardId: number, type: AnalysisType): Promise<FlashcardAnalysisModel | null> {
    return this.attempt('❌ 查询闪卡分析失败: ', null, async (database) => {
      const [row] = await database.query('FlashcardAnalysis', {
        where: 'flashcard_id = ? AND type = ?',
        whereArgs: [flashcardId, indexOfMember(AnalysisType, type)],
        limit: 1,
      });
      return row ? FlashcardAnalysisModel.fromJson(row) : null;
    });
  }

  saveFlashcardAnalysis(analysis: FlashcardAnalysisModel): Promise<number | null> {
    return this.tryWrite<number | null>('❌ 保存闪卡分析失败: ', null, (transaction) =>
      writeRow(transaction, 'FlashcardAnalysis', analysis.id, analysis.toJson()),
    );
  }
}
