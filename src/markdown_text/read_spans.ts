import { EditedText } from './edited_text';
import { raise } from './formula_text';
import { createMarkup, MarkdownOperation } from './markup_format';
import type { ComponentSpan, MarkdownSpan, NestedText } from './types';

/**
 * A stretch of what a paragraph shows, in the order in which it is read:
 * - text: stands in the source as it is shown
 * - marked: the same inside a mark, which takes no further marks
 * - closed: text in which no mark may stand; only where it begins and ends is known
 * - embedded: a formula, a picture or a source number, which a selection takes whole, as one character
 * - break: text stands apart on both sides; its own text is no part of a selection
 */
export interface ReadPiece {
  readonly kind: 'text' | 'marked' | 'closed' | 'embedded' | 'break';
  readonly text: string;
  /** Where it stands in the text that was cut into spans. */
  readonly start: number;
  readonly end: number;
  /** The words are struck out: they no longer count. */
  readonly isStruck?: boolean;
}

/** How many characters of a selection the piece takes. */
export const sizeOf = ({ kind, text }: ReadPiece) => (kind === 'break' ? 0 : kind === 'embedded' ? 1 : text.length);

/** What the spans of a text show, each stretch with its place in that text. */
export function readSpans(spans: readonly MarkdownSpan[], start = 0): ReadPiece[] {
  let position = start;
  return spans.flatMap((span) => {
    const at = position;
    position += lengthOf(span);
    return typeof span === 'string' ? [text(span, at)] : readSpan(span, at);
  });
}

const lengthOf = (span: MarkdownSpan) => (typeof span === 'string' ? span.length : span.source.length);
const totalLength = (spans: readonly MarkdownSpan[]) => spans.reduce((sum, span) => sum + lengthOf(span), 0);

const text = (shown: string, at: number): ReadPiece => ({
  kind: 'text',
  text: shown,
  start: at,
  end: at + shown.length,
});
const apart = (shown: string, at: number): ReadPiece => ({ kind: 'break', text: shown, start: at, end: at });

function readSpan({ source, content }: ComponentSpan, at: number): ReadPiece[] {
  const end = at + source.length;
  const whole = (kind: 'closed' | 'embedded', text: string): ReadPiece[] => [{ kind, text, start: at, end }];
  /** Blocks hold their text at their end. */
  const last = (length: number) => at + source.trimEnd().length - length;
  const nested = ({ spans, text }: NestedText) => readSpans(spans, last(text.length));
  const between = (pieces: ReadPiece[]) => [apart('', at), ...pieces, apart('', end)];
  const sign = (start: number, end: number): ReadPiece => ({ kind: 'closed', text: '', start, end });
  const marked = (passage: ReadPiece[]): ReadPiece[] => [
    sign(at, passage[0]!.start),
    ...passage.map((piece) => (piece.kind === 'text' ? { ...piece, kind: 'marked' as const } : piece)),
    sign(passage.at(-1)!.end, end),
  ];
  switch (content.kind) {
    case 'styled': {
      const pieces = readSpans(content.spans, at + content.lead);
      if (content.look === 'power') return readPower(pieces, at, end);
      return between(content.look === 'strike' ? pieces.map((piece) => ({ ...piece, isStruck: true })) : pieces);
    }
    case 'gap':
      return whole('closed', '\n\n');
    case 'blank':
      return content.text === source ? [text(source, at)] : whole('closed', content.text);
    case 'character':
      return whole('closed', content.text);
    case 'inlineCode':
      return whole('closed', content.code);
    case 'highlight':
      return marked([text(content.text, last(content.text.length + 2))]);
    case 'link':
      return whole('closed', content.text);
    case 'formula':
      return whole('embedded', content.tex);
    case 'source':
    case 'image':
      return whole('embedded', '');
    case 'code':
      return whole('closed', content.code);
    case 'rule':
      return [apart('', at)];
    case 'heading':
    case 'indented':
      return between(readSpans(content.spans, last(totalLength(content.spans))));
    case 'choice':
      return [apart('', at), ...nested(content.label)];
    case 'listItem':
      return [apart(content.number === null ? '' : `${content.number}. `, at), ...nested(content.item)];
    case 'mark': {
      const start = at + createMarkup(content.operation, content.id).prefix.length;
      const passage = readSpans(content.spans, start);
      // A question takes the rest of its line, which is still as free as before.
      return content.operation === MarkdownOperation.question ? [sign(at, start), ...passage] : marked(passage);
    }
    case 'quote':
      return readQuote(content.spans, source, at);
    case 'table':
      return readTable(content.rows, source, at);
  }
}

/** Read like other text, 10 to the power of 3 would be 103. */
function readPower(pieces: ReadPiece[], start: number, end: number): ReadPiece[] {
  const shown = pieces.map((piece) => piece.text).join('');
  const raised = raise(shown);
  if (raised.length === shown.length && pieces.every(({ kind }) => kind === 'text'))
    return [{ kind: 'closed', text: raised, start, end }];
  const [opening, closing] = raised.endsWith(')') ? ['^(', ')'] : ['^', ''];
  return [apart(opening!, start), ...pieces, apart(closing!, end)];
}

/** The signs at the start of each line are left out, so a stretch of several lines becomes one for each line. */
function readQuote(spans: readonly MarkdownSpan[], source: string, at: number): ReadPiece[] {
  const quoted = new EditedText(source);
  quoted.apply([...source.matchAll(/^ *> ?/gm)].map((sign) => edit(sign.index, sign.index + sign[0].length)));
  const lead = quoted.text.length - quoted.text.trimStart().length;
  const place = (piece: ReadPiece): ReadPiece => {
    const start = at + quoted.toSource(piece.start);
    return { ...piece, start, end: piece.end > piece.start ? at + quoted.toSource(piece.end - 1) + 1 : start };
  };
  return readSpans(spans, lead).flatMap((piece) => linesOf(piece).map(place));
}

const edit = (start: number, end: number) => ({ start, end, text: '' });

function linesOf(piece: ReadPiece): ReadPiece[] {
  if (piece.kind !== 'text') return [piece];
  return [...piece.text.matchAll(/[^\n]+|\n/g)].flatMap((line) => {
    const at = piece.start + line.index;
    return line[0] === '\n' ? [apart('', at), text(line[0], at)] : [text(line[0], at)];
  });
}

function readTable(rows: readonly (readonly (NestedText | null)[])[], source: string, at: number): ReadPiece[] {
  // In HTML a row may have several lines, or share one.
  const lines = source.startsWith('<') ? null : source.split('\n');
  let lineStart = 0;
  return rows.flatMap((cells, row) => {
    let position = lineStart;
    if (lines) lineStart += lines[row]!.length + 1;
    const pieces = cells.flatMap((cell, column) => {
      // An empty cell keeps its column, too.
      const gap = column > 0 ? [apart('\t', at + position)] : [];
      if (!cell) return gap;
      position = source.indexOf(cell.text, position);
      const read = readSpans(cell.spans, at + position);
      position += cell.text.length;
      return [...gap, ...read];
    });
    if (!lines) lineStart = position;
    return cells.some(Boolean) ? [...pieces, apart('\n', at + lineStart)] : [];
  });
}
