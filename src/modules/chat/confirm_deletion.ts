import type { ChatMessage } from '@/models/chat_message';
import { confirm } from '@/widgets/dialogs';

/** Asks the student before a message goes, from the chat and the learning journey alike. */
export const confirmDeletion = ({ attachments }: ChatMessage): Promise<boolean> =>
  confirm({
    title: '删除消息',
    text: `确定要删除这条消息吗？${attachments.length > 0 ? '\n附件也会被同时删除。' : ''}`,
    confirmLabel: '删除',
    isDangerous: true,
  });
