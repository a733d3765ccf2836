import { makeAutoObservable, observableRef } from 'mobx';
import { Draft } from '@/core/drafts';
import type { Attachment, ChatMessage } from '@/models/chat_message';

/**
 * What the student is composing for the tutor. It outlives the input bar and the chat page, its text also the process.
 */
export class ComposedMessage {
  attachments: readonly Attachment[] = [];
  readonly #draft = new Draft('chat/question', { text: '' });
  text = this.#draft.initial.text;

  constructor() {
    makeAutoObservable(this, { attachments: observableRef }, { autoBind: true });
  }

  /** A typed, suggested or spoken text. Photos stay. */
  write(text: string): void {
    this.text = text;
    this.#draft.keep(() => ({ text: this.text }));
  }

  addAttachments(attachments: readonly Attachment[]): void {
    this.attachments = [...this.attachments, ...attachments];
  }

  removeAttachment(attachment: Attachment): void {
    this.attachments = this.attachments.filter((each) => each !== attachment);
  }

  /** A question that is to be asked in other words, with its photos. */
  takeOver({ text, attachments }: Pick<ChatMessage, 'text' | 'attachments'>): void {
    this.clear();
    this.write(text ?? '');
    this.attachments = attachments;
  }

  clear(): void {
    this.#draft.end();
    this.text = '';
    this.attachments = [];
  }
}
