import { makeAutoObservable } from 'mobx';
import type { QwenProvider } from '@/ai/qwen_provider';
import { type Attachment, type ChatMessage, MessageOrigin } from '@/models/chat_message';
import type { ComposedMessage } from '../input/composed_message';

/**
 * The student's conversation with the tutor, as long as the application runs. It reads a growing answer to its end,
 * whether or not the chat is open.
 */
export class ChatConversation {
  /** The answer that is growing. */
  answering: ChatMessage | null = null;
  /** A question was taken back to be asked in other words. */
  isEditing = false;
  readonly #provider: QwenProvider;
  readonly #composed: ComposedMessage;

  constructor(provider: QwenProvider, composed: ComposedMessage) {
    this.#provider = provider;
    this.#composed = composed;
    makeAutoObservable(this, {}, { autoBind: true });
  }

  /** Questions and answers in their order. */
  get messages(): readonly ChatMessage[] {
    return this.#provider.history.filter(({ origin }) => origin !== MessageOrigin.system);
  }

  /** What the last answer proposed to go on with. */
  get suggestions(): readonly string[] {
    return this.#provider.nextQuestionSuggestions;
  }

  /** Observable for the growing answer too, at most once a frame. */
  textOf(message: ChatMessage): string {
    return message.text ?? '';
  }

  /** Why the answer broke off or never came, in words for the student. Observable. */
  failureOf(_message: ChatMessage): string | null {
    return null;
  }

  /** Asks the tutor, unless an answer is still growing. */
  send(_text: string, _attachments: readonly Attachment[]): void {
    throw new Error('not built yet');
  }

  /** Stops the growing answer; what had arrived stays. */
  stop(): void {}

  /** Asks the question of a failed answer again, photos included, in the place of the failed turn. */
  retry(_answer: ChatMessage): void {}

  /** Takes the question and all that follows it out of the conversation and into the input field. */
  edit(question: ChatMessage): void {
    this.#composed.takeOver(question);
  }

  /** Puts back what `edit` took out. */
  cancelEdit(): void {}

  /** Deletes the answer here and in the learning journey, and stops it first while it grows. Passes failures on. */
  async delete(_answer: ChatMessage): Promise<void> {}

  /** Begins a new conversation. The learning journey keeps the old one. */
  clear(): void {}
}
