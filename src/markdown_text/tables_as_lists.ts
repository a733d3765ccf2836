import { baseLists } from './component_lists';
import { parseMarkdown, placedParagraphs } from './parsed_markdown';
import type { ComponentSpan, SpanContent } from './types';

/**
 * For a place that draws no tables: each row becomes an item, and each of its cells stands behind the name of its
 * column. The names hold the units.
 */
export function tablesAsLists(markdown: string): string {
  const parsed = parseMarkdown(markdown, baseLists);
  let result = '';
  let taken = 0;
  for (const { paragraph, start } of placedParagraphs(parsed)) {
    for (const span of paragraph.spans) {
      if (typeof span === 'string' || span.content.kind !== 'table') continue;
      const before = parsed.markdown.slice(taken, start + span.offset);
      result += before + (/[^\n]$/.test(before) ? '\n' : '') + listOf(span, span.content);
      taken = start + span.offset + span.source.length;
      if (/[^\n]/.test(parsed.markdown.charAt(taken))) result += '\n';
    }
  }
  return result + parsed.markdown.slice(taken);
}

function listOf({ source }: ComponentSpan, { rows, hasHeader }: Extract<SpanContent, { kind: 'table' }>): string {
  const texts = rows.map((cells) => cells.map((cell) => cell?.text ?? '')).filter((cells) => cells.some(Boolean));
  // Where a line of dashes parts it from the rows, the first one names the columns.
  const isHeaded = hasHeader || /^[^\n]*\n[ |:-]*-[ |:-]*(?:\n|$)/.test(source);
  const names = isHeaded && texts.length > 1 ? texts.shift()! : [];
  if (names.length !== 2) return texts.map((cells) => itemOf(cells, names)).join('\n');
  // Named once above all pairs, like "物质：密度(g/cm³)", a unit doesn't stand in each of them.
  return [pairOf(names), ...texts.map(([first = '', second = '']) => `- ${pairOf([inBold(first), second])}`)].join(
    '\n',
  );
}

function itemOf(cells: readonly string[], names: readonly string[]): string {
  if (names.length === 0) return `- ${cells.filter(Boolean).join('，')}`;
  const [title = '', ...others] = cells.map(
    (cell, column) => cell && pairOf([names[column] ?? '', column > 0 ? cell : inBold(cell)]),
  );
  return [`- ${title || names[0]}`, ...others.filter(Boolean).map((cell) => `  - ${cell}`)].join('\n');
}

const pairOf = (parts: readonly string[]) => parts.filter(Boolean).join('：');

const inBold = (text: string) => (text && !text.includes('**') ? `**${text}**` : text);
