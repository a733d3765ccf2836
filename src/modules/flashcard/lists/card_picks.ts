import { makeAutoObservable, reaction } from 'mobx';
import type { FlashcardModel } from '@/models/flashcard_model';
import { ListSelection } from '@/widgets/list/list_selection';

/** The cards that the student picks from a list. Of cards that leave the list none stays picked. */
export class CardPicks {
  /** Also while no card is picked yet. */
  isPicking = false;
  readonly #selection = new ListSelection<FlashcardModel>();
  readonly #list: () => readonly FlashcardModel[];

  constructor(list: () => readonly FlashcardModel[]) {
    this.#list = list;
    makeAutoObservable(this, { has: false }, { autoBind: true });
  }

  /** Lasts until the returned function is called. */
  follow(): () => void {
    return reaction(this.#list, this.#selection.retain);
  }

  /** In the order of the list. */
  get cards(): readonly FlashcardModel[] {
    return this.#list().filter((card) => this.has(card));
  }

  get areAll(): boolean {
    return this.cards.length === this.#list().length;
  }

  /** A view that asks draws again only when this card is picked or dropped. */
  has(card: FlashcardModel): boolean {
    return this.#selection.has(card);
  }

  /** The card, if there is one, is the first. */
  start(card?: FlashcardModel): void {
    this.isPicking = true;
    this.#selection.replace(card ? [card] : []);
  }

  toggle(card: FlashcardModel): void {
    this.#selection.toggle(card);
  }

  toggleAll(): void {
    this.#selection.replace(this.areAll ? [] : this.#list());
  }

  end(): void {
    this.isPicking = false;
    this.#selection.replace([]);
  }
}
