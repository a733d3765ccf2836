import { makeAutoObservable, observableRef } from 'mobx';
import { Draft } from '@/core/drafts';
import type { Attachment, ChatMessage } from '@/models/chat_message';

/**
 * What the student is composing for the tutor. It outlives the input bar and the chat page, its text also the process.
 */
export class ComposedMessage {
  text: string;
  attachments: readonly Attachment[] = [];
  readonly draft = new Draft('chat/question', { text: '' });

  constructor() {
    this.text = this.draft.initial.text;
    makeAutoObservable(this, { attachments: observableRef, draft: false }, { autoBind: true });
  }

  /** A typed, suggested or spoken text. Photos stay. */
  write(text: string): void {
    this.text = text;
    this.draft.keep(() => ({ text: this.text }));
  }

  addAttachments(attachments: readonly Attachment[]): void {
    this.attachments = [...this.attachments, ...attachments];
  }

  removeAttachment(attachment: Attachment): void {
    this.attachments = this.attachments.filter((each) => each !== attachment);
  }

  /** A question that is to be asked in other words, with its photos. */
  takeOver({ text, attachments }: ChatMessage): void {
    this.write(text ?? '');
    this.attachments = attachments;
  }

  clear(): void {
    this.text = '';
    this.attachments = [];
    this.draft.end();
  }
}
