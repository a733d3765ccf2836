import { computed, makeObservable, observable, runInAction } from 'mobx';
import { isModelFailureText, reasonOfFailure, signInFailure } from '@/ai/failure_texts';
import { withPiece } from '@/ai/spoken_text';
import { log, reasonOf } from '@/base/log';
import { Patience } from '@/base/patience';
import { stoppable } from '@/base/stoppable';
import { AccountSession } from '@/core/account_session';
import { keepGrowing } from '@/core/keep_growing';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NextFrame } from './next_frame';
import type { UnsavedAnswer } from './unsaved_answers';

export interface StreamingAnalysisOptions {
  title: string;
  /** Shown while the answer arrives. */
  statusText?: string;
  /** Sends the request; "重试" sends it again. Leaving the stream must end it, which the model's streams know. */
  start: () => AsyncIterable<string> | Promise<AsyncIterable<string>>;
  emptyResultText: string;
  timeoutText: string;
  /** Stands before the reason when the stream itself fails. */
  errorPrefix: string;
  buttonText: string;
  completedStatusText?: string;
  /**
   * What the button makes of the answer, also of one that broke off. The sheet stays open while this runs, and with the
   * answer in it when this answers false: it was not kept. Without it, the answer is there only to be read.
   */
  onConfirm?: (answer: string, isComplete: boolean) => Promise<boolean>;
  /** The only note that the answer can be kept in. */
  noteId?: number;
  /** Has the answer outlast the sheet and the process, until something is made of it. */
  draft?: UnsavedAnswer;
  /** The student has taken the answer, or can no longer come back to it. */
  onEnd?: () => void;
}

/** How long the request may bring nothing, neither a part of the upload nor a piece of the answer. */
const longestSilence = 60_000;

/** One model answer while it arrives. What has arrived stays, whatever happens to the rest. */
export class StreamingAnalysis {
  /** What the sheet shows of the answer; it changes at most once a frame. */
  text = '';
  /** Why the answer does not go on. A late piece takes it back. */
  failure: string | null = null;
  isRunning = true;
  /** What the button does is under way. */
  isBeingTaken = false;
  /** The student has left it before. */
  isBack = false;
  #isTaken: Promise<boolean> = Promise.resolve(false);
  #received = '';
  /** What had arrived before the answer was asked for again. */
  #earlier = '';
  /** The sign-in under which the request was refused. */
  #refused: number | null = null;
  #attempt = new AbortController();
  readonly #frame = new NextFrame(() => this.#show());

  constructor(readonly options: StreamingAnalysisOptions) {
    const { text, isWhole } = options.draft?.initial ?? { text: '', isWhole: false };
    this.text = text;
    this.#received = text;
    this.isRunning = !isWhole;
    makeObservable(this, {
      text: observable,
      failure: observable,
      isRunning: observable,
      isBeingTaken: observable,
      isWaiting: computed,
      canConfirm: computed,
      statusText: computed,
    });
  }

  /** Whether there is nothing to show yet. */
  get isWaiting(): boolean {
    return this.isRunning && this.text === '' && this.failure === null;
  }

  get canConfirm(): boolean {
    return this.text !== '' && (!this.isRunning || this.failure !== null);
  }

  get statusText(): string | undefined {
    if (this.text === '') return undefined;
    if (this.failure !== null) return '回答不完整，已保留收到的部分';
    return this.isRunning ? this.options.statusText : this.options.completedStatusText;
  }

  /** What is handed over. Whatever is written below it begins a paragraph of its own. */
  get answer(): string {
    return `${this.text}\n\n`;
  }

