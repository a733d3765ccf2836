import { makeAutoObservable, observable, observableRef, runInAction } from 'mobx';
import { signInFailure } from '@/ai/failure_texts';
import { QwenProvider } from '@/ai/qwen_provider';
import { withPiece } from '@/ai/spoken_text';
import { StudentLogin } from '@/ai/student_login';
import { Cleanups } from '@/base/cleanups';
import { stoppable } from '@/base/stoppable';
import { AccountSession } from '@/core/account_session';
import { EventService, StudentLeftEvent } from '@/core/event_service';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { type Attachment, type ChatMessage, MessageOrigin } from '@/models/chat_message';
import { NextFrame } from '@/modules/ai_sheets/next_frame';
import { ComposedMessage } from '../input/composed_message';

/** A question that was taken back to be asked in other words. */
interface Edit {
  /** The question and all that followed it. */
  takenOut: readonly ChatMessage[];
  /** What stood in the input field until then. */
  composed: Pick<ChatMessage, 'text' | 'attachments'>;
}

/**
 * The student's conversation with the tutor, as long as the application runs. It reads a growing answer to its end,
 * whether or not the chat is open.
 */
export class ChatConversation {
  static readonly lives = 'always';
  /** The answer that is growing. */
  answering: ChatMessage | null = null;
  /** Nothing new of the growing answer is to be seen yet. */
  isWaiting = false;
  private _edit: Edit | null = null;
  /** What the student sees of the growing answer; it changes at most once a frame. */
  readonly #grown = observable.map<ChatMessage, string>([], { deep: false });
  readonly #unfinished = new WeakSet<ChatMessage>();
  #reading = new AbortController();
  /** Under which sign-in answers were refused. */
  readonly #refused = new WeakMap<ChatMessage, number>();
  readonly #provider: QwenProvider;
  readonly #composed: ComposedMessage;
  readonly #cleanups = new Cleanups();

  constructor(provider = registry.find(QwenProvider), composed = registry.find(ComposedMessage)) {
    this.#provider = provider;
    this.#composed = composed;
    makeAutoObservable<this, '_edit'>(this, { answering: observableRef, _edit: observableRef }, { autoBind: true });
  }

  onInit(): void {
    this.#cleanups.add(registry.find(EventService).on(StudentLeftEvent, this._forget));
  }

  onClose(): void {
    this._leave();
    this.#cleanups.run();
  }

  /** Questions and answers in their order. */
  get messages(): readonly ChatMessage[] {
    return this.#provider.history.filter(({ origin }) => origin !== MessageOrigin.system);
  }

  /** What the last answer proposed to go on with. */
  get suggestions(): readonly string[] {
    return this.#provider.nextQuestionSuggestions;
  }

  /** A question was taken back to be asked in other words. */
  get isEditing(): boolean {
    return this._edit !== null;
  }

  /**
   * Observable for the growing answer too, at most once a frame. An answer that was stopped before anything came says so;
   * the message itself has no text then, so that neither the model nor a note gets this one.
   */
  textOf(message: ChatMessage): string {
    const grown = this.#grown.get(message);
    if (grown !== undefined) return grown;
    if (message.text || message.origin !== MessageOrigin.llm) return message.text ?? '';
    return this.failureOf(message) === null ? '已取消' : '';
  }

  /** Whether the answer may end in the middle of a formula: it grows, was stopped or broke off. */
  isUnfinished(message: ChatMessage): boolean {
    return this.#unfinished.has(message);
  }

  /** Why the answer broke off or never came, in words for the student. Observable. */
  failureOf(message: ChatMessage): string | null {
    return this.#grown.has(message) ? null : this.#provider.failureOf(message);
  }

