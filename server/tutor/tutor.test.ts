import { expect, test } from 'vitest';
import type { Part } from '../messages';
import { tutorAnswer } from './tutor';

const note = `## 牛顿第一定律
一切物体在没有受到外力作用时，总保持静止状态或匀速直线运动状态。
惯性是物体保持原来运动状态的性质，公式是 $F=ma$。
汽车急刹车时，乘客会向前倾 #惯性。方案A. 不受力的物体一定静止。`;
const ask = (content: string | Part[]) => tutorAnswer([{ role: 'user', content }]);
const photo = (text: string, size = 8) =>
  ask([
    { type: 'image_url', image_url: { url: `data:image/png;base64,${'A'.repeat(size)}` } },
    { type: 'text', text },
  ]);
const found = (text: string, pattern: RegExp) => [...text.matchAll(pattern)].map((match) => match.slice(1));

test('flashcards keep to the card format, in the wanted kinds and numbers', () => {
  const cards = ask(
    `# Anki卡片生成任务\n### 填空题 (2道)\n### 选择题 (3道)\n### 问答题 (2道)\n## 学习材料\n"""\n${note}\n"""\n现在，请生成。`,
  );
  const clozes = found(cards, /#CARD-CLOZE\s+(.*?)(?=#|$)/gs);
  expect(clozes).toHaveLength(2);
  for (const [text] of clozes) expect(text).toMatch(/\{\{c1::[^{}]+\}\}/);
  const choices = found(cards, /#CARD-CHOICE\s+(.*?)#ANSWER:\s*(\w)/gs);
  expect(choices).toHaveLength(3);
  for (const [body, answer] of choices) {
    expect(found(body!, /([A-D])\.\s*(?=\S)/g).flat()).toEqual(['A', 'B', 'C', 'D']);
    expect('ABCD').toContain(answer);
  }
  expect(new Set(choices.map(([body]) => body)).size).toBe(3);
  expect(found(cards, /#CARD-QA\s+#Q:\s*(.*?)#A:\s*(.*?)(?=#|$)/gs)).toHaveLength(2);
});

test('metadata is JSON with a subject of the offered list', () => {
  const prompt = `请你作为一名笔记元数据提取专家，从以下内容整理结果中提取关键信息。（必须从以下选项中选择一个）：语文、物理、其它
4. 摘要\n\n以下是需要提取元数据的内容：\n\n${note}\n\n请按以下JSON格式输出结果：\n{\n  "title": "",\n  "summary": ""\n}`;
  const { title, keywords, subject, summary } = JSON.parse(ask(prompt));
  expect([title, subject]).toEqual([expect.stringContaining('牛顿第一定律'), '物理']);
  expect(keywords.length).toBeGreaterThanOrEqual(3);
  expect(summary.length).toBeLessThanOrEqual(100);
  expect(summary).not.toMatch(/[$\\^_{}#]/);
  expect(JSON.parse(ask(prompt.replace('语文、物理、其它', '语文、其它'))).subject).toBe('其它');
});

test('a chat answer says who speaks and ends with three questions where they are asked for', () => {
  const answer = tutorAnswer([
    { role: 'user', content: '什么是惯性？' },
    { role: 'system', content: '格式必须严格如下：\n\n---\n### 你可能想继续了解：\n1. [第一个问题]' },
  ]);
  expect(answer).toMatch(/内置的练习助教/);
  const section = answer.match(/###\s*你可能想继续了解：[\s\S]*?(?=\n\n|$)/)![0];
  expect(found(section, /\d+\.\s*(.+?)(?=\n|$)/g)).toHaveLength(3);
  expect(ask('什么是惯性？')).not.toContain('###');
});

test('photos get the sections that the prompt names, and no pretence of having been read', () => {
  const solved = photo('你是一位经验丰富的化学教育专家\n**题目** 原文\n**解题分析**');
  expect(solved).toMatch(/^\*\*题目\*\* .*氢气[\s\S]+\*\*解题分析\*\*[\s\S]+\*\*答案\*\*[\s\S]+\*\*知识点\*\*/);
  const notes = photo(
    '你是一位专业的数学内容整理专家\n【标题】\n【原文提取】\n【数学内容解析】\n- 【公式/定理】\n【练习建议】',
  );
  expect(found(notes, /【(.+?)】/g).flat()).toEqual(['标题', '原文提取', '数学内容解析', '公式/定理', '练习建议']);
  const cards = photo('### 题卡：[简短标题]');
  const pattern =
    /---\s*###\s*题卡[：:]?\s*.*?\n\*\*题目\*\*[：:]\s*([\s\S]*?)\n\*\*答案\*\*[：:]\s*([\s\S]*?)(?:\n\*\*知识点\*\*[：:]\s*[\s\S]*?)?---/gm;
  expect(found(cards, pattern)).toHaveLength(2);
  for (const answer of [solved, notes, cards]) expect(answer).toContain('看不到图片');
  expect(photo('### 题卡', 12)).not.toBe(cards);
});

test.each([
  [
    'a summary',
    `# 角色与任务\n你是一位专业的内容摘要专家。\n# 笔记内容\n${note}\n\n# 摘要要求\n1.`,
    /^牛顿第一定律。一切物体/,
  ],
  [
    'a conversation',
    '请为以下对话提供一个简洁的摘要：\n\n用户: 什么是惯性\n助手: 惯性是一种性质。\n',
    /^什么是惯性。惯性是/,
  ],
  [
    'a note question',
    `请记住你是教育问答助手\n笔记内容：\n${note}\n\n用户问题：\n什么是惯性？`,
    /惯性是物体保持原来运动状态的性质/,
  ],
  [
    'an analysis',
    '# 题目解析任务\n## 题目信息\n\n惯性\n## 正确答案\n质量\n\n## 要求\n1. 题目理解\n',
    /### 题目理解[\s\S]{20}/,
  ],
  ['a better wording', '请改进以下文本的表达，直接给出结果：\n\n今天学了,惯性', /^今天学了，惯性$/],
])('%s comes in the asked form', (_name, prompt, expected) => {
  expect(ask(prompt)).toMatch(expected);
});
