/*
 * Cuts a text into spans, marks the search words in them, and checks which words came out as
 * highlights and at which offsets.
 */
import { expect, test } from 'vitest';
import { answerLists } from './component_lists';
import { cutParagraph } from './cut_paragraph';
import { markWords } from './marked_words';
import type { ComponentSpan, MarkdownSpan } from './types';

/**
 * Walks every value at any depth, outer spans before inner ones, so highlights inside list items,
 * table cells and styles count too.
 */
const spansIn = (value: unknown): ComponentSpan[] => {
  if (typeof value !== 'object' || value === null) return [];
  const inner = Object.values(value).flatMap(spansIn);
  return 'content' in value ? [value as ComponentSpan, ...inner] : inner;
};
const mark = (text: string, words: string[]) => markWords(cutParagraph(text, answerLists).spans, words);
const found = (spans: MarkdownSpan[]) =>
  spansIn(spans).flatMap(({ content }) => (content.kind === 'highlight' ? [content.text] : []));

// Matching ignores case, and of `y=2x` and `y` the longer word wins where both could begin.
test.each<[string, string[], string[]]>([
  ['导数 Limit 与 **limit**', ['limit'], ['Limit', 'limit']],
  ['解 y=2x，即 Y', ['y=2x', 'y'], ['y=2x', 'Y']],
  ['- x\n> x\n\n[x] x\n|x|甲|\n|---|---|\n|x|乙|\n# x', ['x'], ['x', 'x', 'x', 'x', 'x', 'x']],
  ['设 $f(x)=x^2$，`x` 与 [x](http://x.com/x)、![](http://x.com/x)\n```x\nx\n```', ['x'], []],
  ['x 见http://x.com/x。x', ['x'], ['x', 'x']],
])('the words of a search are marked only in what reads as text: %j', (text, words, expected) => {
  expect(found(mark(text, words))).toEqual(expected);
});

test('neighbours keep places of their own, by which the views know them', () => {
  // Plain strings carry no offset, so 乙 stands for itself. The `$x$` at 3, less the three
  // characters before it, puts the start at 0.
  const spans = mark('乙甲甲$x$甲**甲**甲', ['甲']);
  expect(spans.map((span) => (typeof span === 'string' ? span : span.offset))).toEqual(['乙', 1, 2, 3, 6, 7, 12]);
});
