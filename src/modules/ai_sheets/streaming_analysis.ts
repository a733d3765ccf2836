import { computed, makeObservable, observable, runInAction } from 'mobx';
import { isModelFailureText } from '@/ai/failure_texts';
import { log, reasonOf } from '@/base/log';
import { stoppable } from '@/base/stoppable';
import { NextFrame } from './next_frame';

export interface StreamingAnalysisOptions {
  title: string;
  /** Shown while the answer arrives. */
  statusText?: string;
  stream: AsyncIterable<string>;
  /** How long to wait for the first piece of the answer. */
  timeoutMilliseconds: number;
  emptyResultText: string;
  timeoutText: string;
  /** Stands before the reason when the stream itself fails. */
  errorPrefix: string;
  buttonText: string;
  completedStatusText?: string;
}

/** One model answer while it arrives. A failure is shown like an answer, but can never be confirmed as one. */
export class StreamingAnalysis {
  /** What the sheet shows; it changes at most once a frame. */
  text = '';
  isWaiting = true;
  isComplete = false;
  hasFailed = false;
  private _received = '';
  private readonly _stop = new AbortController();
  private readonly _frame = new NextFrame(() => this._show());

  constructor(readonly options: StreamingAnalysisOptions) {
    makeObservable(this, {
      text: observable,
      isWaiting: observable,
      isComplete: observable,
      hasFailed: observable,
      canConfirm: computed,
      statusText: computed,
    });
  }

  get canConfirm(): boolean {
    return this.isComplete && !this.hasFailed;
  }

  get statusText(): string | undefined {
    if (this.isWaiting || this.hasFailed) return undefined;
    return this.isComplete ? this.options.completedStatusText : this.options.statusText;
  }

  /** Reads the stream to its end, or until `close`. */
  async listen(): Promise<void> {
    const { stream, timeoutMilliseconds, timeoutText, emptyResultText, errorPrefix } = this.options;
    // An answer that comes too late is still shown, below the message.
    const timeout = setTimeout(() => this._fail(`${timeoutText}\n\n`), timeoutMilliseconds);
    try {
      for await (const chunk of stoppable(() => stream, this._stop.signal)) {
        clearTimeout(timeout);
        if (isModelFailureText(chunk)) {
          this._fail(chunk);
          return;
        }
        this._received += chunk;
        this._frame.request();
      }
      if (this._stop.signal.aborted) return;
      if (this._received === '') this._fail(emptyResultText);
      else this._received += '\n\n';
    } catch (error) {
      log('⚠️ 流式响应出错: ', error);
      this._fail(`${errorPrefix}: ${reasonOf(error)}`);
    } finally {
      clearTimeout(timeout);
    }
    runInAction(() => {
      this.isComplete = true;
      this._show();
    });
  }

  /** Abandons the request where it still runs. */
  close(): void {
    this._stop.abort();
    this._frame.cancel();
  }

  private _fail(text: string): void {
    this._received = text;
    runInAction(() => {
      this.hasFailed = true;
      this._show();
    });
  }

  private _show(): void {
    this._frame.cancel();
    runInAction(() => {
      this.text = this._received;
      this.isWaiting = false;
    });
  }
}
