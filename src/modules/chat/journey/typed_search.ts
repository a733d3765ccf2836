import { makeAutoObservable } from 'mobx';
import type { LearningJourneyController } from './learning_journey_controller';

const typingPause = 500;

/** What stands in the field of the search page. It is searched for when the student pauses. */
export class TypedSearch {
  text = '';
  #pause: ReturnType<typeof setTimeout> | undefined;
  readonly #journey: LearningJourneyController;

  constructor(journey: LearningJourneyController) {
    this.#journey = journey;
    makeAutoObservable(this, {}, { autoBind: true });
  }

  onClose(): void {
    clearTimeout(this.#pause);
  }

  change(text: string): void {
    this.text = text;
    clearTimeout(this.#pause);
    // An empty field needs no pause: all messages of the chosen days come back.
    if (text.trim() === '') this.submit();
    else this.#pause = setTimeout(this.submit, typingPause);
  }

  submit(): void {
    clearTimeout(this.#pause);
    this.#journey.searchFor(this.text);
  }

  /** The search then covers the whole history. */
  clear(): void {
    this.change('');
    this.#journey.clearDateSelection();
  }
}
