/*
 * Checks that marks go where the reader sees the passage and can be taken out again. A table of
 * cases fixes the exact text that writeMarkup returns, or null where it refuses, and a second test
 * covers what removeMarkup leaves behind. The random test joins both: it stacks marks in generated
 * notes, reads them back through idsOf and removes them in random order. The last test limits the
 * processor time for long texts.
 */
import { expect, test } from 'vitest';
import { randomNumbers } from '@/base/random_numbers';
import { processorTime } from '@/testing/processor_time';
import { createMarkup, MarkdownOperation, type Markup, markupPatterns, removeMarkup } from './markup_format';
import { writeMarkup } from './markup_writer';

const { highlight, idea, flashcard, question, association } = MarkdownOperation;
const unknown = { start: -1, end: -1 };
const mark = (text: string, passage: string, operation: MarkdownOperation, id = '5', start = -1) =>
  writeMarkup(text, passage, createMarkup(operation, id), { start, end: start });

// Columns are text, passage, operation, start and result. As 乙丙 is missing from 甲, it is appended:
// one character plus a separator of four puts its start at 5, and the mark closes around 5 to 7.
test.each<[string, string, MarkdownOperation, number, string | null]>([
  // Where the passage is found.
  ['甲乙甲', '甲', idea, 2, '甲乙==idea|||甲|||5=='],
  ['甲乙甲', '甲', idea, 99, '==idea|||甲|||5==乙甲'],
  [`${'甲'.repeat(30)}乙`, '乙', question, 12, `${'甲'.repeat(30)}q^5^乙`],
  ['a\\_b', 'a_b', question, -1, 'q^5^a\\_b'],
  ['甲', '乙丙', association, 0, '甲 \n\n ==association|||乙丙|||5=='],
  // Formatting: highlights go where there is none, other marks behind the signs at their start.
  ['Hello **world**', 'world', highlight, -1, 'Hello **hp^h-5^worldhs^h-5^**'],
  ['Hello **world**', 'Hello world', highlight, 0, 'Hellhp^h-5^o hs^h-5^**world**'],
  ['**甲**乙丙', '**甲**乙丙', highlight, 0, 'hp^h-5^**甲**乙丙hs^h-5^'],
  ['- 甲乙', '- 甲', question, 0, '-q^5^ 甲乙'],
  // A blank to fill in is no formatting.
  ['长江长____千米', '____', idea, 3, '长江长==idea|||____|||5==千米'],
  ['选__61__。', '__61__', question, 1, '选q^5^__61__。'],
  // What is not shown as it is written takes no mark.
  ['设 $x$，则 x 为实数', 'x', idea, 3, '设 $x$，则 ==idea|||x|||5== 为实数'],
  [
    '设 \\(x\\) 与 [x](http://x.cn/x)，x',
    'x',
    flashcard,
    -1,
    '设 \\(x\\) 与 [x](http://x.cn/x)，==flashcard|||x|||5==',
  ],
  ['```\nx\n\nx\n```\nx', 'x', highlight, -1, '```\nx\n\nx\n```\nhp^h-5^xhs^h-5^'],
  ['hp^h-1712^甲hs^h-1712^ 12', '12', highlight, -1, 'hp^h-1712^甲hs^h-1712^ hp^h-5^12hs^h-5^'],
  ['若 a == b', 'b', idea, 7, '若 a == ==idea|||b|||5=='],
  // A question ends where the next mark begins, whichever was there first.
  ['甲==idea|||乙|||idea-1==', '甲', question, 0, 'q^5^甲==idea|||乙|||idea-1=='],
  ['q^1^甲**乙**', '乙', highlight, 7, 'q^1^甲**hp^h-5^乙hs^h-5^**'],
  ['q^1^甲乙', '甲', question, 4, 'q^1^q^5^甲乙'],
  // Marks that nobody could see or remove, and marks that would tear something apart.
  ['a=b', 'a=b', idea, 0, null],
  ['|a|', '|a|', association, 0, null],
  ['~~~~甲', '~', idea, 0, null],
  ['甲\n\n乙', '甲\n\n乙', highlight, 0, null],
  ['| a | b |\n| c | d |', 'c', idea, 12, null],
  ['hp^h-1^甲乙hs^h-1^甲', '甲', idea, 7, null],
  ['hp^h-5^甲hs^h-5^乙', '乙', highlight, -1, null],
  ['', '', highlight, 0, null],
])('%j, marked at %j', (text, passage, operation, start, expected) => {
  expect(mark(text, passage, operation, '5', start)).toBe(expected);
});

