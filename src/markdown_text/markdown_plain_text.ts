import { annotatedLists } from './component_lists';
import { generate } from './generate';
import { readSpans } from './read_spans';

/** A Markdown text as it is read: without its signs, formulas as their source. */
export function markdownToPlainText(text: string): string {
  return readSpans(generate(text, annotatedLists))
    .map((piece) => piece.text)
    .join('');
}
