import { annotatedLists } from './component_lists';
import { createMarkup, type MarkdownOperation } from './markup_format';
import { writeMarkup } from './markup_writer';
import { parseMarkdown, placedParagraphs } from './parsed_markdown';
import { PositionMappingService } from './position_mapping_service';
import type { Passage, SelectedText } from './selected_text';
import type { TextRange } from './types';

/** Where the passage stands in the note, also when that has changed since it was selected; -1 where it is not found. */
export function placeOfPassage({ text, paragraph, range }: Passage, markdown: string): TextRange {
  const positions = new PositionMappingService();
  for (const { paragraph: shown, start } of placedParagraphs(parseMarkdown(markdown, annotatedLists))) {
    positions.registerComponent(String(shown.number), shown.source, start);
  }
  const known = String(paragraph);
  const id = positions.validateComponent(known, text) ? known : positions.findComponentByText(text);
  const place = (offset: number) => (id === null ? -1 : positions.getGlobalPosition(id, offset)!);
  return { start: place(range.start), end: place(range.end) };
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
