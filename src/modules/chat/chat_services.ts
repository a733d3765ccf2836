import { ChatHistoryStore } from '@/ai/chat_history_store';
import { QwenProvider } from '@/ai/qwen_provider';
import { registry } from '@/core/registry';
import { DbHistoryProvider } from '@/data/chat/db_history_provider';
import { ensureStore } from '@/data/stores';
import { ChatConversation } from './conversation/chat_conversation';
import { MessageSelectionController } from './conversation/message_selection_controller';
import { ComposedMessage } from './input/composed_message';

const permanent = { permanent: true };

/**
 * Registers what the chat and the learning journey share, once. Each page that needs it calls this in its binding: no
 * start of the application waits for any of it.
 */
export function registerChatServices(): void {
  registry.ensure(ChatHistoryStore, () => ensureStore(DbHistoryProvider), permanent);
  const composed = registry.ensure(ComposedMessage, () => new ComposedMessage(), permanent);
  const conversation = registry.ensure(
    ChatConversation,
    () => new ChatConversation(registry.find(QwenProvider), composed),
    permanent,
  );
  const messages = () => conversation.messages;
  registry.ensure(MessageSelectionController, () => new MessageSelectionController(messages), permanent);
}
