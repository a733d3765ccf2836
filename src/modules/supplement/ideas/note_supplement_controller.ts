import { createAtom } from 'mobx';
import type { Observable, Subscription } from 'rxjs';
import { clock } from '@/base/clock';
import { registry } from '@/core/registry';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import type { InspirationModel } from '@/models/inspiration_model';

/** What the student added to one note. The lists follow their store, but only while something observes them. */
export class NoteSupplementController {
  readonly #store = registry.find(NoteSupplementProvider);
  readonly #cards = registry.find(FlashcardProvider);
  readonly #inspirations;
  readonly #questions;
  readonly #flashcards;
  readonly #dueFlashcards;

  constructor(readonly noteId: number) {
    this.#inspirations = new FollowedList(this.#store.onNoteInspirations(noteId));
    this.#questions = new FollowedList(this.#store.onNoteQuestions(noteId));
    this.#flashcards = new FollowedList(this.#cards.onNoteFlashcards(noteId));
    this.#dueFlashcards = new FollowedList(this.#cards.onTodayReviewFlashcards());
  }

  /** The controller of a note, registered for as long as a page that asked for it is open. */
  static of(noteId: number): NoteSupplementController {
    return registry.ensure(NoteSupplementController, () => new NoteSupplementController(noteId), {
      tag: `note_supplements_${noteId}`,
    });
  }

  get inspirations() {
    return this.#inspirations.items;
  }

  get questions() {
    return this.#questions.items;
  }

  get flashcards() {
    return this.#flashcards.items;
  }

  /** Those that are due today. */
  get todayReviewFlashcards() {
    return this.#dueFlashcards.items.filter(({ noteId }) => noteId === this.noteId);
  }

  getInspirationById(id: number): Promise<InspirationModel | null> {
    return this.#store.getInspiration(id);
  }

  /** Stores another text and the notes that it names. Answers whether it is stored. */
  async updateInspirationById(id: number, content: string): Promise<boolean> {
    const idea = await this.getInspirationById(id);
    if (!idea) return false;
    const changed = idea.copyWith({ content, updateTime: clock.now() });
    changed.extractReferencedNotesFromContent();
    return (await this.#store.saveInspiration(changed)) !== null;
  }
}

class FollowedList<T> {
  #items: readonly T[] = [];
  #following: Subscription | undefined;
  readonly #atom;

  constructor(source: Observable<readonly T[]>) {
    this.#atom = createAtom(
      'FollowedList',
      () => {
        this.#following = source.subscribe((items) => {
          this.#items = items;
          this.#atom.reportChanged();
        });
      },
      () => this.#following?.unsubscribe(),
    );
  }

  get items(): readonly T[] {
    this.#atom.reportObserved();
    return this.#items;
  }
}
