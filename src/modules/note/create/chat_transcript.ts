import { labelledMarkdown } from '@/markdown_text/labelled_markdown';
import { typedToMarkdown } from '@/markdown_text/typed_text';
import { type ChatMessage, MessageOrigin } from '@/models/chat_message';

/** What was asked stands in a note as it was typed. */
export const markdownOf = ({ text, origin }: ChatMessage): string =>
  origin === MessageOrigin.user ? typedToMarkdown(text ?? '') : (text ?? '');

/** A conversation as one text that names who speaks. */
export class ChatTranscript {
  #text = '';

  appendMessage(message: ChatMessage): void {
    if (this.#text) this.#text += '\n\n\n';
    const speaker = message.origin === MessageOrigin.user ? '我：' : 'AI：';
    this.#text += `${labelledMarkdown(speaker, markdownOf(message))}\n`;
  }

  toString(): string {
    return this.#text;
  }
}
