import { log } from '@/base/log';
import { QuestionPromptTemplates } from './question_prompt_templates';

/** What the generator needs of the model service. */
export interface PromptAnswerer {
  generateStream(prompt: string): AsyncIterable<string>;
}

export class SummaryGenerator {
  constructor(private readonly _model: PromptAnswerer) {}

  /** Never rejects. A failure that the model service reports as text is returned like an answer. */
  async generateCombinedAnkiQuestions(source: string, cardKinds: readonly string[]): Promise<string> {
    try {
      const prompt = QuestionPromptTemplates.getAnkiQuestionsPrompt(source, cardKinds);
      let answer = '';
      for await (const chunk of this._model.generateStream(prompt)) answer += chunk;
      return answer.trim();
    } catch (error) {
      log('❌ 生成Anki题目失败: ', error);
      return '抱歉，无法生成Anki题目，请稍后再试。';
    }
  }
}
