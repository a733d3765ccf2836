/*
 * Turns the browser's selection into places in the drawn paragraphs, then into the matching
 * passage of the parsed Markdown. Without a view the answer is null.
 */
import { annotatedLists } from '@/markdown_text/component_lists';
import { parseMarkdown } from '@/markdown_text/parsed_markdown';
import { readSelection, type SelectedText } from '@/markdown_text/selected_text';
import { readPlaces } from './view_places';

/** What is selected in the view that shows this note. */
export function readNoteSelection(view: Element | null, markdown: string): SelectedText | null {
  const places = view && readPlaces(view, document.getSelection());
  return places && readSelection(parseMarkdown(markdown, annotatedLists), places.start, places.end);
}
