import { observable, runInAction } from 'mobx';
import { reasonOf } from '@/base/log';
import type { ApiClient } from '@/core/network/api_client';
import { registry } from '@/core/registry';
import { AnswerReader } from '@/models/answer_piece';
import type { ChatMessage } from '@/models/chat_message';
import type { ValueMap } from '@/models/map_values';
import {
  cutOffFailures,
  isModelFailureText,
  objectionFailures,
  refusalFailure,
  signInFailure,
  unaskedBeginning,
} from './failure_texts';
import { ModelRest } from './model_rest';
import { hasImages, multimodalMessages, photoQuestion, textMessages } from './request_messages';
import { SpokenText, withPiece } from './spoken_text';

interface StreamOptions {
  systemPrompt?: string;
  signal?: AbortSignal;
  /** As in `QuestionOptions`. */
  isQuiet?: boolean;
}

const imageParameters = { temperature: 0.7, top_p: 0.8 };
const unavailable = '服务暂不可用';

/**
 * Turns chat messages into model requests and the backend's events into text. The streams never fail: a failure is
 * their last chunk, one that `isModelFailureText` knows. An empty chunk only tells that the request gets on.
 */
export class DashScopeService {
  constructor(private readonly _client: Pick<ApiClient, 'textGenerationStream' | 'multimodalGenerationStream'>) {}

  async *generateTextStream(messages: readonly ChatMessage[], options: StreamOptions = {}): AsyncGenerator<string> {
    if (hasImages(messages)) {
      yield* this.generateMultimodalStream(messages, options);
      return;
    }
    const prepared = textMessages(messages, options.systemPrompt);
    if (prepared.length === 0) {
      yield '消息格式验证失败，请检查输入内容';
      return;
    }
    yield* chunks('通义千问API请求失败', textFailure, () =>
      this._client.textGenerationStream(prepared, options.signal, options),
    );
  }

  async *generateMultimodalStream(
    messages: readonly ChatMessage[],
    options: StreamOptions = {},
  ): AsyncGenerator<string> {
    const prepared = multimodalMessages(messages, options.systemPrompt);
    yield* chunks('千问多模态API请求失败', imageFailure, () =>
      this._client.multimodalGenerationStream(prepared, imageParameters, options.signal, options),
    );
  }

  /** Has photographed material, given as Base64, read and answered. */
  async *extractTextFromImageStream(
    base64Images: readonly string[],
    prompt: string,
    signal?: AbortSignal,
  ): AsyncGenerator<string> {
    if (base64Images.length === 0) {
      yield '错误：base64Images 不能为空';
      return;
    }
    yield* chunks('千问OCR API请求失败', photoFailure, () =>
      this._client.multimodalGenerationStream([photoQuestion(base64Images, prompt)], imageParameters, signal),
    );
  }

  /**
   * The whole answer, for work that the student did not ask for; a failure text alone when the request fails, however
   * much had arrived.
   */
  async generateText(messages: readonly ChatMessage[], signal?: AbortSignal): Promise<string> {
    let text = '';
    for await (const chunk of this.generateTextStream(messages, { signal, isQuiet: true })) {
      if (isModelFailureText(chunk)) return chunk;
      text = withPiece(text, chunk);
    }
    return text || '生成内容失败，请重试。';
  }
}

/** Words a failure that an event reports without a reason; null for all other events. */
type FailureReader = (event: ValueMap) => string | null;

const textFailure: FailureReader = (event) => {
  if (event.error === true) return ` ${event.content ?? unavailable}`;
  return 'error' in event && !event.choices ? 'AI无法回答你的问题，我们换一个话题吧' : null;
};
const imageFailure: FailureReader = (event) => ('error' in event ? `处理图像时出错: ${unavailable}` : null);
const photoFailure: FailureReader = (event) => (event.error === true ? `${event.content ?? unavailable}` : null);

function failureIn(event: ValueMap, failureName: string, readFailure: FailureReader): string | null {
  if (event.isSignInRefused === true) return signInFailure;
  if (event.isUnasked === true) return `${unaskedBeginning}${event.errorMessage}`;
  const objection = objectionFailures.get(event.errorCode);
  if (objection) return objection;
  const failure = readFailure(event);
  const reason = event.errorMessage ?? event.message;
  return failure !== null && reason ? `${failureName}: ${reason}` : failure;
}

/** Some model services send their end mark as a text. */
const endMark = '[DONE]';

const running = observable.box(0);

/** How many questions the model is answering. Observable. */
export const runningQuestions = () => running.get();

/** Every answer comes in here, so what the model only thinks ends here. */
async function* chunks(
  failureName: string,
  readFailure: FailureReader,
  ask: () => AsyncIterable<ValueMap>,
): AsyncGenerator<string> {
  const reader = new AnswerReader();
  const answer = new SpokenText();
  let failure: string | null = null;
  runInAction(() => running.set(running.get() + 1));
  try {
    for await (const event of ask()) {
      if (typeof event.retryAfter === 'number') registry.find(ModelRest).begin(event.retryAfter);
      failure = failureIn(event, failureName, readFailure);
      if (failure !== null) break;
      const { text, end } = reader.readPiece(event);
      if (text !== endMark) yield answer.add(text);
      if (end) {
        failure = end === 'refused' && !answer.hasText ? refusalFailure : cutOffFailures[end];
        break;
      }
    }
  } catch (error) {
    failure = `${failureName}: ${reasonOf(error)}`;
  } finally {
    runInAction(() => running.set(running.get() - 1));
  }
  const rest = answer.end();
  if (rest) yield rest;
  if (failure !== null) yield failure;
}
