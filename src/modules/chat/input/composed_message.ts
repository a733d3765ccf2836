import { makeAutoObservable, observableRef } from 'mobx';
import { Draft } from '@/core/drafts';
import type { Attachment, ChatMessage } from '@/models/chat_message';
import { UnsentPhotos } from './unsent_photos';

/** What the student is composing for the tutor. It outlives the input bar, the chat page and the process. */
export class ComposedMessage {
  static readonly lives = 'always';
  attachments: readonly Attachment[] = [];
  readonly #draft = new Draft('chat/question', { text: '', photos: [] as readonly string[] });
  readonly #photos = new UnsentPhotos();
  text = this.#draft.initial.text;
  /** What an edit has taken out of the field. Should the application end meanwhile, it comes back above the question. */
  #aside = '';
  /** The proposed question that was put in last. */
  #proposed = '';
  /** The question that the last run has left is sent or given up. */
  #hasEnded = false;

  constructor() {
    makeAutoObservable(this, { attachments: observableRef }, { autoBind: true });
    this.#photos.restore(this.#draft.initial.photos, (found) => {
      if (!this.#hasEnded) this._setAttachments([...found, ...this.attachments]);
    });
  }

  /** A typed or spoken text. Photos stay. */
  write(text: string): void {
    this.text = text;
    this._keep();
  }

  /** Puts a proposed question below what was typed, and in the place of one that still stands there as it was proposed. */
  propose(question: string): void {
    const { text } = this;
    const typed = text.endsWith(this.#proposed) ? text.slice(0, text.length - this.#proposed.length) : text;
    this.#proposed = question;
    this.write(typed === '' || typed.endsWith('\n') ? typed + question : `${typed}\n${question}`);
  }

  addAttachments(attachments: readonly Attachment[]): void {
    this._setAttachments([...this.attachments, ...attachments]);
  }

  removeAttachment(attachment: Attachment): void {
    this._setAttachments(this.attachments.filter((each) => each !== attachment));
  }

  /** A question that is to be asked in other words, with its photos. What stood there before is still to be put back. */
  takeOver({ text, attachments }: Pick<ChatMessage, 'text' | 'attachments'>, aside = ''): void {
    this.clear();
    this.#aside = aside;
    this.write(text ?? '');
    this._setAttachments(attachments);
  }

  clear(): void {
    this.#hasEnded = true;
    this.#draft.end();
    this.text = '';
    this.#aside = '';
    this.#proposed = '';
    this.attachments = [];
    this.#photos.keep(() => this.attachments);
  }

  private _setAttachments(attachments: readonly Attachment[]): void {
    this.attachments = attachments;
    this.#photos.keep(() => this.attachments);
    this._keep();
  }

  private _keep(): void {
    this.#draft.keep(() => ({
      text: [this.#aside, this.text].filter(Boolean).join('\n'),
      photos: this.attachments.map(({ name }) => name),
    }));
  }
}
