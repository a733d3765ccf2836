import { reaction } from 'mobx';
import type Quill from 'quill/core.js';
import { type RefCallback, type RefObject, useCallback, useEffect, useRef, useState } from 'react';
import { Draft } from '@/core/drafts';
import { navigator } from '@/core/navigator';
import { usePage } from '../navigation/page_context';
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
  const [quill, setQuill] = useState<Quill | null>(null);
  const [editor, setEditor] = useState<QuillNoteEditor | null>(null);
  // Nothing is heard of the field while a page above covers it; the editor lasts as long as its page.
  const field = useCallback((quill: Quill | null) => {
    if (quill) setQuill(quill);
  }, []);
  useEffect(() => {
    if (!quill) return;
    const editor = new QuillNoteEditor(quill, draft);
    setEditor(editor);
    return () => editor.close();
  }, [quill, draft]);
  const content = useRef<HTMLDivElement>(null);
  const page = usePage();
  useEffect(() => {
    if (!editor) return;
    // The same text may have been written on in a page above this one, or saved there.
    return reaction(
      () => navigator.topPage === page,
      (isOnTop) => {
        if (!isOnTop || !draft.isOvertaken) return;
        if (draft.isKept) editor.show(new Draft(draft.name, draft.stored).initial);
        else page.close();
      },
    );
  }, [editor, draft, page]);
  useEffect(() => {
    if (!editor) return;
    editor.focus(cursor);
    return editor.keepCursorInSight(content.current!);
  }, [editor, cursor]);
  return { editor, field, content };
}
