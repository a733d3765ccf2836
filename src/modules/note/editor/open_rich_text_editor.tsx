import { lazy, Suspense } from 'react';
import { navigator, type PageHandle } from '@/core/navigator';
import type { RichTextOperation } from '@/models/rich_text';
import { LoadingState } from '@/widgets/loading_state';
import { usePage } from '@/widgets/navigation/page_context';

export interface RichTextEditorOptions {
  /** What a new document begins with. */
  initialText?: string;
  initialDelta?: readonly RichTextOperation[];
  /** Answers whether the text is stored. Until it is, the editor stays open with it. */
  onSave: (text: string, document: RichTextOperation[]) => Promise<boolean>;
}

const QuillNoteEditorPage = lazy(async () => ({
  default: (await import('./quill_note_editor_page')).QuillNoteEditorPage,
}));

/** The page's result is true once the document is stored. */
export function openRichTextEditor(options: RichTextEditorOptions): PageHandle<boolean> {
  return navigator.to<boolean>({ view: RichTextEditorView }, { arguments: options, name: 'QuillNoteEditorPage' });
}

function RichTextEditorView() {
  const options = usePage().arguments as RichTextEditorOptions;
  return (
    <Suspense fallback={<LoadingState />}>
      <QuillNoteEditorPage {...options} />
    </Suspense>
  );
}