  /**
   * Asks the tutor and empties the input field, or puts back what an edit had found there. While an answer is growing,
   * or when nobody is signed in any more, all stays as it is.
   */
  send(text: string, attachments: readonly Attachment[]): Promise<void> {
    return this._begin(() => {
      this.#composed.clear();
      if (this._edit) this.#composed.takeOver(this._edit.composed);
      this._edit = null;
      const pieces = this.#provider.sendMessageStream(text, { attachments });
      void this._read(this.#provider.history.at(-1)!, pieces);
    });
  }

  /** Stops the growing answer; what had arrived stays. */
  stop(): void {
    if (!this.answering) return;
    this._leave();
    navigator.snackbar('', '阿墨输出已取消');
  }

  /**
   * Asks the question of a failed answer again, photos included, in the place of the failed turn. Where the backend has
   * ended the sign-in, it would only refuse again: this then leads to the login first.
   */
  async retry(answer: ChatMessage): Promise<void> {
    if (this.#refused.has(answer)) {
      const account = registry.find(AccountSession);
      if (this.#refused.get(answer) === account.session && !(await account.signInAgain())) return;
    }
    await this._begin(() => void this._read(answer, this.#provider.repeatMessageStream(answer)));
  }

  /** Takes the question and all that follows it out of the conversation and into the input field. */
  edit(question: ChatMessage): void {
    const { history } = this.#provider;
    const place = history.indexOf(question);
    if (place === -1 || this.answering || this._edit) return;
    const { text, attachments } = this.#composed;
    const composed = { text, attachments };
    this._edit = { takenOut: history.slice(place), composed };
    this.#provider.history = history.slice(0, place);
    this.#composed.takeOver(question, composed);
  }

  /** Puts back what `edit` took out, and into the input field what had stood there. */
  cancelEdit(): void {
    if (!this._edit) return;
    const { takenOut, composed } = this._edit;
    this._edit = null;
    this.#provider.history = [...this.#provider.history, ...takenOut];
    this.#composed.takeOver(composed);
  }

  /** Deletes the answer here and in the learning journey, and stops it first while it grows. Passes failures on. */
  async delete(answer: ChatMessage): Promise<void> {
    if (answer === this.answering) this._leave();
    await this.#provider.deleteMessage(answer);
  }

  /** For messages that are about to leave the learning journey: an answer that went on growing would be stored again. */
  endAnswerIn(ids: readonly string[]): void {
    if (this.answering && ids.includes(this.answering.id)) this._leave();
  }

  /**
   * Begins a new conversation. The learning journey keeps the old one, the input field what stands in it, or what an edit
   * had found there.
   */
  clear(): void {
    this._leave();
    const composed = this._edit?.composed;
    if (composed && (composed.text || composed.attachments.length > 0)) this.#composed.takeOver(composed);
    this._edit = null;
    this.#provider.clearCurrentChat();
  }

  /** The next student of this phone must neither see nor continue any of it. */
  private _forget(): void {
    this.clear();
    this.#composed.clear();
  }

  /** Begins a turn if none is running. When nobody is signed in, the login page opens instead. */
  private async _begin(turn: () => void): Promise<void> {
    if (this.answering) return;
    const mayAsk = await registry.find(StudentLogin).checkPermission(true);
    if (mayAsk && !this.answering) runInAction(turn);
  }

  private async _read(answer: ChatMessage, pieces: AsyncIterable<string>): Promise<void> {
    const reading = new AbortController();
    const earlier = answer.text ?? '';
    let received = '';
    const frame = new NextFrame(() => {
      // What an earlier try had brought stays until there is more.
      if (received.length <= earlier.length) return;
      runInAction(() => {
        this.#grown.set(answer, received);
        this.isWaiting = false;
      });
    });
    reading.signal.addEventListener('abort', () => frame.cancel());
    this.#reading = reading;
    this.#unfinished.add(answer);
    runInAction(() => {
      this.answering = answer;
      this.isWaiting = true;
      this.#grown.set(answer, earlier);
    });
    try {
      for await (const piece of stoppable(() => pieces, reading.signal)) {
        received = withPiece(received, piece);
        frame.request();
      }
    } finally {
      if (!reading.signal.aborted) this._end(answer);
    }
  }

  private _end(answer: ChatMessage): void {
    this._leave();
    if (this.failureOf(answer) === null) this.#unfinished.delete(answer);
    if (this.failureOf(answer) === signInFailure) this.#refused.set(answer, registry.find(AccountSession).session);
    else this.#refused.delete(answer);
  }

  /** Ends the reading; from now on the message's own text counts. */
  private _leave(): void {
    this.#reading.abort();
    this.#grown.clear();
    this.answering = null;
  }
}
