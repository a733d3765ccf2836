import { type ParsedMarkdown, type ParsedParagraph, placedParagraphs } from './parsed_markdown';
import { type ReadPiece, readSpans, sizeOf } from './read_spans';
import type { ViewPlace } from './selected_text';

/** Where in the Markdown text the words stand that a view shows at this place. */
export function sourceOfPlace(parsed: ParsedMarkdown, place: ViewPlace): number {
  const { paragraph, start } = placedParagraphs(parsed)[place.paragraph]!;
  let left = place.offset;
  for (const piece of piecesOf(paragraph)) {
    const size = sizeOf(piece);
    if (left > size) {
      left -= size;
      continue;
    }
    const position = piece.kind === 'embedded' && left > 0 ? piece.end : textStart(piece, paragraph) + left;
    return start + position;
  }
  return start + paragraph.source.length;
}

/** Where a view shows what stands at this place of the Markdown text. */
export function placeOfSource(parsed: ParsedMarkdown, offset: number): ViewPlace {
  const found = placedParagraphs(parsed).findLast(({ start, paragraph }) => start <= offset && paragraph.source !== '');
  if (!found) return { paragraph: 0, offset: 0 };
  const { paragraph, start } = found;
  let before = 0;
  for (const piece of piecesOf(paragraph)) {
    const size = sizeOf(piece);
    if (start + piece.end >= offset) {
      const inside = offset - start - textStart(piece, paragraph);
      return { paragraph: paragraph.number, offset: before + Math.min(size, Math.max(0, inside)) };
    }
    before += size;
  }
  return { paragraph: paragraph.number, offset: before };
}

/** Line breaks and the like take no character of a selection. */
const piecesOf = ({ spans }: ParsedParagraph) => readSpans(spans).filter((piece) => sizeOf(piece) > 0);

/** Of code and links only the whole is known; their text stands somewhere in it. */
function textStart({ kind, text, start, end }: ReadPiece, { source }: ParsedParagraph): number {
  return kind === 'closed' ? start + Math.max(0, source.slice(start, end).indexOf(text)) : start;
}
