/*
 * Links a selection in a rendered note to its Markdown source, in both directions. Reading turns
 * places in the view into a passage with a paragraph number and a range; marking turns these back
 * into offsets of the note's present content, which may differ from the text that was selected.
 */
import { annotatedLists } from './component_lists';
import type { MarkdownContentController } from './markdown_content_controller';
import type { MarkdownOperation } from './markup_format';
import { parseMarkdown } from './parsed_markdown';
import { PositionMappingService } from './position_mapping_service';
import { type Passage, readSelection, type SelectedText } from './selected_text';
import { paragraphId } from './span_views';
import type { TextRange } from './types';
import { readPlaces } from './view_places';

/** What is selected in the view that shows this note. */
export function readNoteSelection(view: Element | null, markdown: string): SelectedText | null {
  const places = view && readPlaces(view, document.getSelection());
  return places && readSelection(parseMarkdown(markdown, annotatedLists), places.start, places.end);
}

/** Writes a mark around the passage, also when the note has changed since it was selected. */
export function markPassage(
  note: MarkdownContentController,
  passage: Passage,
  operation: MarkdownOperation,
  additionalData?: string,
): Promise<void> {
  return note.handleOperation(passage.text, operation, locate(passage, note.content), additionalData);
}

function locate({ text, paragraph, range }: Passage, markdown: string): TextRange {
  const positions = new PositionMappingService();
  // Blank space before the first paragraph belongs to no source: with two leading newlines,
  // counting starts at 2.
  let start = markdown.length - markdown.trimStart().length;
  for (const { number, source } of parseMarkdown(markdown, annotatedLists).paragraphs) {
    positions.registerComponent(paragraphId(number), source, start);
    // The 2 is the blank line between paragraphs: after one of 5 characters at 0, the next starts
    // at 7.
    start += source.length + 2;
  }
  const known = paragraphId(paragraph);
  // The selected paragraph is kept while it still holds the text; otherwise, say after a paragraph
  // was inserted above, the text decides.
  const id = positions.validateComponent(known, text) ? known : positions.findComponentByText(text);
  // -1 stands for an unknown place. `findPassage` does not search by offset when the start is
  // negative.
  const place = (offset: number) => (id === null ? -1 : positions.getGlobalPosition(id, offset)!);
  return { start: place(range.start), end: place(range.end) };
}
