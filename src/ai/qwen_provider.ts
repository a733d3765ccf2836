import { makeObservable, observableRef, runInAction } from 'mobx';
import { log, reasonOf } from '@/base/log';
import { stoppable } from '@/base/stoppable';
import { registry } from '@/core/registry';
import { type Attachment, ChatMessage, MessageOrigin } from '@/models/chat_message';
import { ChatHistoryStore } from './chat_history_store';
import type { DashScopeService } from './dash_scope_service';
import { isModelFailureText } from './failure_texts';
import { RollingSummary } from './rolling_summary';
import { textStream } from './text_stream';
import { TutorAnswer } from './tutor_answer';

export interface QuestionOptions {
  attachments?: readonly Attachment[];
  /** Ends the request at once; so does leaving the stream. */
  signal?: AbortSignal;
  /** For work that the student did not ask for: no error page opens when the backend fails. */
  isQuiet?: boolean;
}

/** What the chat needs of a model. */
export interface LlmProvider {
  history: readonly ChatMessage[];
  sendMessageStream(prompt: string, options?: QuestionOptions): AsyncIterable<string>;
  generateStream(prompt: string, options?: QuestionOptions): AsyncIterable<string>;
}

const markdownInstruction = '请以Markdown格式响应所有问题，确保使用适当的标记，如标题(#)、列表(-)、代码块(```)等。';
const followUpInstruction = `在回答用户问题后，请在回答的末尾添加3个后续问题建议。格式必须严格如下：

---
### 你可能想继续了解：
1. [第一个问题]
2. [第二个问题]
3. [第三个问题]

问题应该与当前对话内容紧密相关，能够引导思考和探讨，每个问题控制在20字以内。
`;

/** With more messages than this, the summary stands for all but the last of them. */
const longConversation = 8;

/**
 * The model as all features ask it, and the tutor's conversation with the student. Every answer is a stream of text;
 * a failure is a piece of text too, which `isModelFailureText` knows.
 */
export class QwenProvider implements LlmProvider {
  /** Questions that the last answer proposed to go on with. Observable. */
  nextQuestionSuggestions: readonly string[] = [];
  private _history: readonly ChatMessage[] = [];
  #summary: RollingSummary;
  /** Replies that ended in a failure. They stay on the screen, but the model never said them. */
  readonly #failed = new WeakSet<ChatMessage>();
  readonly #gateway: DashScopeService;

  constructor(gateway: DashScopeService) {
    this.#gateway = gateway;
    this.#summary = RollingSummary.ofCurrent(gateway);
    makeObservable<this, '_history'>(this, { nextQuestionSuggestions: observableRef, _history: observableRef });
  }

  /**
   * The conversation, with the answer in progress as its last message. Observers run when messages come or go and
   * when an answer is complete, not for every piece of it.
   */
  get history(): readonly ChatMessage[] {
    return this._history;
  }

  set history(messages: readonly ChatMessage[]) {
    const hasInstruction = messages.some(({ origin }) => origin === MessageOrigin.system);
    this._setHistory(hasInstruction ? messages : [ChatMessage.system(markdownInstruction), ...messages]);
  }

  /** One turn of the conversation. A turn that is stopped leaves what had arrived. */
  sendMessageStream(prompt: string, { attachments = [], signal }: QuestionOptions = {}): AsyncIterable<string> {
    return stoppable((stop) => this._turn(prompt, attachments, stop), signal);
  }

  /** Answers one question, apart from the conversation. */
  generateStream(prompt: string, { attachments = [], signal, isQuiet }: QuestionOptions = {}): AsyncIterable<string> {
    const question = ChatMessage.user(prompt, attachments);
    return stoppable(
      (stop) => withoutEndMark(this.#gateway.generateTextStream([question], { signal: stop, isQuiet })),
      signal,
    );
  }

  generateTextStream(prompt: string, signal?: AbortSignal): AsyncIterable<string> {
    return this.generateStream(prompt, { signal });
  }

  /** Has photographed material, given as Base64, read and answered. */
  analyzeAndSolveFromImage(
    base64Images: readonly string[],
    prompt: string,
    signal?: AbortSignal,
  ): AsyncIterable<string> {
    if (base64Images.length === 0) return textStream('千问OCR API请求失败: base64Images 不能为空');
    return stoppable(
      (stop) => withoutEndMark(this.#gateway.extractTextFromImageStream(base64Images, prompt, stop)),
      signal,
    );
  }

  /** Begins a new conversation. */
  clearCurrentChat(): void {
    this.#summary = RollingSummary.ofNew(this.#gateway);
    runInAction(() => {
      this.nextQuestionSuggestions = [];
      this._history = [];
    });
  }

  private async *_turn(prompt: string, attachments: readonly Attachment[], stop: AbortSignal): AsyncGenerator<string> {
    const summary = this.#summary;
    const question = ChatMessage.user(prompt, attachments);
    const reply = ChatMessage.llm();
    const conversation = [...this._history, question, reply];
    this._setHistory(conversation);
    try {
      await registry.findOrNull(ChatHistoryStore)?.saveChatMessage(question);
      const messages = await this._request(conversation, summary, stop);
      const answer = new TutorAnswer();
      const ask = attachments.length > 0 ? 'generateMultimodalStream' : 'generateTextStream';
      for await (const chunk of withoutEndMark(this.#gateway[ask](messages, { signal: stop }))) {
        if (isModelFailureText(chunk)) {
          // A connection that breaks among the follow-up questions takes nothing from the answer.
          if (answer.isComplete) break;
          this.#failed.add(reply);
        }
        const shown = answer.add(chunk);
        if (!shown) continue;
        reply.append(shown);
        yield shown;
      }
      if (stop.aborted) return;
      const rest = answer.end();
      reply.text = answer.text;
      if (rest) yield rest;
      const { questions } = answer;
      if (summary === this.#summary && questions.length > 0) {
        runInAction(() => {
          this.nextQuestionSuggestions = questions;
        });
      }
      if (!this.#failed.has(reply)) await registry.findOrNull(ChatHistoryStore)?.saveChatMessage(reply);
    } catch (error) {
      log('❌ 对话失败: ', error);
      const failure = `通义千问API请求失败: ${reasonOf(error)}`;
      reply.append(failure);
      this.#failed.add(reply);
      yield failure;
    }
    this._setHistory([...this._history]);
  }

  private async _request(
    conversation: readonly ChatMessage[],
    summary: RollingSummary,
    stop: AbortSignal,
  ): Promise<ChatMessage[]> {
    const isLong = conversation.length > longConversation;
    const isSaid = (message: ChatMessage) => Boolean(message.text) && !this.#failed.has(message);
    if (conversation.length >= longConversation) {
      const instructions = conversation.filter(({ origin }) => origin === MessageOrigin.system).length;
      await summary.refresh(conversation.slice(instructions, -4).filter(isSaid), stop);
    }
    const recent = conversation.slice(isLong ? -6 : 0, -1).filter(isSaid);
    const past = isLong && summary.text ? [ChatMessage.system(`以下是之前对话的摘要: ${summary.text}`)] : [];
    return [...past, ...recent, ChatMessage.system(followUpInstruction)];
  }

  private _setHistory(messages: readonly ChatMessage[]): void {
    runInAction(() => {
      this._history = messages;
    });
  }
}

/** Some model services send their end mark as a text. */
async function* withoutEndMark(chunks: AsyncIterable<string>): AsyncGenerator<string> {
  for await (const chunk of chunks) if (chunk !== '[DONE]') yield chunk;
}
