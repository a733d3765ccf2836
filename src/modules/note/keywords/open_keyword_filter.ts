import type { NoteController } from '../shared/note_controller';

/** The library shows its button from the start, but the sheet's code comes a moment after the first page. */
export async function openKeywordFilter(controller: NoteController): Promise<void> {
  const { showKeywordFilterSheet } = await import('./keyword_filter_sheet');
  showKeywordFilterSheet(controller);
}
