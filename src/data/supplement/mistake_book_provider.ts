import { log } from '@/base/log';
import { registry } from '@/core/registry';
import {
  type ErrorAttribution,
  ErrorAttributionType,
  type FlashcardModel,
  type FlashcardType,
} from '@/models/flashcard_model';
import type { TagModel } from '@/models/tag_model';
import { type DatabaseExecutor, DatabaseFactory } from '@/platform/database/database';
import { allOf } from '../conditions';
import { MainDbService } from '../main_db_service';
import { type CardRange, countBySubject, countTypes, readSubjectsOf, within } from './flashcard_library';
import { FlashcardProvider } from './flashcard_provider';
import {
  changeCard,
  countMistakes,
  emptyStatistics,
  type MistakeFilter,
  type MistakeStatistics,
  mistakeCards,
  mistakes,
  readMistakeIds,
  readMistakes,
  writeMistake,
} from './mistake_book';

/**
 * The store of the mistake book, the cards that the student answered wrongly. Its operations log their failures and
 * answer false or nothing, unless they say otherwise.
 */
export class MistakeBookProvider extends MainDbService {
  constructor(
    factory = registry.find(DatabaseFactory),
    private readonly _cards = registry.find(FlashcardProvider),
  ) {
    super(factory, _cards);
  }

  /** Each call counts as one more mistake. */
  addToMistakeBook(card: FlashcardModel, answer: string, cause?: ErrorAttribution): Promise<boolean> {
    return this.#change('❌ 添加错题失败: ', card, (transaction, id) => writeMistake(transaction, id, answer, cause));
  }

  /** Adds to the causes of the card's mistakes, in place of "其他"; the latest counts. */
  addErrorAttribution(card: FlashcardModel, cause: ErrorAttribution): Promise<boolean> {
    return this.#change('❌ 保存错误原因失败: ', card, (transaction, id) =>
      changeCard(transaction, id, ({ errorAttributions: causes }) => {
        const known = causes.filter(({ type }) => type !== ErrorAttributionType.other);
        causes.splice(0, causes.length, ...known, cause);
      }),
    );
  }

  getMistakeBookFlashcards(filter: MistakeFilter = {}): Promise<FlashcardModel[]> {
    return this.attempt('❌ 获取错题本失败: ', [], (database) => readMistakes(database, filter));
  }

  /** Section by section, as the book shows them. Fails when the database does: a book that can't be read is not empty. */
  async getMistakeIds(filter: MistakeFilter, range: CardRange): Promise<number[]> {
    return readMistakeIds(await this.ready, filter, range);
  }

  /** Fails when the database does. */
  async countMistakeTypes(filter: MistakeFilter): Promise<Map<FlashcardType, number>> {
    return countTypes(await this.ready, mistakeCards(filter));
  }

  getMistakeBookStatistics(): Promise<MistakeStatistics> {
    return this.attempt('❌ 获取错题统计信息失败: ', emptyStatistics(), countMistakes);
  }

  /** Fails when the database does. */
  async getMistakeBookSubjectTags(): Promise<TagModel[]> {
    return readSubjectsOf(await this.ready, mistakes);
  }

  /**
   * Cards of the mistake book last answered wrongly between two moments, by the name of their subject; null stands for
   * none. Fails when the database does.
   */
  async countMistakesBySubject(start: Date, end: Date): Promise<Map<string | null, number>> {
    const made = allOf([mistakes, within('last_mistake_date', start, end)]);
    return countBySubject(await this.ready, made, 'last changed');
  }

  /** Only what is stored shows on the given object, too. */
  async #change(
    failure: string,
    card: FlashcardModel,
    write: (transaction: DatabaseExecutor, id: number) => Promise<FlashcardModel>,
  ): Promise<boolean> {
    const { id } = card;
    if (id === null) {
      log(`${failure}闪卡ID为空`);
      return false;
    }
    const stored = await this.tryWrite(failure, null, (transaction) => write(transaction, id), [id]);
    if (!stored) return false;
    card.followMistakes(stored);
    this._cards.announceCards([stored]);
    return true;
  }
}
