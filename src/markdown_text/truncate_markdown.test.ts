/*
 * Pins down where a long Markdown text is cut: the cut moves before a formula, tag or table that
 * it would halve, or behind it where no words come first, and marks left open are closed or
 * dropped. `truncateMarkdownWithMaxChars` first looks for the end of a sentence and then cuts in
 * the same way.
 */
import { expect, test } from 'vitest';
import { truncateMarkdown, truncateMarkdownWithMaxChars } from './truncate_markdown';

/**
 * One UTF-16 unit each, so a count can be added directly to the signs beside it when a limit is
 * worked out.
 */
const words = (count: number) => '字'.repeat(count);
const table = '| 甲 | 乙 |\n| --- | --- |\n| 1 | 2 |\n';

// The limit counts the signs of the source, while closing signs and dots come on top. With 16,
// "七八**" takes 4 and leaves 12 words. With 12, a mark that starts at 7 lies behind 12 - 10 = 2 and
// is dropped with its words. The fence "```md" and its line feed become six line feeds, so
// positions stay the same: 6 + 2 + 8 = 16.
test.each([
  ['a short text is whole', words(100), 100, words(100)],
  ['a long one ends', words(101), 100, `${words(100)}...`],
  ['no character is halved', `${words(7)}😀后`, 8, `${words(7)}...`],
  ['a closed mark stays as it is', `七八**九十**${words(20)}`, 16, `七八**九十**${words(8)}...`],
  ['an open mark is closed', `七八**${words(20)}**`, 16, `七八**${words(12)}**...`],
  ['a mark of two signs is not cut', `七八**${words(11)}**${words(9)}`, 16, `七八**${words(11)}**...`],
  ['a mark that has only begun goes', `${words(7)}**${words(9)}**`, 12, `${words(7)}...`],
  ['a sign that marks nothing stays', `2*3=6，${words(20)}`, 16, `2*3=6，${words(10)}...`],
  ['nor do those of products', `2*3=6，${words(20)}，4*5=20`, 16, `2*3=6，${words(10)}...`],
  ['nor escaped ones', `长\\*宽，${words(20)}，底\\*高`, 16, `长\\*宽，${words(11)}...`],
  ['nor signs that are no pair', `老师好~~ ${words(20)} ~~`, 16, `老师好~~ ${words(10)}...`],
  ['a product is not cut behind its sign', `${words(9)}2*3*4*5`, 13, `${words(9)}2*3...`],
  ['no program without a line', `${words(9)}\n\n\`\`\`python\nprint(1)\n\`\`\``, 18, `${words(9)}...`],
  ['stars of a list are no marks', `* 一\n* 二\n* 三${words(9)}\n* 四`, 16, `* 一\n* 二\n* 三${words(5)}...`],
  ['the number of an item that is cut off goes with it', `3. ${words(9)}\n4. ${words(9)}`, 15, `3. ${words(9)}...`],
  ['a highlight ends', `七八==${words(20)}==`, 16, `七八==${words(12)}==...`],
  ['a comparison is none', `若 a == b，${words(20)}，c == d`, 16, `若 a == b，${words(7)}...`],
  ['no heading without words', `${words(9)}\n\n## 1. 惯性${words(9)}`, 16, `${words(9)}...`],
  ['nor an item', `${words(9)}\n> - ${words(9)}`, 13, `${words(9)}...`],
  ['a formula is not cut', '已知 $x^2+y^2=1$，求最值', 8, '已知...'],
  [
    'a formula at the beginning is whole',
    '$$\\frac{1}{2}+\\frac{1}{3}$$ 等于多少',
    8,
    '$$\\frac{1}{2}+\\frac{1}{3}$$...',
  ],
  ['nothing in a formula is a mark', `区间 $[0,1)$ ${words(20)}]`, 16, `区间 $[0,1)$ ${words(5)}...`],
  ['a table at the beginning is whole', `${table}\n后`, 8, `${table}\n...`],
  ['a table without a row is none', `对比：\n\n${table}`, 20, '对比：...'],
  ['a long table ends with a row', `${table}${'| 3 | 4 |\n'.repeat(10_000)}`, 60, `${table}\n...`],
  ['a table without bars around it is whole, too', '甲 | 乙\n-|-\n1 | 2\n3 | 4', 8, '甲 | 乙\n-|-\n1 | 2...'],
  ['no tag is cut', `${words(10)}H<sub>2</sub>O${words(9)}`, 16, `${words(10)}H...`],
  ['a Markdown fence counts for nothing', `\`\`\`md\n**${words(20)}**`, 16, `\n\n\n\n\n\n**${words(8)}**...`],
  ['an endless row is cut', '| 甲 '.repeat(10_000), 8, '| 甲 | 甲...'],
])('%s', (_, text, maxLength, shown) => {
  expect(truncateMarkdown(text, maxLength)).toBe(shown);
});

// The search goes back from 150 to 75. A stop at 75 is found and kept, one at 74 is not reached,
// so the cut falls at 150: 74 + 1 + 75. With a stop exactly at 150, the cut is at 147.
test.each([
  ['in the second half', 75, `${words(75)}。...`],
  ['before it', 74, `${words(74)}。${words(75)}...`],
  ['right at the end', 150, `${words(147)}...`],
])('a preview ends with a sentence that ends %s', (_, length, shown) => {
  expect(truncateMarkdownWithMaxChars(`${words(length)}。${words(200)}`, 150)).toBe(shown);
});
