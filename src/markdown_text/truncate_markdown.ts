import { cutText, withoutLooseEnd } from '@/base/text';
import { withoutMarkdownFences } from '@/markdown_text/fenced_code';
import { findFormulas } from '@/markdown_text/formulas';
import { markdownToPlainText } from '@/markdown_text/markdown_plain_text';
import type { TextRange } from '@/markdown_text/types';

const sentenceEnd = /[.!?。！？\n]/;
/**
 * Half of one of these would show its source. A table may end after any third line, the first of which are its head and
 * a row. What a stuck model writes on one endless line is none.
 */
const wholeThings = new RegExp(
  [
    String.raw`!?\[[^\]\n]*\]\([^)\n]*\)`,
    String.raw`<[a-z]+>[^<\n]{0,1000}</[a-z]+>|&#?\w{1,8};`,
    String.raw`(?:^[^\S\n]*\|.{0,1000}(?:\n|$)){1,3}`,
    // Without bars around it, a table is known by the dashes below its head.
    String.raw`^(?=.{0,1000}\|).{0,1000}\n[-: ]+\|[-:| ]*(?:\n.{0,1000})?`,
  ].join('|'),
  'my',
);
/** The star of a list, that of a product and escaped signs. */
const bareSigns = /^[^\S\n]*\*\s|[\w)\]]\*(?=[\w([])|\\[^\n]/gm;
/** Signs that mark no text come first. */
const marks = new RegExp(String.raw`${bareSigns.source}|\`{3}|\*{1,3}|~~|==|\`|__|\[|\]`, 'gm');
const closers = new Map(['```', '***', '**', '*', '~~', '==', '`', '__'].map((mark) => [mark, mark])).set('[', ']');
/** The signs before the words of a heading, quote, item or choice. */
const beginningOfLine = /\n[-\s>#*+([]*$/;
/** What a mark this near to the end begins is too short to be shown. */
const shortest = 10;

/** No words between two signs are longer. */
const longestMarked = 1000;

/** The beginning of a Markdown text that is longer. */
export function truncateMarkdown(text: string, maxLength: number): string {
  return text.length <= maxLength ? text : cutMarkdown(text, maxLength);
}

/** As `truncateMarkdown`, but ends with a sentence where one ends in the second half. */
export function truncateMarkdownWithMaxChars(text: string, maxLength: number): string {
  if (text.length <= maxLength) return text;
  let end = maxLength;
  while (end >= maxLength / 2 && !sentenceEnd.test(text[end]!)) end--;
  if (end === maxLength) return cutMarkdown(text, maxLength - 3);
  return cutMarkdown(text, end >= maxLength / 2 ? end + 1 : maxLength);
}

function cutMarkdown(markdown: string, length: number): string {
  const text = withoutMarkdownFences(markdown);
  const formulas = findFormulas(text);
  const wholes: TextRange[] = [...formulas, ...findWholeThings(text, length)];
  const whole = wholes.filter(({ start, end }) => start < length && length < end).sort((a, b) => a.start - b.start)[0];
  // A text that begins with something whole would have nothing left before it.
  let end = !whole ? length : text.slice(0, whole.start).trim() ? whole.start : whole.end;
  if (end >= text.length) return text;
  while (isTorn(text.slice(Math.max(0, end - 2), end + 1))) end--;
  const piece = cutText(text, end);
  const closed = closeMarks(piece, text.slice(piece.length), formulas);
  const shown = withoutLooseEnd(withoutLooseEnd(closed).replace(beginningOfLine, ''));
  // A table or code ends with its own last line.
  return /(?:\||```)$/.test(shown) ? `${shown}\n\n...` : `${shown}...`;
}

/** Whether a cut before the last of these signs leaves half a mark, half a product or a backslash without its sign. */
const isTorn = (signs: string) => /([*~_`=])\1$|[\w)\]]\*[\w([]$|\\.$/.test(signs);

/** In a program, two equals signs mark no words. */
const isComparison = (text: string, at: number) => /^(?:\w==\w|.?==\s)/s.test(text.slice(Math.max(0, at - 1), at + 3));

interface OpenMark {
  readonly closer: string;
  readonly start: number;
}

/** The marks that begin in the piece and don't end there. */
function openMarks(piece: string, formulas: readonly TextRange[]): OpenMark[] {
  const open: OpenMark[] = [];
  for (const { 0: mark, index } of piece.matchAll(marks)) {
    if (formulas.some(({ start, end }) => start <= index && index < end)) continue;
    const opening = open.findLastIndex(({ closer }) => closer === mark);
    const closer = closers.get(mark);
    if (opening >= 0) open.length = opening;
    else if (closer && !(mark === '==' && isComparison(piece, index))) open.push({ closer, start: index });
  }
  return open;
}

/** Closes the marks that the cut has left open. */
function closeMarks(piece: string, rest: string, formulas: readonly TextRange[]): string {
  const open = openMarks(piece, formulas);
  // Nothing in code is a mark, and code may end anywhere behind its first line.
  const code = open.find(({ closer }) => closer === '```');
  if (code) return /\n.*\S/s.test(piece.slice(code.start)) ? piece : piece.slice(0, code.start).trimEnd() || piece;
  const marksBehind = open.length > 0 ? rest.replace(bareSigns, '') : '';
  const torn = open.filter(({ closer }) => marksBehind.includes(closer));
  if (torn.length === 0) return piece.trimEnd();
  const tooShort = torn.findIndex(({ start }) => start > piece.length - shortest);
  const kept = tooShort < 0 ? torn : torn.slice(0, tooShort);
  const closing = kept.map(({ closer }) => closer).reverse();
  const closed = piece.slice(0, torn[tooShort]?.start).trimEnd() + closing.join('');
  // Signs of a typed text may look like a pair: "老师好~~", and "谢谢~~" behind the cut.
  const whole = readText(piece + rest.slice(0, longestMarked));
  return !whole.startsWith(readText(closed)) && whole.startsWith(readText(piece)) ? piece : closed;
}

const readText = (markdown: string) => markdownToPlainText(markdown).replace(/\s+/g, '');

/** Those that begin before the cut: of an endless text, little has to be looked at. */
function findWholeThings(text: string, length: number): TextRange[] {
  const ranges: TextRange[] = [];
  for (let start = 0; start < length; start++) {
    wholeThings.lastIndex = start;
    const found = wholeThings.exec(text)?.[0];
    if (!found) continue;
    ranges.push({ start, end: start + found.length });
    start += found.length - 1;
  }
  return ranges;
}
