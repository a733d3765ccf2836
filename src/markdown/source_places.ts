import { baseLists } from '@/markdown_text/component_lists';
import { type ParsedMarkdown, type ParsedParagraph, parseMarkdown } from '@/markdown_text/parsed_markdown';
import { type ReadPiece, readSpans, sizeOf } from '@/markdown_text/read_spans';
import type { ViewPlace } from '@/markdown_text/selected_text';
import { paragraphId, paragraphNumber } from './views/span_views';
import { lengthBefore, pointAt } from './views/view_points';

/** Where in the Markdown the words stand that the editor's preview shows at a point of the screen. */
export function sourceOffsetAt(preview: Element, markdown: string, x: number, y: number): number {
  const paragraphs = [...preview.querySelectorAll('[data-md-id]')];
  const caret = document.caretRangeFromPoint(x, y);
  const hit = caret && paragraphs.find((paragraph) => paragraph.contains(caret.startContainer));
  // Between two paragraphs, the lower one counts; below all, the end.
  const paragraph = hit ?? paragraphs.find((paragraph) => paragraph.getBoundingClientRect().bottom > y);
  if (!paragraph) return markdown.length;
  const offset = hit ? lengthBefore(hit, caret.startContainer, caret.startOffset) : 0;
  return toSource(parseMarkdown(markdown, baseLists), { paragraph: paragraphNumber(paragraph), offset });
}

/** Where the preview shows what stands at this place of the Markdown; null for a text that shows nothing. */
export function previewPlaceOf(preview: Element, markdown: string, offset: number): Range | null {
  const place = toView(parseMarkdown(markdown, baseLists), offset);
  const paragraph = preview.querySelector(`[data-md-id="${paragraphId(place.paragraph)}"]`);
  return paragraph && pointAt(paragraph, place.offset);
}

export function toSource(parsed: ParsedMarkdown, place: ViewPlace): number {
  const { paragraph, start } = startsOf(parsed)[place.paragraph]!;
  let left = place.offset;
  for (const piece of piecesOf(paragraph)) {
    const size = sizeOf(piece);
    if (left > size) {
      left -= size;
      continue;
    }
    const position = piece.kind === 'embedded' && left > 0 ? piece.end : textStart(piece, paragraph) + left;
    return start + paragraph.normalised.toSource(position);
  }
  return start + paragraph.source.length;
}

export function toView(parsed: ParsedMarkdown, offset: number): ViewPlace {
  const found = startsOf(parsed).findLast(({ start, paragraph }) => start <= offset && paragraph.source !== '');
  if (!found) return { paragraph: 0, offset: 0 };
  const { paragraph, start } = found;
  const { toSource } = paragraph.normalised;
  let before = 0;
  for (const piece of piecesOf(paragraph)) {
    const size = sizeOf(piece);
    if (start + toSource(piece.end) >= offset) {
      const inside = offset - start - toSource(textStart(piece, paragraph));
      return { paragraph: paragraph.number, offset: before + Math.min(size, Math.max(0, inside)) };
    }
    before += size;
  }
  return { paragraph: paragraph.number, offset: before };
}

/** Line breaks and the like take no character of a selection. */
const piecesOf = ({ spans }: ParsedParagraph) => readSpans(spans).filter((piece) => sizeOf(piece) > 0);

/** Of code and links only the whole is known; their text stands somewhere in it. */
function textStart({ kind, text, start, end }: ReadPiece, { normalised }: ParsedParagraph): number {
  return kind === 'closed' ? start + Math.max(0, normalised.text.slice(start, end).indexOf(text)) : start;
}

function startsOf({ markdown, paragraphs }: ParsedMarkdown): { paragraph: ParsedParagraph; start: number }[] {
  let next = markdown.length - markdown.trimStart().length;
  return paragraphs.map((paragraph) => {
    const start = next;
    next += paragraph.source.length + 2;
    return { paragraph, start };
  });
}
