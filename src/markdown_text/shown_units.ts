/*
 * Walks the spans of a parsed note depth first and flattens the marks and tables it meets into one
 * list of names.
 */
import type { ParsedMarkdown } from './parsed_markdown';
import type { MarkdownSpan } from './types';

/** The marks and tables of a note as its views show them, by name, in text order. */
export function shownUnits({ paragraphs }: ParsedMarkdown): string[] {
  return paragraphs.flatMap(({ spans }) => unitsOf(spans));
}

const unitsOf = (spans: readonly MarkdownSpan[]): string[] =>
  spans.flatMap((span) => {
    if (typeof span === 'string') return [];
    const { content } = span;
    switch (content.kind) {
      case 'mark':
        // The walk stops here, so marks within this passage are not listed.
        return [unitName(content.operation, content.id)];
      case 'table': {
        const cells = content.rows.flat().flatMap((cell) => (cell ? unitsOf(cell.spans) : []));
        // The row of dashes counts: a head, dashes and one more row give `table 3`.
        return [`table ${content.rows.length}`, ...cells];
      }
      case 'listItem':
        return unitsOf(content.item.spans);
      case 'choice':
        return unitsOf(content.label.spans);
      default:
        return 'spans' in content ? unitsOf(content.spans) : [];
    }
  });

export const unitName = (operation: string, id: string) => `${operation} ${id}`;
