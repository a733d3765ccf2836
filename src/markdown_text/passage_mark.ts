import { annotatedLists } from './component_lists';
import { followRange } from './marked_text';
import { createMarkup, MarkdownOperation, removeMarkup } from './markup_format';
import { standsInTable, writeMarkup } from './markup_writer';
import { type PlacedParagraph, parseMarkdown, placedParagraphs } from './parsed_markdown';
import { PositionMappingService } from './position_mapping_service';
import { readSpans } from './read_spans';
import type { Passage, SelectedText } from './selected_text';
import type { TextRange } from './types';

/** Where the passage stands in the note, also when that has changed since it was selected; -1 where it is not found. */
function placeOfPassage({ text, paragraph, range, source }: Passage, markdown: string): TextRange {
  const paragraphs = placedParagraphs(parseMarkdown(markdown, annotatedLists));
  const home = source === undefined ? null : findParagraph(paragraphs, source, paragraph);
  if (home) {
    const moved = followRange(range, source!, home.paragraph.source);
    const { start, end } = nearestPlace(home.paragraph.source, text, moved.start) ?? moved;
    return { start: home.start + start, end: home.start + end };
  }
  const positions = new PositionMappingService();
  for (const { paragraph: shown, start } of paragraphs) {
    positions.registerComponent(String(shown.number), shown.source, start);
  }
  const known = String(paragraph);
  const id = positions.validateComponent(known, text) ? known : positions.findComponentByText(text);
  const place = (offset: number) => (id === null ? -1 : positions.getGlobalPosition(id, offset)!);
  return { start: place(range.start), end: place(range.end) };
}

function nearestPlace(paragraph: string, words: string, place: number): TextRange | null {
  const [before, behind] = [paragraph.lastIndexOf(words, place), paragraph.indexOf(words, place)];
  const start = behind < 0 || (before >= 0 && place - before < behind - place) ? before : behind;
  return start < 0 ? null : { start, end: start + words.length };
}

/** The paragraph that is most like an earlier one; of several, the nearest. */
function findParagraph(paragraphs: readonly PlacedParagraph[], source: string, number: number): PlacedParagraph | null {
  let best: PlacedParagraph | null = null;
  let [bestLikeness, bestDistance] = [0.5, Number.POSITIVE_INFINITY];
  for (const placed of paragraphs) {
    const likeness = likenessOf(source, placed.paragraph.source);
    const distance = Math.abs(placed.paragraph.number - number);
    if (likeness < bestLikeness || (likeness === bestLikeness && distance >= bestDistance)) continue;
    [best, bestLikeness, bestDistance] = [placed, likeness, distance];
  }
  return best;
}

/** Which part of their characters two texts share, in whatever order; only the same text is all alike. */
function likenessOf(one: string, other: string): number {
  if (one === other) return 1;
  const left = new Map<string, number>();
  for (const sign of one) left.set(sign, (left.get(sign) ?? 0) + 1);
  let shared = 0;
  for (const sign of other) {
    const count = left.get(sign) ?? 0;
    if (count > 0) shared++;
    left.set(sign, count - 1);
  }
  return (2 * shared) / (one.length + other.length + 1);
}

/** The note's text with the mark of what was stored about these words; null where none can stand. */
export function markedText(
  markdown: string,
  { passage }: SelectedText,
  operation: MarkdownOperation,
  id: string,
): string | null {
  return passage && writeMarkup(markdown, passage.text, createMarkup(operation, id), placeOfPassage(passage, markdown));
}

/** Marks that hold bars have no place in a table. */
export const isInTable = (markdown: string, { passage }: SelectedText): boolean =>
  passage !== null && standsInTable(markdown, passage.text, placeOfPassage(passage, markdown));

/** The note's text without this mark. */
export function unmarkedText(markdown: string, operation: MarkdownOperation, id: string): string {
  const markup = createMarkup(operation, id);
  if (!markdown.includes(markup.prefix)) return markdown;
  const place = operation === MarkdownOperation.question ? placeOfQuestion(markdown, markup.prefix) : 0;
  return (place === null ? null : removeMarkup(markdown, markup, place)) ?? markdown;
}

/** A square that the student wrote, in a formula or in code, reads like the sign of a question. */
function placeOfQuestion(markdown: string, prefix: string): number | null {
  for (const { paragraph, start } of placedParagraphs(parseMarkdown(markdown, annotatedLists))) {
    const signs = readSpans(paragraph.spans).filter(({ kind, text }) => kind === 'closed' && text === '');
    const sign = signs.find((piece) => markdown.startsWith(prefix, start + piece.start));
    if (sign) return start + sign.start;
  }
  return null;
}
