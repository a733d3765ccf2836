import { annotatedLists } from '@/markdown_text/component_lists';
import type { MarkdownOperation } from '@/markdown_text/markup_format';
import { parseMarkdown, placedParagraphs } from '@/markdown_text/parsed_markdown';
import { PositionMappingService } from '@/markdown_text/position_mapping_service';
import { type Passage, readSelection, type SelectedText } from '@/markdown_text/selected_text';
import type { TextRange } from '@/markdown_text/types';
import { paragraphId } from '../views/span_views';
import type { MarkdownContentController } from './markdown_content_controller';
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
  for (const { paragraph: shown, start } of placedParagraphs(parseMarkdown(markdown, annotatedLists))) {
    positions.registerComponent(paragraphId(shown.number), shown.source, start);
  }
  const known = paragraphId(paragraph);
  const id = positions.validateComponent(known, text) ? known : positions.findComponentByText(text);
  const place = (offset: number) => (id === null ? -1 : positions.getGlobalPosition(id, offset)!);
  return { start: place(range.start), end: place(range.end) };
}
