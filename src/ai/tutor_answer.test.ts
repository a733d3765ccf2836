import { expect, test } from 'vitest';
import { processorTime } from '@/testing/processor_time';
import { TutorAnswer } from './tutor_answer';

const section = '---\n### 你可能想继续了解：\n1. 什么是质量？\n2. 为什么？\n3. 怎么算？';
const questions = ['什么是质量？', '为什么？', '怎么算？'];
const table = '比较如下：\n\n| 量 | 单位 |\n|---|---|\n| 力 | 牛 |\n| 质量 | 千克 |\n';
const chapters = `${'惯性是物体的性质。'.repeat(9)}\n\n---\n\n### 小结\n记住它。\n\n---\n`;

test.each([
  { name: 'questions after a rule', received: `惯性。\n\n${section}`, shown: '惯性。\n\n', kept: '惯性。', questions },
  { name: 'a rule at the end of a line', received: `惯性。${section}`, shown: '惯性。', kept: '惯性。', questions },
  {
    name: 'another heading, a blank line, and a question in the brackets of the instruction',
    received: '惯性。\n\n### **后续问题**\n\n1. [什么是质量？]\n',
    shown: '惯性。\n\n',
    kept: '惯性。',
    questions: ['什么是质量？'],
  },
  { name: 'a table at the end', received: table, shown: table },
  { name: 'rules and headings of its own', received: chapters, shown: chapters },
  { name: 'both', received: `${chapters}${table}\n${section}`, shown: `${chapters}${table}\n`, questions },
  {
    name: 'words that only look alike',
    received: '### 你可能想知道\n后续问题很多',
    shown: '### 你可能想知道\n后续问题很多',
  },
])('$name: the same in pieces of any size', ({ received, shown, kept = shown.trimEnd(), questions = [] }) => {
  for (const size of [1, 2, 3, 7, 50, received.length]) {
    const answer = new TutorAnswer();
    const pieces = received.match(new RegExp(`[^]{1,${size}}`, 'g'))!.map((piece) => answer.add(piece));
    expect(pieces.join('') + answer.end()).toBe(shown);
    expect(answer.text).toBe(questions.length > 0 ? kept : shown);
    expect(answer.questions).toEqual(questions);
  }
});

test('100 KB of signs are told apart in one go, however they arrive', () => {
  for (const part of ['-', '#', '--- ', '\n', '### ', '1. ']) {
    const received = part.repeat(100_000 / part.length);
    for (const size of [10, received.length]) {
      const answer = new TutorAnswer();
      let shown = '';
      const time = processorTime(() => {
        for (let at = 0; at < received.length; at += size) shown += answer.add(received.slice(at, at + size));
        shown += answer.end();
        answer.add(`### 后续问题\n${received}\n1. 为什么？`);
        expect(answer.questions.at(-1)).toBe('为什么？');
      });
      expect(shown, part).toBe(received);
      expect(time, part).toBeLessThan(2000);
    }
  }
});
