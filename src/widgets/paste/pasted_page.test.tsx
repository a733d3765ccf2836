/*
 * Builds 300 random nested pages out of numbered words and sends each through readPastedPage. The
 * lines that come back are written out as document content, Markdown and readable text, and each
 * of these must hold the same words in the same order. The browser's own layout of the page then
 * decides which words may touch.
 */
import { expect, test } from 'vitest';
import { randomNumbers } from '@/base/random_numbers';
import { documentOf, markdownOf, readableTextOf } from './document_of_page';
import { readPastedPage } from './pasted_page';

/**
 * What opens and closes around the parts. No pair holds a word of its own, since only those that
 * write counts are expected back.
 */
const around: [string, string][] = [
  ['<p>', '</p>'],
  ['<div>', '</div>'],
  ['<b>', '</b>'],
  ['<span style="display:block">', '</span>'],
  ['<span style="display:inline-block;width:50%">', '</span>'],
  ['<span style="display:inline-flex">', '</span>'],
  ['<div style="display:flex">', '</div>'],
  ['<div style="display:flex;flex-direction:column">', '</div>'],
  ['<div style="display:grid">', '</div>'],
  ['<div style="white-space:pre-wrap">', '\n</div>'],
  ['<section style="float:left">', '</section>'],
  ['<h2>', '</h2>'],
  ['<blockquote>', '</blockquote>'],
  ['<ol start="3"><li>', '</li></ol>'],
  ['<ul><li>', '</li></ul>'],
  ['<ul><ul><li style="display:flex">', '</li></ul></ul>'],
  ['<table><tr><td>', '</td></tr></table>'],
  ['<table><tr><td colspan="5">', '</td><td rowspan="2"></td></tr><tr><td></td></tr></table>'],
  ['<pre>', '</pre>'],
  ['<a href="https://example.com/">', '</a>'],
  ['<br>', '<br>'],
];

/** A page that nobody would write. Its words are numbers, in the order in which they stand. */
function randomPage(random: () => number): { html: string; words: string[] } {
  const words: string[] = [];
  const write = (depth: number): string => {
    // Depth falls by one with each pair, so at most six stand around a word.
    if (depth === 0 || random() < 0.25) {
      // The full stop ends the number: "词1。词2。" still reads as two words when nothing stands
      // between them.
      words.push(`词${words.length}。`);
      return words.at(-1)!;
    }
    const [before, after] = around[Math.floor(random() * around.length)]!;
    const parts = Array.from({ length: 1 + Math.floor(random() * 3) }, () => write(depth - 1));
    return before + parts.join(random() < 0.3 ? '\n' : '') + after;
  };
  return { html: write(6), words };
}

test('however a page is nested, no word of it is lost, doubled or moved, and no lines run together', () => {
  const random = randomNumbers(50);
  const shown = document.createElement('div');
  // Only an element that is laid out has the breaks of its styles in innerText.
  document.body.append(shown);
  for (let count = 0; count < 300; count++) {
    const { html, words } = randomPage(random);
    const { lines } = readPastedPage(html);
    const content = documentOf(lines).ops.map(({ insert }) => insert);
    shown.innerHTML = html;
    // The browser's own text has a break or a blank between what stands apart.
    // biome-ignore lint/performance/useDomNodeTextContent: what counts is how the page is laid out
    const together = shown.innerText.match(/词\d+。(?=词)/g) ?? [];
    for (const text of [content.join(''), markdownOf(lines), readableTextOf(lines)]) {
      expect(text.match(/词\d+。/g), html).toEqual(words);
      // One direction only: the reader may part words that the browser runs together, but not the
      // reverse. For "词0。词1。" without a blank, "词0。" must also be in the browser's list.
      expect(together, html).toEqual(expect.arrayContaining(text.match(/词\d+。(?=词)/g) ?? []));
    }
  }
  shown.remove();
});
