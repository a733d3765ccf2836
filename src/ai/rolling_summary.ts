import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { cutText } from '@/base/text';
import { registry } from '@/core/registry';
import { ChatMessage, MessageOrigin } from '@/models/chat_message';
import { Preferences } from '@/platform/preferences';
import type { DashScopeService } from './dash_scope_service';
import { isModelFailureText } from './failure_texts';
import { conversationKey, removeSummary, summaryKeys } from './stored_summary';

const lifetime = 600_000;

/**
 * What the model is told of the part of one conversation that is too long ago to be sent. It outlives the process.
 * Every conversation has an object of its own, so a summary that arrives late can't reach the next one.
 */
export class RollingSummary {
  #text: string;
  #isRefreshing = false;
  readonly #stop = new AbortController();
  #updated: number;

  private constructor(
    private readonly _gateway: Pick<DashScopeService, 'generateText'>,
    private readonly _preferences: Preferences,
    private readonly _id: string,
  ) {
    const { text, time } = summaryKeys(_id);
    this.#text = _preferences.getString(text) ?? '';
    this.#updated = _preferences.getNumber(time) ?? 0;
  }

  /** The summary of the conversation that the last run of the application left, or of a new one. */
  static ofCurrent(gateway: Pick<DashScopeService, 'generateText'>): RollingSummary {
    const preferences = registry.find(Preferences);
    const id = preferences.getString(conversationKey);
    return id === null ? RollingSummary.ofNew(gateway) : new RollingSummary(gateway, preferences, id);
  }

  static ofNew(gateway: Pick<DashScopeService, 'generateText'>): RollingSummary {
    const preferences = registry.find(Preferences);
    const id = `conv_${clock.now().getTime()}`;
    try {
      preferences.setString(conversationKey, id);
    } catch (error) {
      log('❌ 保存对话编号失败: ', error);
    }
    return new RollingSummary(gateway, preferences, id);
  }

  get text(): string {
    return this.#text;
  }

  /** The model takes no question that comes with it. The next one is made after its usual time. */
  forget(): void {
    removeSummary(this._preferences, this._id);
    this.#text = '';
    this.#updated = clock.now().getTime();
  }

  /** Another conversation has begun, perhaps another student's. */
  end(): void {
    this.#stop.abort();
    removeSummary(this._preferences, this._id);
  }

  /** Asks the model for a summary of these messages unless the one at hand is still fresh. Never rejects. */
  async refresh(older: readonly ChatMessage[]): Promise<void> {
    const isFresh = Math.abs(clock.now().getTime() - this.#updated) <= lifetime;
    if (older.length === 0 || isFresh || this.#isRefreshing) return;
    this.#isRefreshing = true;
    const prompt = this.#text === '' ? newSummaryPrompt(older) : updatePrompt(this.#text, older);
    const answer = await this._gateway.generateText([ChatMessage.user(prompt, [])], this.#stop.signal);
    this.#isRefreshing = false;
    if (this.#stop.signal.aborted) return;
    if (answer === '生成内容失败，请重试。') this.#text ||= '对话涉及多个学习相关话题。';
    else if (isModelFailureText(answer)) this.#text ||= '对话中讨论了多个学习相关话题。';
    else this.#text = answer;
    this.#updated = clock.now().getTime();
    try {
      const { text, time } = summaryKeys(this._id);
      this._preferences.setString(text, this.#text);
      this._preferences.setNumber(time, this.#updated);
    } catch (error) {
      log('缓存摘要失败: ', error);
    }
  }
}

const newSummaryPrompt = (messages: readonly ChatMessage[]) =>
  `请为以下对话提供一个简洁的摘要，包含主要讨论的话题和关键信息点。摘要应当不超过150字：\n\n${linesOf(messages)}\n`;

const updatePrompt = (summary: string, messages: readonly ChatMessage[]) =>
  `已有对话摘要: ${summary}\n\n请根据已有摘要和以下新的对话内容，更新对话摘要，总长度不超过150字：\n\n${linesOf(messages)}\n`;

function linesOf(messages: readonly ChatMessage[]): string {
  const lines = messages.map(({ origin, text }) => {
    if (text === null) return '';
    const short = cutText(text, 100, '...');
    return `${origin === MessageOrigin.user ? '用户' : '助手'}: ${short}\n`;
  });
  return lines.join('');
}
