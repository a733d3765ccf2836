import type Quill from 'quill/core.js';
import { type RefCallback, type RefObject, useCallback, useEffect, useRef, useState } from 'react';
import type { Draft } from '@/core/drafts';
import { type DraftedDocument, QuillNoteEditor } from './quill_note_editor';

interface OpenNoteEditor {
  /** Null until the field has loaded. */
  editor: QuillNoteEditor | null;
  /** For the `RichTextField`. */
  field: RefCallback<Quill>;
  /** For what scrolls around the field. */
  content: RefObject<HTMLDivElement | null>;
}

/** The editor of a page on which the student begins to write at once, at `cursor` or, without it, at the end. */
export function useNoteEditor(draft: Draft<DraftedDocument>, cursor?: number): OpenNoteEditor {
  const [editor, setEditor] = useState<QuillNoteEditor | null>(null);
  const field = useCallback(
    (quill: Quill | null) => {
      const editor = new QuillNoteEditor(quill!, draft);
      setEditor(editor);
      return () => editor.close();
    },
    [draft],
  );
  const content = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!editor) return;
    editor.focus(cursor);
    // The keyboard takes half of the page, often the half with the cursor.
    const observer = new ResizeObserver(editor.showCursor);
    observer.observe(content.current!);
    return () => observer.disconnect();
  }, [editor, cursor]);
  return { editor, field, content };
}
