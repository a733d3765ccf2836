/*
 * Feeds `parseNoteMetadata` answers in the shapes that models give them and checks that the same
 * four parts come out. It covers markup and formulas inside values, other names and nestings, and
 * missing parts.
 */
import { expect, test } from 'vitest';
import { parseNoteMetadata } from './note_metadata';

/**
 * Keeps backslashes as written. They go into the JSON unescaped, where `\t` of `\theta` and `\f`
 * of `\frac` would otherwise read as a tab and a form feed.
 */
const { raw } = String;

test.each([
  ['📐 **勾股定理**与 $x^2$', '📐 勾股定理与 x²'],
  [raw`求 $\theta$ 与 \(\frac{1}{2}mv^2\)`, '求 θ 与 1/2mv²'],
  [raw`\Delta t、\sin\alpha 与 \frac{s}{t}`, 'Δ t、sinα 与 s/t'],
  ['# 2. `print()` 的用法', '2. print() 的用法'],
  ['C# 与 a_b：1 < 2*3 = 6，$5', 'C# 与 a_b：1 < 2*3 = 6，$5'],
  [raw`C:\Users 是什么`, raw`C:\Users 是什么`],
])('%s reads %s in a title, a keyword and a summary', (written, shown) => {
  const answer = `{"title": "${written}", "keywords": ["${written}", "力"], "subject": "**数学**", "summary": "${written}"}`;
  expect(parseNoteMetadata(answer)).toEqual({ title: shown, keywords: [shown, '力'], subject: '数学', summary: shown });
});

test.each([
  ['Chinese names', '{"标题": "惯性", "关键词": "力，质量", "学科": "物理", "摘要": "略"}'],
  [
    'keywords that are objects',
    '{"title": "惯性", "keywords": [{"type": "概念", "keyword": "力"}, {"词": "质量"}, {"weight": 1}], "subject": "物理", "summary": "略"}',
  ],
  [
    'an object around it',
    '{"code": 0, "metadata": {"title": "惯性", "keywords": ["力", "质量"], "subject": "物理", "summary": "略"}}',
  ],
  ['other names', '{"Title": "惯性", "Keywords": ["力、质量"], "学科分类": ["物理"], "摘要": "略"}'],
  [
    'lines in place of an object',
    '好的：\n\n**标题**：惯性\n**学科**：物理\n- 关键词：力、质量\n- 摘要：略\n\n希望有用！',
  ],
])('metadata with %s', (_name, answer) => {
  expect(parseNoteMetadata(answer)).toEqual({
    title: '惯性',
    keywords: ['力', '质量'],
    subject: '物理',
    summary: '略',
  });
});

test('metadata without a title keeps what else it says, and a name its comma', () => {
  const answer = '{"subject": "化学", "keywords": ["1,3-丁二烯"], "extra": {"level": 2}}';
  // A comma before a digit does not split, so the single keyword stays whole. `toEqual` ignores
  // the undefined title and summary.
  expect(parseNoteMetadata(answer)).toEqual({ subject: '化学', keywords: ['1,3-丁二烯'] });
});
