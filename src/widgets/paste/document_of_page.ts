import type Delta from 'quill-delta';
import type { Op } from 'quill-delta';
import type { DocumentLine } from '@/models/documents/document_lines';
import { writeLines } from '@/models/documents/markdown_to_delta';
import { ListNumbers } from '@/models/list_numbers';
import { type RichTextOperation, richTextToModelText, richTextToReadableText } from '@/models/rich_text';
import type { PastedLine } from './line_writer';
import { bullet, noTick, tick } from './list_signs';
import { contentOfRow } from './table_rows';

/** Gives lists the editor's numbers where these are the same, and otherwise their own, as text. */
export function documentOf(lines: readonly PastedLine[], numbersAbove = new ListNumbers()): Delta {
  return writeLines(readLines(lines), numbersAbove);
}

/** The same for a question to the tutor, in which nobody draws headings and quotations: they would be mere signs. */
export const questionOf = (lines: readonly PastedLine[]): string =>
  markdownOf(lines.map((line) => ({ ...line, format: { 'code-block': line.format['code-block'] } })));

/** What the model or a Markdown view reads of a page, as it does of a note that holds the same. */
export function markdownOf(lines: readonly PastedLine[]): string {
  const framed = lines.flatMap((line, index) => {
    const { cells } = line;
    if (!cells) return [line];
    const row = { ...line, content: contentOfRow(cells.map(withoutBars)) };
    const isHead = !lines[index - 1]?.cells && lines[index + 1]?.cells;
    return isHead ? [row, separatorBelow(row)] : [row];
  });
  return richTextToModelText(operationsOf(framed)).replace(/\n$/, '');
}

/** A bar in "|x|" would begin another cell. */
const withoutBars = (cell: Op[]): Op[] =>
  cell.map(({ insert, attributes }) => ({
    insert: typeof insert === 'string' ? insert.replaceAll('|', '\\|') : insert!,
    attributes,
  }));

/** What a student reads of a page where nothing draws formulas and lists. */
export const readableTextOf = (lines: readonly PastedLine[]): string =>
  lines
    .map(({ sign, content }) => `${withGap(sign ?? '')}${richTextToReadableText(content as RichTextOperation[])}`)
    .join('\n');

const operationsOf = (lines: readonly PastedLine[]) => documentOf(lines).ops as RichTextOperation[];

/** Without it, a Markdown view would take a row with an empty cell for text. */
const separatorBelow = ({ cells, format, depth }: PastedLine): PastedLine => ({
  content: [{ insert: `|${'---|'.repeat(cells!.length)}` }],
  format,
  depth,
});

function readLines(lines: readonly PastedLine[]): DocumentLine[] {
  let isInQuestion = false;
  return lines.map((pasted) => {
    const line = readLine(pasted);
    if (line.depth > 0) return line;
    const sign = pasted.sign ?? '';
    // Options stand below their question, and so don't end its list.
    if (isInQuestion && /^[A-Z(（①-⑳]/i.test(sign)) line.depth = 1;
    else isInQuestion = /^\d/.test(sign);
    return line;
  });
}

function readLine({ content, format, sign, depth }: PastedLine): DocumentLine {
  if (sign === undefined) return { content, format, depth };
  if (sign === null) return { content, format, depth: depth + 1 };
  const list = { [bullet]: 'bullet', [tick]: 'checked', [noTick]: 'unchecked' }[sign];
  if (list) return { content, format: { ...alignment(format), list }, depth };
  // Further in, the editor counts with letters.
  if (depth === 0 && /^\d+\.$/.test(sign)) {
    return { content, format: { ...alignment(format), list: 'ordered' }, depth, number: Number.parseInt(sign, 10) };
  }
  const text = withGap(sign);
  return { content: text ? [{ insert: text }, ...content] : content, format, depth };
}

/** Chinese signs bring their own. */
const withGap = (sign: string) => sign.replace(/[!-~•☐☑]$/, '$& ');

/** A line has one kind: an item can't be a heading, too. */
const alignment = ({ align }: DocumentLine['format']): DocumentLine['format'] => (align ? { align } : {});
