import { expect, test } from 'vitest';
import { richTextToModelText, richTextToPlain, richTextToReadableText } from './rich_text';

const document = JSON.stringify([
  { insert: '设 ' },
  { insert: { 'latex-inline': 'x^2' } },
  { insert: '，则', attributes: { bold: true } },
  { insert: { latex: '{"formula":"\\\\frac{1}{2}"}' } },
  { insert: { latex: '{a \\over b}' } },
  { insert: { divider: 'hr' } },
  { insert: { image: 'a.png' } },
  { insert: '完\n' },
]);

test('embedded objects count one character for the editor and stand as source for the model', () => {
  expect(richTextToPlain(document)).toBe('设 \uFFFC，则\uFFFC\uFFFC\uFFFC\uFFFC完\n');
  expect(richTextToModelText(document)).toBe('设 $x^2$，则$$\\frac{1}{2}$$$${a \\over b}$$\n---\n完\n');
});

test('a power is told from more digits', () => {
  const power = [{ insert: '10' }, { insert: '3', attributes: { script: 'super' } }, { insert: ' m\n' }];
  expect([richTextToModelText, richTextToReadableText].map((read) => read(power))).toEqual(['10³ m\n', '10³ m\n']);
  expect(richTextToPlain(power)).toBe('103 m\n');
});

test('the model sees headings and lists, numbered as the views number them', () => {
  const lines: [string, object?][] = [
    ['标题', { header: 2 }],
    ['甲', { list: 'ordered' }],
    ['乙', { list: 'bullet', indent: 1 }],
    ['引', { blockquote: true }],
    ['丙', { list: 'ordered' }],
    ['丁'],
    ['戊', { list: 'ordered' }],
    ['己', { list: 'checked' }],
  ];
  const operations = lines.flatMap(([insert, attributes]) => [{ insert }, { insert: '\n', attributes }]);
  expect(richTextToModelText(operations as never)).toBe('## 标题\n1. 甲\n   - 乙\n> 引\n2. 丙\n丁\n1. 戊\n- [x] 己\n');
});

test.each(['# 标题', '{"ops":[]}', '[{"retain":1}]'])('%s is no document', (text) => {
  expect(() => richTextToPlain(text)).toThrow();
});
