/*
 * Checks how TutorAnswer parts an answer into the text to show and the follow-up questions below
 * it, however the text is cut. Each run takes a new object, adds the pieces in order and calls end
 * before it reads text and questions. A last test feeds long runs of the signs that could begin
 * such a section, and limits the processor time.
 */
import { expect, test } from 'vitest';
import { processorTime } from '@/testing/processor_time';
import { TutorAnswer } from './tutor_answer';

const section = '---\n### 你可能想继续了解：\n1. 什么是质量？\n2. 为什么？\n3. 怎么算？';
const questions = ['什么是质量？', '为什么？', '怎么算？'];
/**
 * The row of dashes resembles the rule before the questions, yet must stay in the table.
 */
const table = '比较如下：\n\n| 量 | 单位 |\n|---|---|\n| 力 | 牛 |\n| 质量 | 千克 |\n';
/**
 * Ends with a rule that no heading follows, so a rule held back as a possible start of the
 * questions has to come out again.
 */
const chapters = `${'惯性是物体的性质。'.repeat(9)}\n\n---\n\n### 小结\n记住它。\n\n---\n`;

// A case without shown expects its whole text back, and one without questions expects none: these
// are the lookalikes, such as a heading followed by prose instead of a list.
test.each([
  { name: 'questions after a rule', received: `惯性。\n\n${section}`, shown: '惯性。\n\n', questions },
  { name: 'a rule at the end of a line', received: `惯性。${section}`, shown: '惯性。', questions },
  {
    name: 'another heading, a blank line, and a question in the brackets of the instruction',
    received: '惯性。\n\n### **后续问题**\n\n1. [什么是质量？]\n',
    shown: '惯性。\n\n',
    questions: ['什么是质量？'],
  },
  {
    name: 'traditional characters',
    received: '慣性。\n\n---\n### 你可能想繼續了解：\n1. 為什麼？',
    shown: '慣性。\n\n',
    questions: ['為什麼？'],
  },
  { name: 'a table at the end', received: table, shown: table },
  { name: 'rules and headings of its own', received: chapters, shown: chapters },
  { name: 'both', received: `${chapters}${table}\n${section}`, shown: `${chapters}${table}\n`, questions },
  { name: 'words that only look alike', received: '### 你可能想知道\n后续问题很多' },
  { name: 'a heading that begins alike', received: '### 后续问题的解法\n1. 先求导\n2. 再代入\n\n答：$x=2$。' },
  { name: 'a heading without a list', received: '---\n### 后续问题：\n\n留给下一课。\n1. 预习' },
  {
    name: 'one heading below the other',
    received: '### 后续问题\n\n### 你可能想继续了解：\n1. 什么是质量？',
    shown: '### 后续问题\n\n',
    questions: ['什么是质量？'],
  },
  ...['1、', '1)', '（1）', '①', '1️⃣ ', '-', '- ', '* ', '• ', '**1.** '].map((mark) => ({
    name: `questions behind "${mark}"`,
    received: `惯性。\n\n---\n### 你可能想继续了解的问题\n\n${questions.map((question) => `${mark}${question}`).join('\n')}`,
    shown: '惯性。\n\n',
    questions,
  })),
  {
    name: 'a heading of bold letters',
    received: `**惯性**。\n\n**后续问题建议：**\n\n${questions.map((question) => `- ${question}`).join('\n')}`,
    shown: '**惯性**。\n',
    questions,
  },
  {
    name: 'a heading with a picture',
    received: '### 💡 你可能想继续了解：\n1. 什么是质量？',
    shown: '',
    questions: ['什么是质量？'],
  },
  {
    name: 'questions with Markdown in them',
    received: '### 后续问题\n**1. 什么是质量？**\n2. **为什么** $\\theta<90°$？\n3. `C#` 是什么？\n\n---',
    shown: '',
    questions: ['什么是质量？', '为什么 θ<90°？', 'C# 是什么？'],
  },
  {
    name: 'questions of two lines',
    received: '### 后续问题\n1. 什么是质量？\n   和重量比一比\n2. 为什么？',
    shown: '',
    questions: ['什么是质量？ 和重量比一比', '为什么？'],
  },
  {
    name: 'words below the questions',
    received: `惯性。\n\n${section}\n\n---\n希望对你有帮助！\n\n### 小结\n1. 记住它。\n`,
    shown: '惯性。\n\n希望对你有帮助！\n\n### 小结\n1. 记住它。\n',
    questions,
  },
  { name: 'the same after a line', received: `惯性。${section}\n## 小结`, shown: '惯性。\n\n## 小结', questions },
])('$name: the same in pieces of any size', ({ received, shown = received, questions = [] }) => {
  for (const size of [1, 2, 3, 7, 50, received.length]) {
    const answer = new TutorAnswer();
    // The pattern counts UTF-16 units and takes line breaks too, so size 1 even cuts the picture
    // in a heading into two halves.
    const pieces = received.match(new RegExp(`[^]{1,${size}}`, 'g'))!.map((piece) => answer.add(piece));
    expect(pieces.join('') + answer.end()).toBe(shown);
    // Blank lines before the questions lead to nothing.
    expect(answer.text).toBe(answer.isComplete ? shown.trimEnd() : shown);
    // Marks, brackets and Markdown are gone from the questions, and a second line joins its
    // question after a blank.
    expect(answer.questions).toEqual(questions);
  }
});

test('100 KB of signs are told apart in one go, however they arrive', () => {
  for (const part of ['-', '#', '--- ', '\n', '### ', '1. ']) {
    // A fraction is dropped by repeat: "1. " comes 33333 times, which makes 99999 characters.
    const received = part.repeat(100_000 / part.length);
    // Pieces of 10 mean about 10000 calls; reading all earlier text again in each would come to
    // some 500 million characters.
    for (const size of [10, received.length]) {
      const answer = new TutorAnswer();
      let shown = '';
      const time = processorTime(() => {
        for (let at = 0; at < received.length; at += size) shown += answer.add(received.slice(at, at + size));
        shown += answer.end();
        // The same object goes on after end, now with the signs behind a real question, where they
        // might be taken for its continuation. Only the first question is compared.
        answer.add(`### 后续问题\n1. 为什么？\n${received}`);
        answer.end();
        expect(answer.questions[0]).toBe('为什么？');
      });
      // Signs alone make no section, so none of them may be lost.
      expect(shown, part).toBe(received);
      expect(time, part).toBeLessThan(2000);
    }
  }
});
