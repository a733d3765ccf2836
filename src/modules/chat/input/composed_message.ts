import { makeAutoObservable, observableRef } from 'mobx';
import { Draft } from '@/core/drafts';
import type { Attachment, ChatMessage } from '@/models/chat_message';
import { UnsentPhotos } from './unsent_photos';

type Composed = Pick<ChatMessage, 'text' | 'attachments'>;

const nothing: Composed = { text: '', attachments: [] };

/** What the student is composing for the tutor. It outlives the input bar, the chat page and the process. */
export class ComposedMessage {
  static readonly lives = 'always';
  attachments: readonly Attachment[] = [];
  readonly #draft = new Draft('chat/question', { text: '', photos: [] as readonly string[] });
  readonly #photos = new UnsentPhotos();
  text = this.#draft.initial.text;
  /** What an edit has taken out of the field. Should the application end meanwhile, it comes back before the question. */
  #aside = nothing;
  /** The proposed question that was put in last. */
  #proposed = '';
  /** The names of the photos that the last run has left, as long as they are being read. */
  #coming = this.#draft.initial.photos;
  readonly #restored: Promise<void>;

  constructor() {
    makeAutoObservable(this, { attachments: observableRef }, { autoBind: true });
    this.#restored = this.#photos.restore(this.#coming, (found) => {
      // The question is sent or given up.
      if (this.#coming.length === 0) return;
      this.#coming = [];
      this._setAttachments([...found, ...this.attachments]);
    });
  }

  /** What is to be sent, with the photos that were still being read. */
  async whole(): Promise<{ text: string; attachments: readonly Attachment[] }> {
    await this.#restored;
    return { text: this.text.trim(), attachments: this.attachments };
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
  takeOver({ text, attachments }: Composed, aside = nothing): void {
    this.clear();
    this.#aside = aside;
    this.write(text ?? '');
    this._setAttachments(attachments);
  }

  clear(): void {
    this.#draft.end();
    this.text = '';
    this.#aside = nothing;
    this.#proposed = '';
    this.#coming = [];
    this.attachments = [];
    this.#photos.keep(this._kept);
  }

  private _setAttachments(attachments: readonly Attachment[]): void {
    this.attachments = attachments;
    this.#photos.keep(this._kept);
    this._keep();
  }

  private _kept(): readonly Attachment[] {
    return [...this.#aside.attachments, ...this.attachments];
  }

  private _keep(): void {
    this.#draft.keep(() => ({
      text: [this.#aside.text, this.text].filter(Boolean).join('\n'),
      photos: [...this.#coming, ...this._kept().map(({ name }) => name)],
    }));
  }
}
