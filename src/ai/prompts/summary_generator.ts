import { log } from '@/base/log';
import { Patience } from '@/base/patience';
import { FlashcardParserUtil } from '@/models/flashcard_parser_util';
import { NoAnswer } from '../ask_model';
import { withoutJson } from '../cards_in_json';
import { isModelFailureText, isUnreachable } from '../failure_texts';
import { withPiece } from '../spoken_text';
import { QuestionPromptTemplates } from './question_prompt_templates';

/** What the generator needs of the model. */
export interface PromptAnswerer {
  generateStream(prompt: string, options: { signal: AbortSignal; isQuiet: boolean }): AsyncIterable<string>;
}

/** How long the model may be silent. */
const longestSilence = 60_000;

/** Of an answer that is still being written, or broke off. */
export const wholeCards = (answer: string): string => FlashcardParserUtil.withoutLastCard(withoutJson(answer));

export class SummaryGenerator {
  constructor(private readonly _model: PromptAnswerer) {}

  /**
   * Flashcards in the text format that `FlashcardParserUtil` reads. An answer that breaks off comes without the card that
   * was being written, and so may be empty. Rejects only where the reason tells the student what to do: without a network
   * or a sign-in, and for a text that the model doesn't take. `onGrown` gets all that has arrived, `onBrokenOff` hears that
   * there would have been more.
   */
  async generateCombinedAnkiQuestions(
    source: string,
    cardKinds: readonly string[],
    { onGrown, onBrokenOff }: { onGrown?: (answer: string) => void; onBrokenOff?: () => void } = {},
  ): Promise<string> {
    const silence = new AbortController();
    const patience = new Patience(longestSilence, () => silence.abort(new Error('模型没有响应')));
    let answer = '';
    try {
      const prompt = QuestionPromptTemplates.getAnkiQuestionsPrompt(source, cardKinds);
      // Whoever asked for the cards tells the student when there are none.
      for await (const piece of this._model.generateStream(prompt, { signal: silence.signal, isQuiet: true })) {
        patience.renew();
        if (isModelFailureText(piece)) throw new NoAnswer(piece);
        answer = withPiece(answer, piece);
        onGrown?.(answer);
      }
      silence.signal.throwIfAborted();
      return withoutJson(answer).trim();
    } catch (error) {
      log('❌ 生成Anki题目失败: ', error);
      const whole = wholeCards(answer);
      const isForStudent = error instanceof NoAnswer && (error.prospect !== 'open' || isUnreachable(error.message));
      if (whole === '' && isForStudent) throw error;
      onBrokenOff?.();
      return whole;
    } finally {
      patience.end();
    }
  }
}
