import { annotatedLists } from './component_lists';
import { cutParagraph } from './cut_paragraph';
import { withoutMarkdownFences } from './fenced_code';
import { formulaToText } from './formula_text';
import { readSpans } from './read_spans';

/** A Markdown text as it is read, without its signs and marks. */
export function markdownToPlainText(text: string): string {
  return readSpans(cutParagraph(withoutMarkdownFences(text), annotatedLists).spans)
    .map((piece) => (piece.kind === 'embedded' ? formulaToText(piece.text) : piece.text))
    .join('');
}
