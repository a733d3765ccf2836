import Delta from 'quill-delta';
import { log } from '@/base/log';
import { ListNumbers } from '@/models/list_numbers';
import { type RichTextOperation, richTextToModelText } from '@/models/rich_text';
import { type DocumentLine, readDocumentLines } from './document_lines';

/** The editor knows no deeper indents. */
const deepest = 8;

// The editor takes time with the square of these. What goes beyond them, as no real answer does, becomes mere text.
const mostInLine = 300;
const mostLines = 2000;

/** Converts a model's answer into a document. Formulas and rules become embeds. `numbers` knows the lines above. */
export function markdownToDelta(markdown: string, numbers = new ListNumbers()): Delta {
  try {
    const lines = readDocumentLines(markdown);
    const delta = writeLines(joinSteps(lines.slice(0, mostLines)), numbers);
    const rest = lines.slice(mostLines).map(textOf).join(' ');
    return rest ? delta.insert(`${rest}\n`) : delta;
  } catch (error) {
    log('❌ 回答无法转换为富文本: ', error);
    return new Delta().insert(`${markdown}\n`);
  }
}

/**
 * Answers put formulas at the margin between their numbered steps. What stands between "1." and "2." belongs to the
 * first step; otherwise each step would begin a new list and be the first again.
 */
function joinSteps(lines: DocumentLine[]): DocumentLine[] {
  let step: number | undefined;
  let between: DocumentLine[] = [];
  for (const line of lines) {
    if (line.format.header || (typeof line.content[0]?.insert === 'object' && 'divider' in line.content[0].insert)) {
      step = undefined;
    } else if (line.depth === 0 && line.number !== undefined) {
      if (step !== undefined && line.number === step + 1) for (const inner of between) inner.depth++;
      step = line.number;
      between = [];
    } else if (between.length > 0 || line.depth === 0) between.push(line);
  }
  return lines;
}

/** `numbers` knows the lines above these. */
export function writeLines(lines: readonly DocumentLine[], numbers = new ListNumbers()): Delta {
  const delta = new Delta();
  for (const line of lines) {
    const depth = Math.min(line.depth, deepest);
    let { format } = line;
    // The editor counts for itself. A number that it would change is written as text.
    if (line.number !== undefined && line.number !== numbers.next(depth)) {
      delta.insert(`${line.number}. `);
      format = {};
    }
    numbers.pass(format, depth);
    if (line.content.length > mostInLine) delta.insert(textOf(line));
    else for (const { insert, attributes } of line.content) delta.insert(insert!, attributes);
    const hasIndent = depth > 0 && !format.blockquote && !format['code-block'];
    delta.insert('\n', hasIndent ? { ...format, indent: depth } : format);
  }
  return delta;
}

const textOf = ({ content }: DocumentLine) => richTextToModelText(content as RichTextOperation[]);
