import { typedToMarkdown } from '@/markdown_text/typed_text';
import { type ChatMessage, MessageOrigin } from '@/models/chat_message';

/** A heading, a list, a table, a quote or a fence is one only at the start of a line. */
const block = /^(?:#+ |[-*>] |\d+\. |\||```)/;

/** What was asked stands in a note as it was typed. */
export const markdownOf = ({ text, origin }: ChatMessage): string =>
  origin === MessageOrigin.user ? typedToMarkdown(text ?? '') : (text ?? '');

/** A conversation as one text that names who speaks. */
export class ChatTranscript {
  #text = '';

  appendMessage(message: ChatMessage): void {
    if (this.#text) this.#text += '\n\n\n';
    const speaker = message.origin === MessageOrigin.user ? '我：' : 'AI：';
    const text = markdownOf(message);
    this.#text += `${speaker}${block.test(text) ? '\n' : ''}${text}\n`;
  }

  toString(): string {
    return this.#text;
  }
}
