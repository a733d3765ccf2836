/*
 * Parses the text with the base lists and joins what each span says. The two helpers call each
 * other, so nested content is followed down to its strings.
 */
import { baseLists } from './component_lists';
import { generate } from './generate';
import type { MarkdownSpan, SpanContent } from './types';

/** A Markdown text as it is read: without its signs, formulas as their source. */
export function markdownToPlainText(text: string): string {
  return textOf(generate(text, baseLists));
}

const textOf = (spans: readonly MarkdownSpan[]): string =>
  spans.map((span) => (typeof span === 'string' ? span : contentText(span.content))).join('');

function contentText(content: SpanContent): string {
  switch (content.kind) {
    case 'styled':
    case 'heading':
    case 'indented':
    case 'quote':
      return textOf(content.spans);
    case 'highlight':
    case 'link':
      return content.text;
    case 'formula':
      return content.tex;
    case 'code':
      return content.code;
    case 'choice':
      return textOf(content.label.spans);
    case 'listItem':
      return textOf(content.item.spans);
    case 'table':
      // An empty cell still adds its blank: "a", nothing and "b" give "a", two blanks and "b".
      return content.rows.map((row) => row.map((cell) => (cell ? textOf(cell.spans) : '')).join(' ')).join('\n');
    case 'gap':
      return '\n\n';
    default:
      // Any other kind of content vanishes from the result without an error.
      return '';
  }
}
