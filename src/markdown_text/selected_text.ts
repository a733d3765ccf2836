import type { ParsedMarkdown, ParsedParagraph } from './parsed_markdown';
import { type ReadPiece, readSpans, sizeOf } from './read_spans';
import type { TextRange } from './types';

/** A place in a Markdown view: how many characters of the paragraph stand before it. */
export interface ViewPlace {
  readonly paragraph: number;
  readonly offset: number;
}

/** A stretch of plain text that a mark can be put around. */
export interface Passage {
  readonly text: string;
  readonly paragraph: number;
  /** Where it stands in the Markdown of its paragraph. */
  readonly range: TextRange;
  /** That Markdown, by which the paragraph is found again. What an earlier version has kept lacks it. */
  readonly source?: string;
}

export interface SelectedText {
  /** What is selected as it is read; formulas, pictures and struck-out words as the note writes them. */
  readonly text: string;
  /** The longest one in the selection. */
  readonly passage: Passage | null;
}

/** What lies between two places of the view that shows this text; null when that is nothing but blanks. */
export function readSelection(parsed: ParsedMarkdown, start: ViewPlace, end: ViewPlace): SelectedText | null {
  const texts: string[] = [];
  let sign = '';
  let passage: Passage | null = null;
  for (const paragraph of parsed.paragraphs.slice(start.paragraph, end.paragraph + 1)) {
    const from = paragraph.number === start.paragraph ? start.offset : 0;
    const to = paragraph.number === end.paragraph ? end.offset : Number.POSITIVE_INFINITY;
    const pieces = cutPieces(readSpans(paragraph.spans), from, to);
    if (paragraph.number === start.paragraph) sign = signOf(pieces);
    texts.push(
      pieces
        .map((piece, index) => {
          const text = piece.kind === 'embedded' ? writtenAs(piece, paragraph) : piece.text;
          return `${strikeBetween(pieces[index - 1], piece)}${text}`;
        })
        .join('') + strikeBetween(pieces.at(-1)),
    );
    for (const run of runsOf(pieces)) {
      const text = textOf(run);
      if (text.length < (passage?.text.length ?? 1)) continue;
      const range = { start: run[0]!.start, end: run.at(-1)!.end };
      passage = { text, paragraph: paragraph.number, range, source: paragraph.source };
    }
  }
  // Only a tab says that the first column is empty. Blanks that keep their width are no others in a program.
  const lines = texts
    .join('\n\n')
    .replace(/^[^\S\t]+|\s+$/g, '')
    .replaceAll('\u00A0', ' ');
  // A single item is text, several are a list, with the number of the first.
  const text = lines.includes('\n') ? lines : lines.slice(sign.length);
  return text === '' ? null : { text, passage };
}

/** Without their signs, struck-out words would count again wherever the text goes. */
const strikeBetween = (before?: ReadPiece, piece?: ReadPiece) =>
  Boolean(before?.isStruck) === Boolean(piece?.isStruck) ? '' : '~~';

const textOf = (pieces: readonly ReadPiece[]) => pieces.map((piece) => piece.text).join('');

/** The number of an item that begins with these pieces. */
const signOf = (pieces: readonly ReadPiece[]) =>
  textOf(
    pieces.slice(
      0,
      pieces.findIndex(({ kind }) => kind !== 'break'),
    ),
  ).trimStart();

/** The pieces between two offsets, the outer ones cut. */
function cutPieces(pieces: readonly ReadPiece[], from: number, to: number): ReadPiece[] {
  let position = 0;
  return pieces.flatMap((piece) => {
    const start = position;
    position += sizeOf(piece);
    if (piece.kind === 'break') return start >= from && start < to ? [piece] : [];
    if (start >= to || position <= from) return [];
    if (piece.kind === 'embedded' || (start >= from && position <= to)) return [piece];
    const text = piece.text.slice(Math.max(0, from - start), to - start);
    const cut = piece.start + Math.max(0, from - start);
    return [{ ...piece, text, start: cut, end: cut + text.length }];
  });
}

const writtenAs = ({ start, end }: ReadPiece, { source }: ParsedParagraph) => source.slice(start, end);

/** Text that stands together, without blanks around it. */
function runsOf(pieces: readonly ReadPiece[]): ReadPiece[][] {
  const runs: ReadPiece[][] = [[]];
  for (const piece of pieces) {
    if (piece.kind === 'text') runs.at(-1)!.push(piece);
    else runs.push([]);
  }
  return runs.map(trimRun).filter((run) => run.length > 0);
}

function trimRun(run: readonly ReadPiece[]): ReadPiece[] {
  const text = textOf(run);
  return cutPieces(run, text.length - text.trimStart().length, text.trimEnd().length);
}
