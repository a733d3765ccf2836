import { makeAutoObservable, observableRef } from 'mobx';
import { firstTap } from '@/base/first_tap';
import type { FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { deleteCardAfterQuestion } from './card_deletion';

/** The cards of one page, which kind of them it shows, and how they are removed. */
export class FlashcardDetailController {
  allCards: readonly FlashcardModel[];
  /** null for all kinds. It stays when its last card is gone. */
  filterType: FlashcardType | null = null;
  readonly #deleting = firstTap();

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
    await this.#deleting(async () => {
      if (await deleteCardAfterQuestion(() => onDelete(card.id!))) this.removeCard(card);
    });
  }
}
