import { annotatedLists } from '@/markdown_text/component_lists';
import { parseMarkdown } from '@/markdown_text/parsed_markdown';
import { placeOfSource, sourceOfPlace } from '@/markdown_text/source_places';
import { caretAt } from '@/platform/caret';
import { paragraphId, paragraphNumber } from './views/span_views';
import { characterAt, lengthBefore } from './views/view_points';

/** Where in the Markdown the words stand that the editor's preview shows at a point of the screen. */
export function sourceOffsetAt(preview: Element, markdown: string, x: number, y: number): number {
  const paragraphs = [...preview.querySelectorAll('[data-md-id]')];
  const caret = caretAt(x, y);
  const hit = caret && paragraphs.find((paragraph) => paragraph.contains(caret.startContainer));
  // Between two paragraphs, the lower one counts; below all, the end.
  const paragraph = hit ?? paragraphs.find((paragraph) => paragraph.getBoundingClientRect().bottom > y);
  if (!paragraph) return markdown.length;
  const offset = hit ? lengthBefore(hit, caret.startContainer, caret.startOffset) : 0;
  return sourceOfPlace(parseMarkdown(markdown, annotatedLists), { paragraph: paragraphNumber(paragraph), offset });
}

/** Where the preview shows what stands at this place of the Markdown; null for a text that shows nothing. */
export function previewPlaceOf(preview: Element, markdown: string, offset: number): Range | null {
  const place = placeOfSource(parseMarkdown(markdown, annotatedLists), offset);
  const paragraph = preview.querySelector(`[data-md-id="${paragraphId(place.paragraph)}"]`);
  return paragraph && characterAt(paragraph, place.offset);
}
