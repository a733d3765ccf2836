import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import type { ChatMessage } from '@/models/chat_message';
import { addToNote } from '../add_to_note';
import { copyMessage } from '../copy_message';
import type { LearningJourneyController } from './learning_journey_controller';
import type { MessageActions } from './messages/chat_bubble_item';

const atBottom = { position: 'bottom', duration: 2000 } as const;

/** What a message's menu does, on the journey's page and in its search. */
export const messageActions = (journey: LearningJourneyController): MessageActions => ({
  onCopyText: ({ text, origin }) => copyMessage(text ?? '', origin, '文本已复制到剪贴板'),
  onDeleteMessage: async (message) => {
    if (await journey.deleteSearchedMessage(message)) navigator.snackbar('删除成功', '消息已成功删除', atBottom);
  },
  onAddToNote: (message) => void addToNote([message]),
});

/** The messages stay picked until the note is stored. */
export async function addSelectionToNote(journey: LearningJourneyController, title: string): Promise<void> {
  if (await addToNote(journey.selectedMessages, title)) journey.cancelSelection();
}

export async function deleteSelection(journey: LearningJourneyController): Promise<void> {
  try {
    if (await journey.batchDeleteSearchedMessages()) navigator.snackbar('删除成功', '已删除选中的消息', atBottom);
  } catch (error) {
    log('批量删除消息时出错: ', error);
    navigator.snackbar('删除失败', '无法删除选中的消息', { ...atBottom, tone: 'error' });
  }
}

/** Names the note that is made of these messages; empty where the text of a single one does. */
export function titleOfAll(messages: readonly ChatMessage[]): string {
  return messages.length === 1 && messages[0]!.text ? '' : `${messages.length}条消息记录`;
}
