import { textFrame } from '../event_stream';
import { imagesOf, type Message, textOf } from '../messages';
import { TooMuch } from '../replies';
import type { BackendSettings } from '../settings';
import { Tally } from './tally';
import { Turnstile } from './turnstile';

const day = 86_400_000;
/** In characters and signs of life. A model that finds no end costs money as long as somebody listens. */
const longestAnswer = 200_000;
/** A photo costs as much as so many characters. */
const photoSigns = 5000;

/** Which questions are being answered. What they cost is paid by somebody, and no student spends it without limit. */
export class Questions {
  readonly #open = new Map<string, number>();
  /** Characters that each student has sent and got. */
  readonly #signs = new Tally(day);
  /** When a whole class comes back to its phones, all ask in the same moment. */
  readonly #model: Turnstile;

  constructor(private readonly _settings: BackendSettings) {
    this.#model = new Turnstile(() => _settings.modelQuestionsAtOnce);
  }

  /** Counts one until its end, or refuses it. */
  open(student: string, messages: readonly Message[], end: AbortSignal): void {
    const { used, left } = this.#signs.of(student);
    if (used >= this._settings.signsPerDay) throw new TooMuch('你今天问得太多了', Math.ceil(left / 1000));
    const others = this.#open.get(student) ?? 0;
    if (others >= this._settings.questionsAtOnce) throw new TooMuch(`你有${others}个问题还在等回答`, 10);
    this.#signs.add(student, signsIn(messages));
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
      const signs = 1 + frame.length - textFrame('').length;
      this.#signs.add(student, signs);
      length += signs;
      if (length <= longestAnswer) continue;
      yield textFrame('', 'length');
      return;
    }
  }
}

const signsIn = (messages: readonly Message[]) =>
  messages.reduce((sum, message) => sum + textOf(message).length + imagesOf(message).length * photoSigns, 0);
