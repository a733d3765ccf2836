/*
 * Checks the readings of a rich-text document side by side: the editor's plain text, the text for
 * the model, the readable text and the words alone. Documents go in as JSON text or as lists of
 * operations, which the functions take alike. The larger cases are written as short tables, from
 * which the tests build the operations.
 */
import { expect, test } from 'vitest';
import { richTextToModelText, richTextToPlain, richTextToReadableText, richTextToWords } from './rich_text';

/**
 * Both stored forms of a block formula are here. The first is JSON text with a "formula" member;
 * the second also begins with a brace but fails to parse, so it stands as its own source.
 */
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
  // The image leaves nothing in the model's text, though it counts as one character above.
  expect(richTextToModelText(document)).toBe('设 $x^2$，则$$\\frac{1}{2}$$$${a \\over b}$$\n---\n完\n');
});

test('a power is told from more digits', () => {
  const power = [{ insert: '10' }, { insert: '3', attributes: { script: 'super' } }, { insert: ' m\n' }];
  expect([richTextToModelText, richTextToReadableText].map((read) => read(power))).toEqual(['10³ m\n', '10³ m\n']);
  expect(richTextToPlain(power)).toBe('103 m\n');
  expect(richTextToWords(power)).toBe('10³ m\n');
});

// In "log₂8" a digit follows the index, so the readable text keeps it lowered; in "CO2和" none
// does, so a plain 2 stays. Blanks at the end of a struck-out piece move behind the closing sign,
// and underlined blanks become a gap, with their number inside if they hold one.
test.each([
  [['log', ['2', { script: 'sub' }], '8'], 'log₂8', 'log₂8'],
  [['CO', ['2', { script: 'sub' }], '和E', ['k', { script: 'sub' }]], 'CO₂和E_{k}', 'CO2和Ek'],
  [['2', ['m-n', { script: 'super' }]], '2^{m-n}', '2^(m-n)'],
  [['月球', ['自己', { strike: true }], ['发光 ', { strike: true, bold: true }], '反射'], '月球~~自己发光~~ 反射'],
  [[['甲\n乙 ', { strike: true }], '\n丙'], '~~甲~~\n~~乙~~ \n丙'],
  [
    ['给', ['尤', { underline: true }], ['其 ', { underline: true, strike: true }], '注音'],
    '给<u>尤</u>~~<u>其</u>~~ 注音',
  ],
  [['沸点是', ['    ', { underline: true }], '℃'], '沸点是____℃'],
  [['I ', ['  12 ', { underline: true }], ' happy'], 'I __12__ happy'],
])('%j keeps its meaning for the model', (pieces, model, readable?: string) => {
  const operations = pieces.map((piece) =>
    typeof piece === 'string' ? { insert: piece } : { insert: piece[0] as string, attributes: piece[1] as object },
  );
  expect(richTextToModelText(operations as never)).toBe(model);
  if (readable) expect(richTextToReadableText(operations as never)).toBe(readable);
});

test('the model sees headings and lists, numbered as the views number them', () => {
  // Each line's attributes go on the line break after it, since that is where the function looks
  // for headings, lists and code.
  const lines: [string, object?][] = [
    ['标题', { header: 2 }],
    ['甲', { list: 'ordered' }],
    ['乙', { list: 'bullet', indent: 1 }],
    ['引', { blockquote: true }],
    ['丙', { list: 'ordered' }],
    ['丁'],
    ['戊', { list: 'ordered' }],
    ['己', { list: 'checked' }],
    ['if a:', { 'code-block': true }],
    ['  b', { 'code-block': true }],
  ];
  const operations = lines.flatMap(([insert, attributes]) => [{ insert }, { insert: '\n', attributes }]);
  // The quote doesn't interrupt the numbering, so 丙 is 2, but the plain line 丁 does, and 戊 starts
  // again at 1. Neighbouring code lines share one fence, which is closed at the end of the
  // document.
  expect(richTextToModelText(operations as never)).toBe(
    '## 标题\n1. 甲\n   - 乙\n> 引\n2. 丙\n丁\n1. 戊\n- [x] 己\n```\nif a:\n  b\n```\n',
  );
});

// Three ways to fail: text that isn't JSON, JSON that isn't an array, and an operation without an
// insert.
test.each(['# 标题', '{"ops":[]}', '[{"retain":1}]'])('%s is no document', (text) => {
  expect(() => richTextToPlain(text)).toThrow();
});
