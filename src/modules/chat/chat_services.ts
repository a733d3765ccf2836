import { ChatHistoryStore } from '@/ai/chat_history_store';
import { QwenProvider } from '@/ai/qwen_provider';
import { registry } from '@/core/registry';
import { DbHistoryProvider } from '@/data/chat/db_history_provider';
import { DatabaseFactory } from '@/platform/database/database';
import { AppFiles } from '@/platform/files';
import { ChatConversation } from './conversation/chat_conversation';
import { MessageSelectionController } from './conversation/message_selection_controller';
import { ComposedMessage } from './input/composed_message';

const permanent = { permanent: true };

/**
 * Registers what the chat and the learning journey share, once. Each page that needs it calls this in its binding: no
 * start of the application waits for any of it.
 */
export function registerChatServices(): void {
  const store = registry.ensure(
    DbHistoryProvider,
    () => new DbHistoryProvider(registry.find(DatabaseFactory), registry.find(AppFiles)),
    permanent,
  );
  registry.ensure(ChatHistoryStore, () => store, permanent);
  const composed = registry.ensure(ComposedMessage, () => new ComposedMessage(), permanent);
  registry.ensure(ChatConversation, () => new ChatConversation(registry.find(QwenProvider), composed), permanent);
  registry.ensure(MessageSelectionController, () => new MessageSelectionController(), permanent);
}
