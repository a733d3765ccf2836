import { annotatedLists } from '@/markdown_text/component_lists';
import type { MarkdownOperation } from '@/markdown_text/markup_format';
import { parseMarkdown } from '@/markdown_text/parsed_markdown';
import { placeOfPassage } from '@/markdown_text/passage_mark';
import { type Passage, readSelection, type SelectedText } from '@/markdown_text/selected_text';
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
): Promise<void> {
  return note.handleOperation(passage.text, operation, placeOfPassage(passage, note.content));
}
