import { defaultLatexWorkaround } from './latex_workaround';
import type { TextScan } from './text_scan';
import type { MarkdownComponent, Nesting, SpanContent } from './types';

type Read = (scan: TextScan, at: number, nesting: Nesting) => { end: number; content: SpanContent } | null;

const inline = (name: string, openings: string, read: Read): MarkdownComponent => ({
  name,
  isBlock: false,
  openings,
  read,
});

/** The text between a sign and the next closing one. A closing expression that also finds line feeds ends the search. */
function between(scan: TextScan, at: number, sign: string, closing: RegExp): { end: number; inner: string } | null {
  if (!scan.text.startsWith(sign, at)) return null;
  const start = at + sign.length;
  const found = scan.next(closing, start + 1);
  if (!found || found[0] === '\n' || scan.text.charAt(start) === '\n') return null;
  return { end: found.index + found[0].length, inner: scan.text.slice(start, found.index) };
}

function styled(name: string, sign: string, closing: RegExp, look: 'bold' | 'italic' | 'strike'): MarkdownComponent {
  return inline(name, sign.charAt(0), (scan, at, nesting) => {
    if (scan.text.charAt(at - 1) === '*') return null;
    const found = between(scan, at, sign, closing);
    return found && { end: found.end, content: { kind: 'styled', look, spans: nesting.inline(found.inner) } };
  });
}

export const StrikeMd = styled('StrikeMd', '~~', /(?<!\s)~~(?!\*)|\n/g, 'strike');
export const BoldMd = styled('BoldMd', '**', /(?<!\s)\*\*(?!\*)|\n/g, 'bold');

const starred = styled('ItalicMd', '*', /(?<!\s)\*(?!\*)/g, 'italic');
const closingUnderscore = /(?<!\s)_/g;

export const ItalicMd = inline('ItalicMd', '*_', (scan, at, nesting) => {
  const found = between(scan, at, '_', closingUnderscore);
  if (!found) return starred.read(scan, at, nesting);
  return { end: found.end, content: { kind: 'styled', look: 'italic', spans: nesting.inline(found.inner) } };
});

/** Blank lines inside a quote. */
export const NewLines = inline('NewLines', '\n', (scan, at) => {
  const found = scan.at(/\n\n+/y, at);
  return found && { end: at + found[0].length, content: { kind: 'gap' } };
});

const closingParenthesis = /\\\)/g;
const closingWideParenthesis = /\\）/g;
const closingBrace = /\\\}/g;

export const LatexMath = inline('LatexMath', '\\', (scan, at) => {
  const opening = scan.text.charAt(at + 1);
  if (opening !== '(' && opening !== '{') return null;
  const closing =
    opening === '{'
      ? scan.next(closingBrace, at + 2)
      : (scan.next(closingParenthesis, at + 2) ?? scan.next(closingWideParenthesis, at + 2));
  if (!closing) return null;
  const end = closing.index + 2;
  // Braces belong to the formula, parentheses only enclose it.
  const formula = opening === '{' ? scan.text.slice(at, end) : scan.text.slice(at + 2, closing.index);
  return { end, content: { kind: 'formula', tex: defaultLatexWorkaround(formula), isInline: true } };
});

const closingHighlight = /==|\n/g;

export const HighlightedText = inline('HighlightedText', '=', (scan, at) => {
  const found = between(scan, at, '==', closingHighlight);
  return found && { end: found.end, content: { kind: 'highlight', text: found.inner } };
});

/** A word that a search found. */
export const HighlightTextMd = inline('HighlightTextMd', '=', (scan, at) => {
  const found = scan.at(/==hl:([^=]+)==/y, at);
  return found && { end: at + found[0].length, content: { kind: 'highlight', text: found[1]! } };
});

const link = /\[((?![\s*[])(?:[^[\]\n]|\[[^[\]\n]*\])*)?\]\((?:[^\s*()]|\([^\s*()]*\))+\)/y;

export const ATagMd = inline('ATagMd', '[', (scan, at) => {
  const found = scan.at(link, at);
  return found && { end: at + found[0].length, content: { kind: 'link', text: found[1] ?? '' } };
});

const addressOpening = /\]\(|\n/g;
const addressEnd = /[\s)]/g;

const imageSize = /^(\d+)?(?:x(\d+))?$/;

/** The text before the address may give the size: "120x80", "120" or "x80". */
export const ImageMd = inline('ImageMd', '!', (scan, at) => {
  const start = at + 2;
  if (scan.text.charAt(at + 1) !== '[' || /\s/.test(scan.text.charAt(start))) return null;
  const opening = scan.next(addressOpening, start);
  if (!opening || opening[0] === '\n') return null;
  const addressStart = opening.index + 2;
  const closing = scan.next(addressEnd, addressStart);
  if (closing?.[0] !== ')' || closing.index === addressStart) return null;
  const size = imageSize.exec(scan.text.slice(start, opening.index).trim());
  const [width, height] = [size?.[1], size?.[2]].map((length) => (length ? Number(length) : undefined));
  const address = scan.text.slice(addressStart, closing.index);
  return { end: closing.index + 1, content: { kind: 'image', address, width, height } };
});

/** A number in brackets, with the source note before it, names where a statement comes from. */
export const SourceTag = inline('SourceTag', '【[', (scan, at) => {
  const found = scan.at(/(?:【[^【】\n]*】?)?\[(\d+)\]/y, at);
  return found && { end: at + found[0].length, content: { kind: 'source', number: found[1]! } };
});
