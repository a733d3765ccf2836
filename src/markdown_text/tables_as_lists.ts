import { baseLists } from './component_lists';
import { parseMarkdown, placedParagraphs } from './parsed_markdown';
import type { ComponentSpan, SpanContent } from './types';

/**
 * For a place that draws no tables: each row becomes an item, and each of its cells stands behind the name of its
 * column.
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
  return texts.map((cells) => itemOf(cells, names)).join('\n');
}

function itemOf([first = '', ...others]: readonly string[], [, ...names]: readonly string[]): string {
  const title = names.length > 0 && first && !first.includes('**') ? `**${first}**` : first;
  const cells = others.flatMap((cell, index) => (cell ? [{ name: names[index], cell }] : []));
  if (names.length === 0 || others.length < 2) {
    return `- ${[title, cells.map(({ cell }) => cell).join('，')].filter(Boolean).join(names.length > 0 ? '：' : '，')}`;
  }
  return [`- ${title || names[0]}`, ...cells.map(({ name, cell }) => `  - ${name ? `${name}：` : ''}${cell}`)].join(
    '\n',
  );
}
