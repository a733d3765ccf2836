import { expect, test } from 'vitest';
import { baseLists } from './component_lists';
import { parseMarkdown } from './parsed_markdown';

const parse = (text: string, before?: ReturnType<typeof parseMarkdown>) => parseMarkdown(text, baseLists, before);
const paragraphs = (text: string) => parse(text).paragraphs.map(({ normalised }) => normalised.text);

test.each([
  ['设 $a$，则\n$$b$$', ['设 \\(a\\)，则\n\\[b\\]']],
  ['a\n\n\n\nb\n\n\nc', ['a', '', 'b', '\nc']],
  ['  \n ', ['']],
  // Prices and code are no formulas
  ['苹果$5。\n\n梨$10。', ['苹果$5。', '梨$10。']],
  ['苹果$5。\n \n梨$10。', ['苹果$5。\n \n梨$10。']],
  ['$a$\n```\necho $HOME $PATH\n```', ['\\(a\\)\n```\necho $HOME $PATH\n```']],
  // A backslash before a dollar sign stays only in a text with a formula
  ['\\$5 [\\$6]', ['$5 [\\$6]']],
  ['\\$5\n\n$a$', ['\\$5', '\\(a\\)']],
  // Blank lines in code don't end the paragraph, not even in code that is still arriving
  ['```\na\n\n# b\n```  \n\nc', ['```\na\n\n# b\n```  ', 'c']],
  ['```\na\n\nb', ['```\na\n\nb']],
])('%j', (text, expected) => {
  expect(paragraphs(text)).toEqual(expected);
});

test('a text that grows keeps its earlier paragraphs', () => {
  const before = parse('$a$\n\n甲\n\n乙$');
  const after = parse('$a$\n\n甲\n\n乙$b$', before);
  expect(after.paragraphs[0]).toBe(before.paragraphs[0]);
  expect(after.paragraphs[1]).toBe(before.paragraphs[1]);
  expect(after.paragraphs[2]!.normalised.text).toBe('乙\\(b\\)');
});

test('a first formula changes how earlier dollar signs are read', () => {
  const before = parse('\\$5\n\n甲');
  expect(parse('\\$5\n\n甲$a$', before).paragraphs[0]!.normalised.text).toBe('\\$5');
});

test('positions lead back to the Markdown', () => {
  const source = '甲$$乙$$\n```\n$\n```\n丙$丁$戊';
  const { normalised } = parse(source).paragraphs[0]!;
  for (const character of '甲乙丙丁戊') {
    expect(normalised.toSource(normalised.text.indexOf(character))).toBe(source.indexOf(character));
  }
  expect(normalised.toSource(normalised.text.length)).toBe(source.length);
});
