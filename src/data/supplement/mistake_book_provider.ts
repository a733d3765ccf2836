import { log } from '@/base/log';
import type { FlashcardModel } from '@/models/flashcard_model';
import type { TagModel } from '@/models/tag_model';
import type { DatabaseFactory } from '@/platform/database/database';
import { BaseDbService } from '../base_db_service';
import { DatabaseSchemaManager } from '../database_schema_manager';
import { allOf, countBySubject, readSubjectsOf, within } from './flashcard_library';
import type { FlashcardProvider } from './flashcard_provider';
import {
  countMistakes,
  emptyStatistics,
  type MistakeFilter,
  type MistakeStatistics,
  mistakes,
  readMistakes,
  writeMistake,
} from './mistake_book';

/**
 * The store of the mistake book, the cards that the student answered wrongly. Its operations log their failures and
 * answer false or nothing, unless they say otherwise.
 */
export class MistakeBookProvider extends BaseDbService {
  readonly dbName = DatabaseSchemaManager.dbName;
  readonly version = DatabaseSchemaManager.version;

  constructor(
    factory: DatabaseFactory,
    private readonly _cards: FlashcardProvider,
  ) {
    super(factory, _cards);
  }

  /** Marks the given object too. Each call counts as one more mistake. */
  async addToMistakeBook(card: FlashcardModel, answer: string): Promise<boolean> {
    if (card.id === null) {
      log('❌ 添加失败: 闪卡ID为空');
      return false;
    }
    const stored = await this.tryWrite('❌ 添加错题失败: ', null, (transaction) =>
      writeMistake(transaction, card, answer),
    );
    if (stored) this._cards.announceCards([stored]);
    return stored !== null;
  }

  getMistakeBookFlashcards(filter: MistakeFilter = {}): Promise<FlashcardModel[]> {
    return this.attempt('❌ 获取错题本失败: ', [], (database) => readMistakes(database, filter));
  }

  getMistakeBookStatistics(): Promise<MistakeStatistics> {
    return this.attempt('❌ 获取错题统计信息失败: ', emptyStatistics(), countMistakes);
  }

  getMistakeBookSubjectTags(): Promise<TagModel[]> {
    return this.attempt('❌ 获取错题本学科标签列表失败: ', [], (database) => readSubjectsOf(database, mistakes));
  }

  /**
   * Cards of the mistake book last answered wrongly between two moments, by the name of their subject; null stands for
   * none. Fails when the database does.
   */
  async countMistakesBySubject(after: Date, before: Date): Promise<Map<string | null, number>> {
    return countBySubject(await this.ready, allOf([mistakes, within('last_mistake_date', after, before)]));
  }
}
