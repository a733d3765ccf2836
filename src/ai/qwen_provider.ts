import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { log, reasonOf } from '@/base/log';
import { Patience } from '@/base/patience';
import { stoppable } from '@/base/stoppable';
import { EventService, StudentLeftEvent } from '@/core/event_service';
import { ApiClient } from '@/core/network/api_client';
import { registry } from '@/core/registry';
import { type Attachment, ChatMessage, MessageOrigin } from '@/models/chat_message';
import { DashScopeService } from './dash_scope_service';
import { isModelFailureText, isObjection, mayLieInQuestion, reasonOfFailure } from './failure_texts';
import { KeptMessages } from './kept_messages';
import { RollingSummary } from './rolling_summary';
import { restart, withPiece } from './spoken_text';
import { textStream } from './text_stream';
import { TutorAnswer } from './tutor_answer';

export interface QuestionOptions {
  attachments?: readonly Attachment[];
  /** Ends the request at once; so does leaving the stream. */
  signal?: AbortSignal;
  /** For work that the student did not ask for: no error page opens when the backend fails. */
  isQuiet?: boolean;
}

/** The chat shows each failure below its answer, so its requests are always quiet. */
type ChatOptions = Omit<QuestionOptions, 'isQuiet'>;

const markdownInstruction = '请以Markdown格式响应所有问题，确保使用适当的标记，如标题(#)、列表(-)、代码块(```)等。';
const followUpInstruction = `在回答用户问题后，请在回答的末尾添加3个后续问题建议。格式必须严格如下：

---
### 你可能想继续了解：
1. [第一个问题]
2. [第二个问题]
3. [第三个问题]

问题应该与当前对话内容紧密相关，能够引导思考和探讨，每个问题控制在20字以内。
`;

const summaryLead = '以下是之前对话的摘要: ';

/** With more messages than this, the summary stands for all but the last of them. */
const longConversation = 8;

/** How long the request may bring nothing, neither a part of the upload nor a piece of the answer. */
const longestSilence = 60_000;

/**
 * The model as all features ask it, and the tutor's conversation with the student. Every answer is a stream of text;
 * a failure is a piece of text too, which `isModelFailureText` knows.
 */
export class QwenProvider {
  static readonly lives = 'always';
  /** Questions that the last answer proposed to go on with. Observable. */
  nextQuestionSuggestions: readonly string[] = [];
  private _history: readonly ChatMessage[] = [];
  #summary: RollingSummary;
  /** Why an answer broke off or never came. */
  readonly #failures = observable.map<ChatMessage, string>([], { deep: false });
  /** Questions that were refused in whatever way, and their answers. They would spoil each question that comes with them. */
  readonly #refused = new WeakSet<ChatMessage>();
  /** Questions that were refused in company. What was said before them goes along no more. */
  readonly #alone = new WeakSet<ChatMessage>();
  readonly #kept = new KeptMessages();
  readonly #gateway: DashScopeService;
  readonly #cleanups = new Cleanups();

  constructor(gateway = new DashScopeService(registry.find(ApiClient))) {
    this.#gateway = gateway;
    this.#summary = RollingSummary.ofCurrent(gateway);
    makeObservable<this, '_history'>(this, { nextQuestionSuggestions: observableRef, _history: observableRef });
  }

  /** The next student of this phone continues no conversation of this one, nor does the model. */
  onInit(): void {
    this.#cleanups.add(registry.find(EventService).on(StudentLeftEvent, () => this.clearCurrentChat()));
  }

  onClose(): void {
    this.#cleanups.run();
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
    this.#setHistory(hasInstruction ? messages : [ChatMessage.system(markdownInstruction), ...messages]);
  }

  /**
   * Asks within the conversation, which has the question and the empty answer from now on. The stream gives the answer's
   * text and never fails: `failureOf` tells afterwards. A turn that is stopped leaves what had arrived.
   */
  sendMessageStream(prompt: string, { attachments = [], signal }: ChatOptions = {}): AsyncIterable<string> {
    // In this order: the learning journey sorts them by their time.
    const question = ChatMessage.user(prompt, attachments);
    const reply = ChatMessage.llm();
    this.#setHistory([...this._history, question, reply]);
    return this.repeatMessageStream(reply, { signal });
  }

