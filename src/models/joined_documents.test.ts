/*
 * Checks joinDocuments on rich text with formulas, formats and quotation marks. Each case gives
 * three versions in the order own, before, now: the student's text, the common starting point and
 * the text from elsewhere. The helper turns them into JSON and parses the result, because the
 * function works on documents as they are stored.
 */
import { expect, test } from 'vitest';
import { joinDocuments } from './joined_documents';
import type { RichTextOperation } from './rich_text';

type Text = RichTextOperation[];

const join = (...versions: [Text, Text, Text]) => {
  const [own, before, now] = versions.map((version) => JSON.stringify(version)) as [string, string, string];
  return JSON.parse(joinDocuments(own, before, now));
};

test('a document is joined with its formulas and formats', () => {
  const heading = { insert: '\n', attributes: { header: 1 } };
  const formula = { insert: { 'latex-inline': 'x^2' } };
  const bold = { insert: '力', attributes: { bold: true, color: 'red' } };
  const before = [{ insert: '圆' }, heading, { insert: '面积是' }, formula, { insert: '。\n' }];
  const own = [
    { insert: '圆' },
    heading,
    { insert: '我写的。' },
    bold,
    { insert: '面积是' },
    formula,
    { insert: '。\n' },
  ];
  const now = [{ insert: '圆' }, heading, { insert: '面积是' }, formula, { insert: '。\n别处写的。\n' }];
  // The last operation grows instead of being followed by a new one, since neighbouring text of
  // the same format is merged.
  expect(join(own, before, now)).toEqual([...own.slice(0, -1), { insert: '。\n别处写的。\n' }]);
});

// Each row holds own, before and now. Both rewrites survive, own first, and each keeps its closing
// mark, also where the versions use different kinds of marks.
test.each([
  ['“我写的新的话。”', '“惯性是属性。”', '“别处写的词句。”'],
  ['"我写的新的话！"', '"惯性是属性。"', '"别处写的词句。"'],
  ['"I like it."', '“惯性是属性。”', '“He went away.”'],
])('a sentence that both have written anew keeps its quotation marks: %s', (...versions) => {
  const [own, before, now] = versions.map((text) => [{ insert: `${text}\n` }]) as [Text, Text, Text];
  expect(join(own, before, now)).toEqual([{ insert: `${versions[0]}\n${versions[2]}\n` }]);
});

test('also around a formula', () => {
  const formula = { insert: { 'latex-inline': 'x' } };
  // The quotation opens in one operation and closes in another, so the closing mark has to be
  // matched across the formula.
  const quote = (words: string, end: string): Text => [{ insert: `"${words}` }, formula, { insert: `${end}。"\n` }];
  const joined = join(quote('我写的', '新的话'), quote('惯性', '是属性'), quote('别处写', '词句'));
  expect(joined).toEqual([
    { insert: '"我写的' },
    formula,
    { insert: '新的话。"\n"别处写' },
    formula,
    { insert: '词句。"\n' },
  ]);
});

// Bold makes the words of the third version count as different ones. The reworded own sentence
// must still come out once, and without the bold.
test('words that were only formatted elsewhere are not doubled', () => {
  const bold = [{ insert: '惯性是属性。', attributes: { bold: true } }, { insert: '\n' }];
  expect(join([{ insert: '惯性是物体的属性。\n' }], [{ insert: '惯性是属性。\n' }], bold)).toEqual([
    { insert: '惯性是物体的属性。\n' },
  ]);
});
