import { textFrame } from './event_stream';
import { TooMuch } from './replies';
import type { BackendSettings } from './settings';
import { Turnstile } from './turnstile';

/** In characters and signs of life. A model that finds no end costs money as long as somebody listens. */
const longestAnswer = 200_000;

/** Which questions are being answered. What they cost is paid by somebody, and no student spends it without limit. */
export class Questions {
  readonly #open = new Map<string, number>();
  /** When a whole class comes back to its phones, all ask in the same moment. */
  readonly #model: Turnstile;

  constructor(private readonly _settings: BackendSettings) {
    this.#model = new Turnstile(() => _settings.modelQuestionsAtOnce);
  }

  /** Counts one until its end, or refuses it. */
  open(student: string, end: AbortSignal): void {
    const others = this.#open.get(student) ?? 0;
    if (others >= this._settings.questionsAtOnce) throw new TooMuch(`你有${others}个问题还在等回答`, 10);
    this.#open.set(student, others + 1);
    end.addEventListener('abort', () => {
      const left = this.#open.get(student)! - 1;
      if (left > 0) this.#open.set(student, left);
      else this.#open.delete(student);
    });
  }

  /** The model's answer, which begins when it is its turn and ends when it gets too long. */
  async *answer(student: string, frames: AsyncIterable<string>, end: AbortSignal): AsyncGenerator<string> {
    await this.#model.enter(student, 1, end);
    let length = 0;
    for await (const frame of frames) {
      yield frame;
      length += 1 + frame.length - textFrame('').length;
      if (length <= longestAnswer) continue;
      yield textFrame('', 'length');
      return;
    }
  }
}
