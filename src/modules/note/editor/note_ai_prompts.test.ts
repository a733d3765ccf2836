/*
 * Checks where `buildPrompt` shortens a text, with lengths at the limits and one character beyond,
 * and that the prompt says so.
 */
import { expect, test } from 'vitest';
import { buildPrompt, type NoteAiAction } from './note_ai_prompts';

/**
 * `numbered(12)` is "012345678901": a cut at a wrong place changes the digits.
 */
const numbered = (length: number) => Array.from({ length }, (_, index) => index % 10).join('');

test.each<[string, NoteAiAction, string, string | undefined, string, string]>([
  ['all that may be continued', 'continue', numbered(1500), undefined, '请基于以下文本继续写作', numbered(1500)],
  ['the end of more', 'continue', `头${numbered(1500)}`, undefined, '（节选自文档末尾）继续写作', numbered(1500)],
  ['no half characters', 'continue', `😀${numbered(1499)}`, undefined, '（节选自文档末尾）', numbered(1499)],
  ['all that may be asked about', 'ask', numbered(4000), '为何？', '我有以下问题:\n为何？\n\n', numbered(4000)],
  ['the beginning of more', 'ask', numbered(4001), '为何？', '（节选自文档开头）回答:', numbered(2000)],
  ['everything without a question', 'ask', numbered(4001), '', '给出有用的分析或见解', numbered(4001)],
])('the model gets %s', (_name, action, content, question, instruction, sent) => {
  const prompt = buildPrompt(action, content, question);
  expect(prompt).toContain(instruction);
  // The contents have no line break, so the last line is exactly the text that was sent.
  expect(prompt.split('\n').at(-1)).toBe(sent);
});
