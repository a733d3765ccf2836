/*
 * Markdown answers are converted here and the resulting Quill documents compared. Most tests go
 * through `linesOf`, which shows line formats and text but not the looks of single words; where
 * those or an embed's value matter, the operations are compared directly. The last test measures
 * time and counts letters on long, repetitive input.
 */
import type { Op } from 'quill-delta';
import { expect, test } from 'vitest';
import { richTextToModelText } from '@/models/rich_text';
import { processorTime } from '@/testing/processor_time';
import { markdownToDelta } from './markdown_to_delta';

/** One line for each line of the document: its format, then its text with formulas as source. */
function linesOf(markdown: string): string[] {
  const lines: string[] = [];
  markdownToDelta(markdown).eachLine((line, attributes) => {
    const format = Object.entries(attributes).map(([name, value]) => `${name}=${value}`);
    lines.push([...format, richTextToModelText(line.ops as never).trim()].join(' '));
  });
  return lines;
}

// Each case gives a name, the Markdown and the lines expected. A block formula gets a line of its
// own even with text right behind it, blank lines leave no trace, and an empty formula vanishes
// without splitting the words around it.
test.each([
  [
    'backslashes, breaks and marks in a formula',
    String.raw`$\{1,2\}$ 与 $a_1*b_1*c$`,
    [String.raw`$\{1,2\}$ 与 $a_1*b_1*c$`],
  ],
  [
    'a matrix with lines that look like Markdown',
    String.raw`设
$$\begin{pmatrix}1&2\\
- 3&4\end{pmatrix}$$，则`,
    ['设', '$$\\begin{pmatrix}1&2\\\\\n- 3&4\\end{pmatrix}$$', '，则'],
  ],
  ['blanks to fill in', '$x$ 的最小值是：____，最大值是____。', ['$x$ 的最小值是：____，最大值是____。']],
  ['equals signs in a formula', '$a===b$', ['$a===b$']],
  ['prices in two paragraphs, beside a formula', '苹果$5。\n\n梨$10。\n\n$$x$$', ['苹果$5。', '梨$10。', '$$x$$']],
  ['a rule beside a formula', '$x$\n---\n完', ['$x$', '---', '完']],
  ['escaped dollars', String.raw`\$5 和 $x$`, ['$5 和 $x$']],
  ['dollars in code', '`$HOME` 和 $x$', ['$HOME 和 $x$']],
  ['a table', '$x$\n\n| a | b |\n|---|---|\n| 1 | 2 |', ['$x$', '| a | b |', '|---|---|', '| 1 | 2 |']],
  ['an empty formula', '甲$ $乙', ['甲乙']],
  ['HTML and entities', '<p>x</p> a &lt; b<br>c<sup>2</sup>', ['x', 'a < b', 'c²']],
  ['ranges', '3~5 个，6~8 个', ['3~5 个，6~8 个']],
])('%s', (_name, markdown, expected) => {
  expect(linesOf(markdown)).toEqual(expected);
});

// The formula at the margin is moved to depth 1 because step 2 follows step 1. The bullet below
// step 2 has that depth already and must not go deeper.
test('steps keep their numbers across the formulas between them', () => {
  const markdown =
    '1. **求导：**得\n\n$$2x$$\n\n2. 令其为零\n   - 检查端点\n3. 完\n\n> 引用\n\n- [x] 做完\n\n# 标题\n\n```\na\n\nb\n```';
  expect(linesOf(markdown)).toEqual([
    'list=ordered 求导：得',
    'indent=1 $$2x$$',
    'list=ordered 令其为零',
    'list=bullet indent=1 检查端点',
    'list=ordered 完',
    'blockquote=true 引用',
    'list=checked 做完',
    'header=1 标题',
    'code-block=true a',
    'code-block=true ',
    'code-block=true b',
  ]);
  expect(markdownToDelta(markdown).ops[0]).toEqual({ insert: '求导：', attributes: { bold: true } });
});

test('a rule becomes a divider, whoever converts it', () => {
  // The divider's place differs because Delta merges plain neighbours: `甲` and its line break are
  // one operation, a formula and its break are two.
  expect(markdownToDelta('甲\n\n---').ops[1]).toEqual({ insert: { divider: 'hr' } });
  expect(markdownToDelta('$x$\n\n---').ops[2]).toEqual({ insert: { divider: '' } });
});

test('a number that the editor would change is written as text', () => {
  // A first item numbered 3 and a second child numbered 1 again both differ from the editor's own
  // count of 1 and 2. They lose the list format, but the child keeps its indent.
  expect(linesOf('3. 丙\n\n## 小结\n\n1. 甲\n   1. 子\n   1. 丑\n2. 乙')).toEqual([
    '3. 丙',
    'header=2 小结',
    'list=ordered 甲',
    'list=ordered indent=1 子',
    'indent=1 1. 丑',
    'list=ordered 乙',
  ]);
});

test('hostile answers take time in proportion to their length, and lose no text', () => {
  for (const part of ['> ', '- ', '- a\n', '1. ', '`a` ', '$a$ ', '**a ', '*a ', '[', '-', '|a|\n', '\\(']) {
    let ops: Op[] = [];
    const time = processorTime(() => {
      ops = markdownToDelta(part.repeat(100_000 / part.length)).ops;
    });
    expect(time, part).toBeLessThan(3000);
    const text = ops
      .map(({ insert }) => (typeof insert === 'string' ? insert : Object.values(insert!).join('')))
      .join('');
    // Each part holds at most one `a`, so splitting gives one piece more than there are repeats:
    // `- a\n` fits 25,000 times and must give 25,001. Embed values are joined in above, so letters
    // inside formulas count as well.
    expect(text.split('a').length, part).toBe(part.includes('a') ? Math.floor(100_000 / part.length) + 1 : 1);
  }
});
