/*
 * Feeds answers in the many shapes a model may give to the two readers of photo answers. One has
 * to find a problem with its solution or give null; the other always gives a title and a text,
 * with fallbacks for both.
 */
import { expect, test } from 'vitest';
import { testWorld } from '@/testing/test_world';
import { readOrganizedPage, readSolvedProblem } from './photo_answer_texts';

// Null is expected when the solution is missing, when no label is found, and when the problem is
// nothing but a separator: '---' is stripped to an empty question.
test.each([
  ['【题目】求 $x$\n---\n###\n【解题】$x=1$\n\n', { question: '求 $x$', answer: '$x=1$' }],
  ['题目：求 x\n解题: x=1', { question: '求 x', answer: 'x=1' }],
  [
    '**题目** 求 x，并写出解题过程。\n\n**解题分析**\n- 移项\n\n**答案**：**5**',
    { question: '求 x，并写出解题过程。', answer: '- 移项\n\n**答案**：**5**' },
  ],
  ['**题目：** 1+1=？\n**答案：** 2', { question: '1+1=？', answer: '2' }],
  ['### 📝 题目\n1+1=？\n### 💡 解题思路\n2', { question: '1+1=？', answer: '2' }],
  ['**一、题目**\n1+1=？\n**二、解题过程**\n2', { question: '1+1=？', answer: '2' }],
  ['原题：1+1=？\n解：2', { question: '1+1=？', answer: '2' }],
  ['【题目】求 x', null],
  ['【题目】---\n【解题】x=1', null],
  ['这张图片里没有题。', null],
])('%j is read as a problem with its solution, or not at all', (answer, problem) => {
  expect(readSolvedProblem(answer)).toEqual(problem);
});

// Short names in brackets, such as 【甲】, belong to the text, while a longer one such as 【核心知识点】
// ends it.
test.each([
  ['【标题】惯性 ---\n【原文】物体静止。\n【内容结构】一', '惯性', '物体静止。'],
  ['标题：惯性\n内容：一', '惯性', '无法提取原文'],
  [
    '【标题】惯性\n【原文提取】【甲】物体静止。\n【乙】运动。\n【核心知识点】一',
    '惯性',
    '【甲】物体静止。\n【乙】运动。',
  ],
  ['**【标题】** 惯性\n\n**【原文】**\n物体静止。\n\n**【内容结构】**\n一', '惯性', '物体静止。'],
  ['# 标题：惯性\n\n## 原文内容\n物体静止。\n\n## 内容结构\n一', '惯性', '物体静止。'],
  ['一张空白的纸', '内容整理 - 2027-03-01 08:05', '无法提取原文'],
])('%j has a title and the text of the photo', async (answer, title, ocrText) => {
  // The clock is fixed because a page without a title is named after the current time. Months
  // count from 0, so the 2 here is the 03 in the expected title.
  await testWorld({ now: new Date(2027, 2, 1, 8, 5) });
  expect(readOrganizedPage(answer)).toEqual({ title, ocrText });
});