  /** Sends the request, also again, and reads the answer to its end or until `leave`. */
  async listen(): Promise<void> {
    this.#stop();
    const { signal } = this.#attempt;
    this.#earlier = this.#longest;
    this.#received = '';
    runInAction(() => {
      this.isRunning = true;
      this.failure = null;
    });
    const stopKeeping = keepGrowing(() => this.#keep());
    const failure = await this.#read(signal);
    stopKeeping();
    if (signal.aborted) return;
    if (failure !== null) this.#received = this.#longest;
    this.#earlier = '';
    runInAction(() => {
      this.#show();
      this.isRunning = false;
      this.failure = failure;
    });
    this.#keep();
    if (failure === signInFailure) this.#refused = registry.find(AccountSession).session;
  }

  /** What "重试" does. Where the sign-in has ended, only the login helps. */
  async retry(): Promise<void> {
    if (this.failure !== signInFailure) return this.listen();
    const account = registry.find(AccountSession);
    // Perhaps the student has signed in elsewhere since, and that must not end again.
    if (this.#refused !== account.session) return this.listen();
    this.#setFailure('请登录后重试');
    const { signal } = this.#attempt;
    if ((await account.signInAgain()) && !signal.aborted) await this.listen();
  }

  /** Does what the button does; answers whether the answer was kept. */
  take(): Promise<boolean> {
    this.#isTaken = this.#take();
    return this.#isTaken;
  }

  /**
   * The sheet has closed: abandons the request where it still runs. Answers whether an answer is left behind that can
   * still be kept.
   */
  async leave(): Promise<boolean> {
    this.#stop();
    this.#keep();
    const { onConfirm, draft } = this.options;
    // It may be just being stored.
    return !(await this.#isTaken) && this.#longest !== '' && onConfirm !== undefined && (draft?.isKept ?? true);
  }

  /** Shows the answer as it was left. */
  comeBack(): void {
    this.isBack = true;
    if (!this.isRunning) return;
    this.#received = this.#longest;
    runInAction(() => {
      this.#show();
      this.isRunning = false;
      this.failure = '回答没有接收完';
    });
  }

  async #take(): Promise<boolean> {
    const { answer, failure, options } = this;
    this.#setBeingTaken(true);
    try {
      const { onConfirm, draft } = options;
      // What is only there to be read may be read again.
      if (!onConfirm) return true;
      const confirm = () => onConfirm(answer, failure === null);
      return await (draft ? draft.save(() => draft.initial, confirm) : confirm());
    } catch (error) {
      log('❌ 回答未能保存: ', error);
      navigator.snackbar('错误', reasonOf(error), { tone: 'error' });
      return false;
    } finally {
      this.#setBeingTaken(false);
    }
  }

  #setBeingTaken(isBeingTaken: boolean): void {
    runInAction(() => {
      this.isBeingTaken = isBeingTaken;
    });
  }

  #stop(): void {
    this.#attempt.abort();
    this.#attempt = new AbortController();
    this.#frame.cancel();
  }

  /** Gives the reason when the answer is not complete. */
  async #read(signal: AbortSignal): Promise<string | null> {
    const { start, timeoutText, emptyResultText, errorPrefix } = this.options;
    let patience: Patience | undefined;
    try {
      // The student may have to sign in first, which takes its time.
      const stream = await start();
      patience = new Patience(longestSilence, () => {
        if (!signal.aborted) this.#setFailure(timeoutText);
      });
      for await (const piece of stoppable(() => stream, signal)) {
        patience.renew();
        if (this.failure !== null) this.#setFailure(null);
        if (isModelFailureText(piece)) return reasonOfFailure(piece);
        // An empty piece only tells that the request goes on.
        if (piece === '') continue;
        this.#received = withPiece(this.#received, piece);
        this.#frame.request();
      }
      return this.#received === '' ? emptyResultText : null;
    } catch (error) {
      log('⚠️ 流式响应出错: ', error);
      return `${errorPrefix}: ${reasonOf(error)}`;
    } finally {
      patience?.end();
    }
  }

  /** Of two answers that broke off the longer one stays. */
  get #longest(): string {
    return this.#received.length < this.#earlier.length ? this.#earlier : this.#received;
  }

  #keep(): void {
    const { draft } = this.options;
    // What has ended, with its note or its student, must not begin anew.
    if (!draft?.isKept) return;
    draft.keepNow({ ...draft.initial, text: this.#longest, isWhole: !this.isRunning && this.failure === null });
  }

  #setFailure(failure: string | null): void {
    runInAction(() => {
      this.failure = failure;
    });
  }

  #show(): void {
    this.#frame.cancel();
    runInAction(() => {
      this.text = this.#received;
    });
  }
}
