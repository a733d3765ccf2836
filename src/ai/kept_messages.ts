import { inOrder } from '@/base/in_order';
import { log } from '@/base/log';
import { keepGrowing } from '@/core/keep_growing';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { DbHistoryProvider } from '@/data/chat/db_history_provider';
import type { ChatMessage } from '@/models/chat_message';

/** The messages that the learning journey gets, written one after the other. */
export class KeptMessages {
  readonly #inOrder = inOrder();

  /** Answers whether it is stored; the student is told when not. */
  async keep(message: ChatMessage, { isQuiet = false } = {}): Promise<boolean> {
    try {
      await this.#write((store) => store.saveChatMessage(message));
      return true;
    } catch (error) {
      log('❌ 保存对话消息失败: ', error);
      if (!isQuiet) navigator.snackbar('提示', '这条消息未能存入学习足迹', { tone: 'error' });
      return false;
    }
  }

  /** Passes a failure on. */
  async delete({ id }: ChatMessage): Promise<void> {
    await this.#write((store) => store.deleteMessage(id));
  }

  /** The application may end at any moment, so what has arrived of an answer is kept while it grows. */
  follow(answer: ChatMessage): GrowingAnswer {
    return new GrowingAnswer(answer, this);
  }

  #write(action: (store: DbHistoryProvider) => Promise<void>): Promise<void> {
    return this.#inOrder(() => action(registry.find(DbHistoryProvider)));
  }
}

class GrowingAnswer {
  readonly #answer: ChatMessage;
  readonly #messages: KeptMessages;
  readonly #earlier: string | null;
  #kept: string | null;
  /** It grows no more. */
  readonly end: () => void;

  constructor(answer: ChatMessage, messages: KeptMessages) {
    this.#answer = answer;
    this.#messages = messages;
    this.#earlier = answer.text;
    this.#kept = answer.text;
    this.end = keepGrowing(() => this.#keep());
  }

  /** The student has stopped it. What an earlier try had brought stays. */
  takeBack(): void {
    if (this.#earlier || this.#kept === this.#earlier) return;
    this.#messages.delete(this.#answer).catch((error) => log('❌ 删除未完成的回答失败: ', error));
  }

  async #keep(): Promise<void> {
    const { text } = this.#answer;
    if (text === this.#kept) return;
    this.#kept = text;
    await this.#messages.keep(this.#answer, { isQuiet: true });
  }
}
