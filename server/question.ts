import { imagesOf, type Message } from './messages';

/** What a student asks. Photos are many megabytes, and an answer takes minutes: nobody holds the text for so long. */
export class Question {
  readonly hasPhotos: boolean;
  #messages: readonly Message[];
  readonly #onGone: () => void;

  /** `onGone` is told when nothing of the text is here any more. */
  constructor(messages: readonly Message[], onGone = () => {}) {
    this.#messages = messages;
    this.#onGone = onGone;
    this.hasPhotos = messages.some((message) => imagesOf(message).length > 0);
  }

  /** Empty once it is let go. */
  get messages(): readonly Message[] {
    return this.#messages;
  }

  letGo(): void {
    this.#messages = [];
    this.#onGone();
  }
}
