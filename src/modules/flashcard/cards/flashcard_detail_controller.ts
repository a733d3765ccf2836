import { makeAutoObservable, observableRef } from 'mobx';
import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import type { FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { confirm } from '@/widgets/dialogs';

const atBottom = { position: 'bottom', duration: 2000 } as const;

/** The cards of one page, which kind of them it shows, and how they are removed. */
export class FlashcardDetailController {
  allCards: readonly FlashcardModel[];
  /** null for all kinds. It stays when its last card is gone. */
  filterType: FlashcardType | null = null;
  #isDeleting = false;

  constructor(cards: readonly FlashcardModel[]) {
    this.allCards = cards;
    makeAutoObservable(this, { allCards: observableRef }, { autoBind: true });
  }

  get filteredCards(): readonly FlashcardModel[] {
    return this.filterType === null ? this.allCards : this.cardsOf(this.filterType);
  }

  cardsOf(type: FlashcardType): readonly FlashcardModel[] {
    return this.allCards.filter((card) => card.type === type);
  }

  /** The kind that is shown already gives way to all cards. */
  applyFilter(type: FlashcardType | null): void {
    this.filterType = type === this.filterType ? null : type;
  }

  removeCard(removed: FlashcardModel): void {
    this.allCards = this.allCards.filter((card) => card !== removed);
  }

  /** Asks first. While one card is being deleted, no other is. */
  async deleteCard(card: FlashcardModel, onDelete: (cardId: number) => Promise<boolean>): Promise<void> {
    if (this.#isDeleting) return;
    this.#isDeleting = true;
    try {
      const text = '确定要删除这张题卡吗？此操作不可撤销。';
      if (!(await confirm({ title: '确认删除', text, confirmLabel: '删除', isDangerous: true }))) return;
      if (await onDelete(card.id!)) {
        this.removeCard(card);
        navigator.snackbar('删除成功', '已删除题卡', atBottom);
        return;
      }
    } catch (error) {
      log('❌ 删除题卡失败: ', error);
    } finally {
      this.#isDeleting = false;
    }
    navigator.snackbar('删除失败', '无法删除题卡，请稍后再试', { ...atBottom, tone: 'error' });
  }
}
