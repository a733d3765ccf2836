import { navigator, type PageHandle } from '@/core/navigator';
import type { RichTextEditorOptions } from './quill_note_editor_page';

/** The page's result is true once the document is stored. */
export function openRichTextEditor(options: RichTextEditorOptions): PageHandle<boolean> {
  const load = async () => {
    const { QuillNoteEditorPage } = await import('./quill_note_editor_page');
    return { view: () => <QuillNoteEditorPage {...options} /> };
  };
  return navigator.to<boolean>(load, { name: 'QuillNoteEditorPage' });
}