test('ids and passages are plain text to a removal', () => {
  // Read as a pattern, the id .* would also fit idea-1, and $& in a replacement string would
  // expand to the match.
  const text = '==idea|||$& $1|||.*== 甲 ==idea|||乙|||idea-1==';
  expect(removeMarkup(text, createMarkup(idea, '.*'))).toBe('$& $1 甲 ==idea|||乙|||idea-1==');
  expect(removeMarkup(text, createMarkup(idea, '.'))).toBeNull();
  expect(removeMarkup('hs^h-1^hp^h-1^甲', createMarkup(highlight, '1'))).toBeNull();
  expect(removeMarkup('q^1^\n甲 q^1^乙\n', createMarkup(question, 'question-1'))).toBe('q^1^\n甲 乙\n');
});

test('marks written into any note and removed again leave it as it was', () => {
  const random = randomNumbers(7);
  const pick = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)]!;
  const pieces = [
    String.raw`牛顿第二定律 ¦设 $x_1$ 与 $x_2$，¦\(a^2+b^2\)¦$5 ¦a == b ¦**重点**¦*斜*¦==高亮==¦~~~~¦甲乙 丙¦👨‍🎓😀¦\_¦===¦|||¦${'`'}`,
    '$$\n\\frac{a}{b}\n$$¦\n\n¦\n¦# 标题\n¦- 项目 ¦* 甲¦| a | b |\n| c | d |\n¦```js\na == b\n\n# b\n```\n',
    '[链接](http://a.cn/x)¦![图](a.png)¦hp^h-3^旧hs^h-3^¦==idea|||旧|||idea-3==¦q^3^旧¦hs^h-9^',
  ].flatMap((line) => line.split('¦'));
  const hostile = "$&¦$'¦.*¦=¦|¦~¦~~~~¦^¦h¦3¦旧¦==¦\n¦\n\n¦\ud83d¦项目 甲乙¦重点 标题".split('¦');
  let written = 0;
  let refused = 0;
  for (let round = 0; round < 1000; round++) {
    const note = Array.from({ length: 1 + Math.floor(random() * 12) }, () => pick(pieces)).join('');
    let text = note;
    // What must be left once the marks are gone: the note plus the passages that had to be
    // appended.
    let unmarked = note;
    const marks: Markup[] = [];
    for (let attempt = 0; attempt < 6; attempt++) {
      const from = Math.floor(random() * text.length);
      const passage = random() < 0.7 ? text.slice(from, from + 1 + Math.floor(random() * 8)) : pick(hostile);
      const operation = pick(Object.values(MarkdownOperation));
      const number = String(100 + attempt);
      const hasNumber = operation === highlight || operation === question;
      const markup = createMarkup(operation, hasNumber ? number : pick(['$&', '.*', '|', 'idea-']) + number);
      const marked = writeMarkup(text, passage, markup, random() < 0.7 ? { start: from, end: from } : unknown);
      if (marked === null) {
        refused++;
        continue;
      }
      written++;
      // Removal gives back the text itself when the passage was found in it. Otherwise the passage
      // was appended and stays, behind the same separator that the writer uses.
      if (removeMarkup(marked, markup) !== text) unmarked += ` \n\n ${passage}`;
      text = marked;
      marks.push(markup);
      // A new mark must not hide an earlier one, so the whole list is checked after each write.
      for (const { operation, id } of marks) expect(idsOf(operation, text)).toContain(id);
    }
    while (marks.length > 0) {
      const [markup] = marks.splice(Math.floor(random() * marks.length), 1);
      // A failed removal becomes an empty text, which the comparison below cannot accept, as a
      // note has at least one piece.
      text = removeMarkup(text, markup!) ?? '';
    }
    expect(text).toBe(unmarked);
  }
  // Of 6000 attempts enough must end each way, or the test could pass without having tried much.
  expect(written).toBeGreaterThan(1000);
  expect(refused).toBeGreaterThan(100);
});

// The periodic passage has 40,001 characters and fits at many places up to its last one, but never
// fully.
test.each([
  ['unclosed marks', 'hp^h-1^q^==idea|||', 'hp'],
  ['unclosed formulas', '$\\(\\begin{$$', 'be'],
  ['unclosed links', '[a](![', 'a'],
  ['rows', '|a|\n', 'a'],
  ['formatting', '**甲**', `${'甲'.repeat(20_000)}*`],
  ['periodic text', 'ab', `${'ab'.repeat(20_000)}c`],
])('100 KB of %s are read in one go', (_, piece, passage) => {
  const text = piece.repeat(Math.ceil(100_000 / piece.length));
  const time = processorTime(() => mark(text, passage, highlight));
  // Some tens of milliseconds; searching again from every opening would take many seconds.
  expect(time).toBeLessThan(1500);
});

/** What the views' own pattern recognises, wherever in the text it may begin. */
function idsOf(operation: MarkdownOperation, text: string): string[] {
  const { source, flags } = markupPatterns[operation];
  // The lookahead consumes nothing, so marks that overlap or nest are found too. The g is added
  // here; a pattern that already had it would throw for the repeated flag.
  const found = [...text.matchAll(new RegExp(`(?=${source})`, `g${flags}`))];
  return found.map((match) => match[operation === highlight || operation === question ? 1 : 2] ?? '');
}
