import { computed, makeObservable, observable, observableRef, runInAction, when } from 'mobx';
import { navigator } from '@/core/navigator';
import type { FlashcardModel } from '@/models/flashcard_model';
import type { GeneratedCards } from '@/models/flashcard_parser_util';
import { type CardKind, newCardKinds } from '../card_kinds';
import type { FlashcardManagerController } from './flashcard_manager_controller';
import { asUnsaved, newUnsavedCards, type UnsavedCards } from './unsaved_cards';

const atBottom = { position: 'bottom', duration: 2000 } as const;

/** Cards that were just made, while the student chooses which of them to keep. */
export class FlashcardPreviewController {
  cards: readonly FlashcardModel[];
  /** All of them are stored, or there are none. */
  isSaved = false;
  readonly draft: UnsavedCards;
  /** Says how many of the cards could not be read; empty when all could. */
  readonly unreadText: string;
  /** The ids of those that are stored already, so that none is stored twice. */
  readonly #stored = new Map<FlashcardModel, number>();
  readonly #manager: FlashcardManagerController;
  readonly #unread: number;

  constructor(
    { cards, unread }: GeneratedCards,
    manager: FlashcardManagerController,
    draft = newUnsavedCards(manager.noteId),
  ) {
    this.cards = cards;
    this.#unread = unread;
    this.unreadText = unread > 0 ? `${cards.length + unread} 道题中有 ${unread} 道未能识别` : '';
    this.#manager = manager;
    this.draft = draft;
    makeObservable(this, { cards: observableRef, isSaved: observable, groups: computed });
    this.#keepDraft();
  }

  get isSaving(): boolean {
    return this.draft.isSaving;
  }

  /** The kinds that there are, each with its cards. */
  get groups(): { kind: CardKind; cards: FlashcardModel[] }[] {
    return newCardKinds
      .map((kind) => ({ kind, cards: this.cards.filter(({ type }) => type === kind.type) }))
      .filter(({ cards }) => cards.length > 0);
  }

  /** Stores what is not stored yet. False when that failed, which the student is told, or is going on already. */
  async save(): Promise<boolean> {
    if (this.isSaving) return false;
    const added = this.cards.filter((card) => !this.#stored.has(card));
    if (added.length === 0) return true;
    const unsaved = asUnsaved(added, this.#unread);
    const isStored = await this.draft.save(
      () => unsaved,
      async () => {
        const ids = await this.#manager.saveCards(added, this.draft.name);
        for (const [index, id] of ids.entries()) this.#stored.set(added[index]!, id);
        return ids.length > 0;
      },
    );
    this.#keepDraft();
    if (!isStored) navigator.snackbar('保存失败', '题卡保存失败，请重试', { ...atBottom, tone: 'error' });
    return isStored;
  }

  /** Takes the card out, and where it is stored, out of the store as well. */
  async remove(card: FlashcardModel): Promise<void> {
    await when(() => !this.isSaving);
    if (!this.cards.includes(card)) return;
    const id = this.#stored.get(card);
    if (id !== undefined && !(await this.#manager.deleteCard(id))) {
      navigator.snackbar('删除失败', '无法删除题卡，请稍后再试', { ...atBottom, tone: 'error' });
      return;
    }
    this.#keep((other) => other !== card);
    navigator.snackbar('删除成功', '已移除题卡', atBottom);
  }

  /** For a card that was deleted elsewhere. */
  forget(id: number): void {
    this.#keep((card) => this.#stored.get(card) !== id);
  }

  #keep(stays: (card: FlashcardModel) => boolean): void {
    runInAction(() => {
      this.cards = this.cards.filter(stays);
    });
    this.#keepDraft();
  }

  #keepDraft(): void {
    const cards = this.cards.filter((card) => !this.#stored.has(card));
    runInAction(() => {
      this.isSaved = cards.length === 0;
    });
    if (!this.isSaved) this.draft.keepNow(asUnsaved(cards, this.#unread));
    else this.draft.end();
  }
}
