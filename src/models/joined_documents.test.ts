import { expect, test } from 'vitest';
import { joinDocuments } from './joined_documents';
import type { RichTextOperation } from './rich_text';

const join = (...versions: [RichTextOperation[], RichTextOperation[], RichTextOperation[]]) => {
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
  expect(join(own, before, now)).toEqual([...own.slice(0, -1), { insert: '。\n别处写的。\n' }]);
});

test('words that were only formatted elsewhere are not doubled', () => {
  const bold = [{ insert: '惯性是属性。', attributes: { bold: true } }, { insert: '\n' }];
  expect(join([{ insert: '惯性是物体的属性。\n' }], [{ insert: '惯性是属性。\n' }], bold)).toEqual([
    { insert: '惯性是物体的属性。\n' },
  ]);
});
