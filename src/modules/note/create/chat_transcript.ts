import { type ChatMessage, MessageOrigin } from '@/models/chat_message';

/** A conversation as one text that names who speaks. */
export class ChatTranscript {
  #text = '';

  appendMessage(message: ChatMessage): void {
    if (this.#text) this.#text += '\n\n\n';
    const speaker = message.origin === MessageOrigin.user ? '我：' : 'AI：';
    this.#text += `${speaker}${message.text ?? ''}\n`;
  }

  toString(): string {
    return this.#text;
  }
}
