/*
 * Checks the text that a transcript builds from messages: the speaker's label, the escaping of
 * typed questions, and the line break before Markdown blocks.
 */
import { expect, test } from 'vitest';
import { ChatMessage } from '@/models/chat_message';
import { ChatTranscript } from './chat_transcript';

test('a transcript names who speaks, and shows a question as it was typed', () => {
  const transcript = new ChatTranscript();
  transcript.appendMessage(ChatMessage.user('问', []));
  transcript.appendMessage(ChatMessage.llm());
  transcript.appendMessage(ChatMessage.user('# 求平均数~~', []));
  transcript.appendMessage(ChatMessage.user('| 甲 | 1 |\n|---|---|\n| 乙 | 2 |', []));
  // Each message ends with one line break and three more precede the next, hence four in a row.
  // The answer without text leaves only its label.
  expect(String(transcript)).toBe(
    '我：问\n\n\n\nAI：\n\n\n\n我：\\# 求平均数~~\n\n\n\n我：\n| 甲 | 1 |\n|---|---|\n| 乙 | 2 |\n',
  );
});

test.each(['## 概念', ' - 甲', '>引用', '---\n概念', '甲 | 乙\n--|--\n1 | 2'])(
  '"%s" begins a line of its own',
  (text) => {
    const transcript = new ChatTranscript();
    transcript.appendMessage(new ChatMessage({ ...ChatMessage.llm(), text }));
    expect(String(transcript)).toBe(`AI：\n${text}\n`);
  },
);
