import { clock } from '@/base/clock';
import { log, reasonOf } from '@/base/log';
import { stoppable } from '@/base/stoppable';
import { registry } from '@/core/registry';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { AnalysisType, FlashcardAnalysisModel } from '@/models/flashcard_analysis_model';
import { type FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { isOfPracticeTutor } from '@/models/practice_tutor';
import { isModelFailureText } from './failure_texts';
import { QwenProvider } from './qwen_provider';
import { withPiece } from './spoken_text';
import { StudentLogin } from './student_login';
import { textStream } from './text_stream';

const shortestAnalysis = 31;

// Every start loads this service, but few need its prompts.
const loadPrompts = async () => (await import('./prompts/question_prompt_templates')).QuestionPromptTemplates;
type Prompts = Awaited<ReturnType<typeof loadPrompts>>;

interface Analysis {
  type: AnalysisType;
  prompt: (card: FlashcardModel, prompts: Prompts) => string;
  incompleteCard: string;
  /** Whether the card has changed since in what is explained. */
  isOutdated: (card: FlashcardModel, stored: FlashcardAnalysisModel) => boolean;
  /** Begins the text of a stream that fails. */
  brokenStream: string;
  /** Stands for an analysis that could not even be asked for. */
  failure: string;
}

const solutionAnalysis: Analysis = {
  type: AnalysisType.solutionAnalysis,
  prompt: (card, prompts) => prompts.getSolutionAnalysisPrompt(questionOf(card)),
  incompleteCard: '无法生成解题思路分析，卡片数据不完整。',
  isOutdated: () => false,
  brokenStream: '生成解题思路分析失败',
  failure: '抱歉，无法生成解题思路分析，请稍后再试。',
};

const mistakeAnalysis: Analysis = {
  type: AnalysisType.mistakeAnalysis,
  prompt: (card, prompts) =>
    prompts.getMistakeAnalysisPrompt({
      ...questionOf(card),
      errorReasons: card.errorAttributions.map(({ type }) => type),
      wrongAnswer: card.lastMistakeAnswer,
      subjectName: card.subjectTag?.name,
    }),
  incompleteCard: '无法生成错题分析，卡片数据不完整。',
  isOutdated: ({ lastMistakeDate }, { updateTime }) => lastMistakeDate !== null && lastMistakeDate > updateTime,
  brokenStream: '生成分析失败',
  failure: '抱歉，无法生成题目分析，请稍后再试。',
};

type AnalysisStore = Pick<FlashcardProvider, 'getFlashcardAnalysis' | 'saveFlashcardAnalysis'>;

/** Asks the model about study material: a note, or one flashcard. It holds nothing of what it was asked. */
export class AiInteractionService {
  static readonly lives = 'always';
  readonly #cards: AnalysisStore;

  constructor(cards: AnalysisStore = registry.find(FlashcardProvider)) {
    this.#cards = cards;
  }

  /** The answer to a question about a note, which goes along. The request begins when the stream is read. */
  sendQuestionAsStream(noteContent: string, question: string): AsyncIterable<string> {
    return stoppable((stop) => this.#answer(noteContent, question, stop));
  }

  /** How the card's question is solved. An analysis that was stored is given again. */
  generateAnalysisStream(card: FlashcardModel): Promise<AsyncIterable<string>> {
    return this.#analyse(card, solutionAnalysis);
  }

  /** Why the student last answered the card wrongly. An analysis that was stored since is given again. */
  generateMistakeAnalysisStream(card: FlashcardModel): Promise<AsyncIterable<string>> {
    return this.#analyse(card, mistakeAnalysis);
  }

  async *#answer(noteContent: string, question: string, stop: AbortSignal): AsyncGenerator<string> {
    const prompt = (await loadPrompts()).getGeneralAnswerPrompt(noteContent, question);
    yield* ask(prompt, '获取回答时发生错误', stop);
  }

  async #analyse(card: FlashcardModel, analysis: Analysis): Promise<AsyncIterable<string>> {
    if (card.id === null) return textStream(analysis.incompleteCard);
    try {
      const stored = await this.#cards.getFlashcardAnalysis(card.id, analysis.type);
      if (stored && !analysis.isOutdated(card, stored)) return textStream(stored.content);
      if (!(await registry.find(StudentLogin).checkPermission(true))) return textStream('请先登录后再使用此功能。');
      const prompt = analysis.prompt(card, await loadPrompts());
      return stoppable((stop) => this.#newAnalysis(card, prompt, analysis, stored, stop));
    } catch (error) {
      log('❌ 生成分析失败: ', error);
      return textStream(analysis.failure);
    }
  }

  async *#newAnalysis(
    { id, noteId }: FlashcardModel,
    prompt: string,
    { type, brokenStream }: Analysis,
    earlier: FlashcardAnalysisModel | null,
    stop: AbortSignal,
  ): AsyncGenerator<string> {
    // What the student gets wrong while this arrives, it doesn't explain.
    const updateTime = clock.now();
    let content = '';
    let isWhole = true;
    for await (const chunk of ask(prompt, brokenStream, stop)) {
      content = withPiece(content, chunk);
      if (isModelFailureText(chunk)) isWhole = false;
      yield chunk;
    }
    if (stop.aborted || !isWhole || content.length < shortestAnalysis || content.includes('抱歉，无法生成')) return;
    // It would stand in the way of the model that is connected later.
    if (isOfPracticeTutor(content)) return;
    void this.#cards.saveFlashcardAnalysis(
      new FlashcardAnalysisModel({ ...earlier, flashcardId: id!, noteId, type, content, updateTime }),
    );
  }
}

const questionOf = ({ question, answer, type, options }: FlashcardModel) => ({
  question,
  correctAnswer: answer,
  type,
  options: type === FlashcardType.multipleChoice ? options : null,
});

async function* ask(prompt: string, failure: string, signal: AbortSignal): AsyncGenerator<string> {
  try {
    yield* registry.find(QwenProvider).generateStream(prompt, { signal });
  } catch (error) {
    throw new Error(`${failure}: ${reasonOf(error)}`, { cause: error });
  }
}
