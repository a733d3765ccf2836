import { expect, test } from 'vitest';
import { ChatMessage } from '@/models/chat_message';
import { ChatTranscript } from './chat_transcript';

test('a transcript names who speaks', () => {
  const transcript = new ChatTranscript();
  transcript.appendMessage(ChatMessage.user('问', []));
  transcript.appendMessage(ChatMessage.llm());
  transcript.appendMessage(ChatMessage.user('## 题目', []));
  expect(String(transcript)).toBe('我：问\n\n\n\nAI：\n\n\n\n我：\n## 题目\n');
});
