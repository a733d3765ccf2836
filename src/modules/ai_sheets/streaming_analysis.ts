import { computed, makeObservable, observable, runInAction } from 'mobx';
import { isModelFailureText } from '@/ai/failure_texts';
import { log, reasonOf } from '@/base/log';
import { Patience } from '@/base/patience';
import { stoppable } from '@/base/stoppable';
import { NextFrame } from './next_frame';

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
   * answer in it when this answers false: it was not kept.
   */
  onConfirm?: (answer: string, isComplete: boolean) => Promise<boolean>;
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
  #received = '';
  #attempt = new AbortController();
  readonly #frame = new NextFrame(() => this.#show());

  constructor(readonly options: StreamingAnalysisOptions) {
    makeObservable(this, {
      text: observable,
      failure: observable,
      isRunning: observable,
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

  /** Sends the request, also again, and reads the answer to its end or until `close`. */
  async listen(): Promise<void> {
    this.close();
    const { signal } = this.#attempt;
    const earlier = this.text;
    this.#received = '';
    runInAction(() => {
      this.isRunning = true;
      this.failure = null;
    });
    const failure = await this.#read(signal);
    if (signal.aborted) return;
    // Of two answers that broke off the longer one stays.
    if (failure !== null && this.#received.length < earlier.length) this.#received = earlier;
    runInAction(() => {
      this.#show();
      this.isRunning = false;
      this.failure = failure;
    });
  }

  /** Abandons the request where it still runs. */
  close(): void {
    this.#attempt.abort();
    this.#attempt = new AbortController();
    this.#frame.cancel();
  }

  /** Gives the reason when the answer is not complete. */
  async #read(signal: AbortSignal): Promise<string | null> {
    const { start, timeoutText, emptyResultText, errorPrefix } = this.options;
    const patience = new Patience(longestSilence, () => {
      if (!signal.aborted) this.#setFailure(timeoutText);
    });
    try {
      const stream = await start();
      for await (const piece of stoppable(() => stream, signal)) {
        patience.renew();
        if (this.failure !== null) this.#setFailure(null);
        if (isModelFailureText(piece)) return piece.trim();
        // An empty piece only tells that the request goes on.
        if (piece === '') continue;
        this.#received += piece;
        this.#frame.request();
      }
      return this.#received === '' ? emptyResultText : null;
    } catch (error) {
      log('⚠️ 流式响应出错: ', error);
      return `${errorPrefix}: ${reasonOf(error)}`;
    } finally {
      patience.end();
    }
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
