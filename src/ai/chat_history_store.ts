import type { ChatMessage } from '@/models/chat_message';

/** Where the tutor's conversations are kept for good. Without one the tutor talks, but nothing is kept. */
export abstract class ChatHistoryStore {
  /** Stores the message with its attachments. */
  abstract saveChatMessage(message: ChatMessage): Promise<void>;
  abstract deleteMessage(id: string): Promise<void>;
}
