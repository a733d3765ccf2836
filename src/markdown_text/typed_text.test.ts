/*
 * Checks that `cutTypedText` draws only a few constructs of what a student typed, and that
 * `typedToMarkdown` escapes the others, so that reading its result as full Markdown gives the
 * typed text again.
 */
import { expect, test } from 'vitest';
import { processorTime } from '@/testing/processor_time';
import { markdownToPlainText } from './markdown_plain_text';
import { cutTypedText, typedToMarkdown } from './typed_text';

test.each([
  ['老师好~~帮我看看~~，*这*里**为*什*么**是__错__的，_你好_，\\*', []],
  ['# 求平均数\ndef f(x):\n    s = x\n\n        return s\n- 5\n> 3\n---\n\n[1] a==b `x` [x](y)', []],
  ['echo $HOME:$PATH，苹果$5一斤，&lt; \\times \\* <b>粗</b><br>', []],
  ['**求**$\\frac{1}{2}$和2^{n}：\n$$x$$\n1. *甲*', ['formula', 'power', 'formula']],
  ['| a | \\|x\\| |\n|---|---|\n| 1 | $y$ |\n```\n# b\n```\n~~c~~', ['table', 'code']],
  ['给<u>尤</u>其注音', ['underline']],
  ['<u>尤</u>里的标签有什么用', []],
  ['split("\\\\")，D:\\\\a，¯\\_(ツ)_/¯，__\\__', []],
])('of %j only this is drawn, also in a note: %j', (text, drawn) => {
  const spans = cutTypedText(text);
  expect(
    spans.flatMap((span) => {
      if (typeof span === 'string') return [];
      return span.content.kind === 'styled' ? span.content.look : span.content.kind;
    }),
  ).toEqual(drawn);
  // An escaped indent consists of no-break spaces, which have to be blanks again before the
  // comparison.
  const inNote = markdownToPlainText(typedToMarkdown(text)).replaceAll('\u00A0', ' ');
  // What is drawn loses its signs in plain text, so only rows without any can come back unchanged.
  if (drawn.length === 0) expect(inNote).toBe(text);
});

// The formula is still drawn and loses its dollar signs; the signs around it must survive.
test.each(['# $x$\n- $y$\n> $z$', '求~~$x$~~的**值$y$**', 'if a:\n\t# 求$x$\n\t- 5'])(
  'signs around a formula, and behind a tab, are as typed: %j',
  (text) => expect(markdownToPlainText(typedToMarkdown(text))).toBe(text.replaceAll('$', '')),
);

test('a long exercise takes no time', () => {
  // Each line holds signs to escape, and the whole text is gone over up to eleven times until
  // nothing changes.
  const text = '1. **求** *x* ~~y~~ 的值 <b>a</b>\n'.repeat(500);
  expect(processorTime(() => typedToMarkdown(text))).toBeLessThan(1000);
});
