/*
 * Builds up a plain text transcript, one message per call in the order of the calls, each led by
 * its speaker.
 */
import { type ChatMessage, MessageOrigin } from '@/models/chat_message';

/** Collects chat messages into one transcript. */
export class StringBuilder {
  private _transcript = '';

  appendMessage(message: ChatMessage): void {
    // With the line end of the previous message, this leaves three empty lines between two
    // messages, and none before the first.
    if (this._transcript) this._transcript += '\n\n\n';
    const speaker = message.origin === MessageOrigin.user ? '我：' : 'AI：';
    this._transcript += `${speaker}${message.text ?? ''}\n`;
  }

  toString(): string {
    return this._transcript;
  }
}
