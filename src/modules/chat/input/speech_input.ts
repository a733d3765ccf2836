import { makeAutoObservable } from 'mobx';
import { Subscription } from 'rxjs';
import { log } from '@/base/log';
import { Patience } from '@/base/patience';
import { navigator } from '@/core/navigator';
import { PermissionService } from '@/core/permission_service';
import { registry } from '@/core/registry';
import { SpeechRecognition } from '@/platform/speech_recognition';
import type { ComposedMessage } from './composed_message';

/** For the recogniser, after the student has finished. */
const longestWait = 10_000;

const unavailable = '语音识别不可用，请输入文字';
const nothingHeard = '没有识别到语音，请重试';

/** Adds what the student says to the message that is being composed. */
export class SpeechInput {
  state: 'idle' | 'listening' | 'recognising' = 'idle';
  /** Ends all that belongs to the recording. It is open from the first tap on. */
  #recording = Subscription.EMPTY;
  #heard = '';
  readonly #recognition = registry.find(SpeechRecognition);
  readonly #composed: ComposedMessage;

  constructor(composed: ComposedMessage) {
    this.#composed = composed;
    makeAutoObservable(this, {}, { autoBind: true });
  }

  async start(): Promise<void> {
    if (!this.#recording.closed) return;
    const recording = new Subscription();
    this.#recording = recording;
    this.#heard = '';
    try {
      if (!(await this.#recognition.isAvailable())) this._finish(unavailable);
      else if (!(await PermissionService.requestMicrophonePermission())) recording.unsubscribe();
      else if (!recording.closed) this._listen();
    } catch (error) {
      this._fail(error);
    }
  }

  stop(): void {
    if (this.state !== 'listening') return;
    this.state = 'recognising';
    const patience = new Patience(longestWait, () => this._finish());
    this.#recording.add(() => patience.end());
    this.#recognition.stop();
  }

  /** The student has left: nothing of the recording is kept. */
  abandon(): void {
    this.#recording.unsubscribe();
    this.state = 'idle';
  }

  private _listen(): void {
    this.state = 'listening';
    const listening = this.#recognition.listen().subscribe({
      next: (text) => {
        this.#heard = text;
      },
      error: this._fail,
      complete: () => this._finish(),
    });
    this.#recording.add(listening);
  }

  private _fail(error: unknown): void {
    log('⚠️ 语音识别失败: ', error);
    this._finish(unavailable);
  }

  /** What was heard counts, however the recording ended. */
  private _finish(failure = nothingHeard): void {
    if (this.#recording.closed) return;
    const heard = this.#heard.trim();
    this.abandon();
    if (heard) this.#composed.write(this.#composed.text + heard);
    else navigator.snackbar('提示', failure);
  }
}
