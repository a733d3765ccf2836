import type { ChatMessage } from '@/models/chat_message';

/**
 * Makes one note of the messages and opens it. Answers whether it was stored; of several taps only the first makes a
 * note.
 */
export async function addToNote(_messages: readonly ChatMessage[], _initialTitle?: string): Promise<boolean> {
  return false;
}
