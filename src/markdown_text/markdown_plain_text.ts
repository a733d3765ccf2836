import { annotatedLists } from './component_lists';
import { cutParagraph } from './cut_paragraph';
import { withoutMarkdownFences } from './fenced_code';
import { formulaBehind } from './formula_text';
import { readSpans } from './read_spans';

/** A Markdown text as it is read, without its signs and marks. */
export function markdownToPlainText(text: string): string {
  return readSpans(cutParagraph(withoutMarkdownFences(text), annotatedLists).spans)
    .map(({ kind, text: piece }, index, all) =>
      kind === 'embedded' ? formulaBehind(all[index - 1]?.text ?? '', piece) : piece,
    )
    .join('');
}
