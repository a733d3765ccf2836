import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { ChatMessage } from '@/models/chat_message';
import { GenerateNoteController } from '@/modules/note/create/generate_note_controller';

/** An answer of which nothing came has nothing to say in a note either. */
export const isForNotes = ({ text, attachments }: ChatMessage): boolean => Boolean(text) || attachments.length > 0;

/**
 * Makes one note of the messages, photos included and in this order, and opens it. Answers whether it was stored; the
 * student has been told why not. Of several taps only the first makes a note.
 */
export async function addToNote(messages: readonly ChatMessage[], initialTitle?: string): Promise<boolean> {
  const said = messages.filter(isForNotes);
  try {
    return await registry.find(GenerateNoteController).createNoteFromChatMessages(said, { initialTitle });
  } catch (error) {
    log('❌ 添加到笔记出错: ', error);
    navigator.snackbar('操作失败', '添加到笔记时发生错误', { tone: 'error' });
    return false;
  }
}