  /**
   * Asks the question before this answer again, as it was asked then. The answer keeps its place, and its text until
   * the new one is whole or has got further.
   */
  repeatMessageStream(reply: ChatMessage, { signal }: ChatOptions = {}): AsyncIterable<string> {
    return stoppable((stop) => this.#turn(reply, stop), signal);
  }

  /** Why an answer broke off or never came, in words for the student. Observable. */
  failureOf(reply: ChatMessage): string | null {
    return this.#failures.get(reply) ?? null;
  }

  /** Answers one question, apart from the conversation. */
  generateStream(prompt: string, { attachments = [], signal, isQuiet }: QuestionOptions = {}): AsyncIterable<string> {
    const question = ChatMessage.user(prompt, attachments);
    return stoppable((stop) => this.#gateway.generateTextStream([question], { signal: stop, isQuiet }), signal);
  }

  /** Has photographed material, given as Base64, read and answered. */
  analyzeAndSolveFromImage(
    base64Images: readonly string[],
    prompt: string,
    signal?: AbortSignal,
  ): AsyncIterable<string> {
    if (base64Images.length === 0) return textStream('千问OCR API请求失败: base64Images 不能为空');
    return stoppable((stop) => this.#gateway.extractTextFromImageStream(base64Images, prompt, stop), signal);
  }

  /** Takes the message out of the conversation and the learning journey. Passes failures on. */
  async deleteMessage(message: ChatMessage): Promise<void> {
    await this.#kept.delete(message);
    this.#setHistory(this._history.filter((other) => other !== message));
  }

  /** Begins a new conversation. */
  clearCurrentChat(): void {
    this.#summary.end();
    this.#summary = RollingSummary.ofNew(this.#gateway);
    runInAction(() => {
      this.nextQuestionSuggestions = [];
      this._history = [];
      this.#failures.clear();
    });
  }

  async *#turn(reply: ChatMessage, stop: AbortSignal): AsyncGenerator<string> {
    const conversation = this._history.slice(0, this._history.indexOf(reply) + 1);
    const question = conversation.findLast(({ origin }) => origin === MessageOrigin.user);
    const isQuestionKept = question ? this.#kept.keep(question) : true;
    if (question && isObjection(this.failureOf(reply))) this.#alone.add(question);
    const request = this.#request(conversation, question);
    let answer = new TutorAnswer();
    const earlierLength = reply.text?.length ?? 0;
    const growing = this.#kept.follow(reply);
    let failure: string | null = null;
    try {
      for await (const chunk of this.#ask(request, question, stop)) {
        // Nothing is added after a stop, not even what had arrived by then.
        if (stop.aborted) return;
        if (isModelFailureText(chunk)) {
          // A connection that breaks among the follow-up questions takes nothing from the answer.
          if (!answer.isComplete) failure = chunk;
          break;
        }
        if (chunk.startsWith(restart)) {
          answer = new TutorAnswer();
          yield restart;
        }
        const shown = answer.add(withPiece('', chunk));
        if (!shown) continue;
        if (answer.text.length >= earlierLength) reply.text = answer.text;
        yield shown;
      }
    } catch (error) {
      log('❌ 对话失败: ', error);
      failure = reasonOf(error);
    } finally {
      growing.end();
      if (stop.aborted) growing.takeBack();
    }
    if (stop.aborted) return;
    if (failure === null) {
      const rest = answer.end();
      if (answer.text.trim() === '') failure = '生成内容失败，请重试。';
      else reply.text = answer.text;
      if (rest) yield rest;
    }
    const isRefused = isObjection(failure) || (failure !== null && !reply.text && mayLieInQuestion(failure));
    for (const message of question ? [question, reply] : [reply]) {
      if (isRefused) this.#refused.add(message);
      else this.#refused.delete(message);
    }
    if (isRefused && request[0]?.text?.startsWith(summaryLead)) this.#summary.forget();
    this.#finish(reply, failure, answer.questions);
    const isKept = await isQuestionKept;
    if (stop.aborted) growing.takeBack();
    else if (reply.text) await this.#kept.keep(reply, { isQuiet: !isKept });
    if (failure === null) this.#summarize();
  }

  /** The model's answer. Throws when the backend has fallen silent. */
  async *#ask(
    messages: readonly ChatMessage[],
    question: ChatMessage | undefined,
    stop: AbortSignal,
  ): AsyncGenerator<string> {
    const silence = new AbortController();
    const patience = new Patience(longestSilence, () => silence.abort());
    const road = question?.attachments.length ? 'generateMultimodalStream' : 'generateTextStream';
    const ask = (signal: AbortSignal) => this.#gateway[road](messages, { signal, isQuiet: true });
    try {
      for await (const chunk of stoppable(ask, AbortSignal.any([stop, silence.signal]))) {
        patience.renew();
        yield chunk;
      }
      if (silence.signal.aborted) throw new Error('连接服务器超时，请检查网络连接后重试。');
    } finally {
      patience.end();
    }
  }

  #request(conversation: readonly ChatMessage[], question: ChatMessage | undefined): ChatMessage[] {
    const { text: summary } = this.#summary;
    const said = conversation.slice(0, -1).filter((message) => message === question || this.#isAccepted(message));
    const start = said.findLastIndex((message) => this.#alone.has(message));
    const company = said.slice(Math.max(0, start));
    const isLong = company.length >= longConversation;
    const recent = isLong ? company.slice(-5) : company;
    const past = isLong && summary ? [ChatMessage.system(summaryLead + summary)] : [];
    return [...past, ...recent, ChatMessage.system(followUpInstruction)];
  }

  readonly #isAccepted = (message: ChatMessage) => Boolean(message.text) && !this.#refused.has(message);

  /** After an answer, so that the next question has its summary and need not wait for it. */
  #summarize(): void {
    const conversation = this._history.filter(this.#isAccepted);
    if (conversation.length + 2 <= longConversation) return;
    const instructions = conversation.filter(({ origin }) => origin === MessageOrigin.system).length;
    void this.#summary.refresh(conversation.slice(instructions, -2));
  }

  #finish(reply: ChatMessage, failure: string | null, questions: readonly string[]): void {
    // A new conversation may have begun meanwhile.
    if (!this._history.includes(reply)) return;
    runInAction(() => {
      if (failure === null) this.#failures.delete(reply);
      else this.#failures.set(reply, reasonOfFailure(failure));
      if (questions.length > 0 && reply === this._history.at(-1)) this.nextQuestionSuggestions = questions;
      this._history = [...this._history];
    });
  }

  #setHistory(messages: readonly ChatMessage[]): void {
    runInAction(() => {
      this._history = messages;
    });
  }
}
