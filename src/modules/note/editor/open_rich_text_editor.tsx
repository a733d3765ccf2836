import { navigator, type PageHandle } from '@/core/navigator';
import type { RichTextOperation } from '@/models/rich_text';

export interface RichTextEditorOptions {
  /** The name under which unsaved text is kept for the next time. */
  draft: string;
  /** What a new document begins with. */
  initialText?: string;
  initialDelta?: readonly RichTextOperation[];
  /** Where the student begins to write, if not at the end. */
  cursor?: number;
  /** Answers whether the text is stored. Until it is, the editor stays open with it. */
  onSave: (text: string, document: RichTextOperation[]) => Promise<boolean>;
}

/** The page's result is true once the document is stored. */
export function openRichTextEditor(options: RichTextEditorOptions): PageHandle<boolean> {
  const load = async () => {
    const { QuillNoteEditorPage } = await import('./quill_note_editor_page');
    return { view: () => <QuillNoteEditorPage {...options} /> };
  };
  return navigator.to<boolean>(load, { name: 'QuillNoteEditorPage' });
}
