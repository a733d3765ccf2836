import '@fontsource-variable/noto-serif-sc';
import '@fontsource/roboto-mono/latin-400.css';
import 'quill/dist/quill.core.css';
import { useTheme } from '@mui/material/styles';
import type Quill from 'quill/core.js';
import { type Ref, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import type { RichText } from '@/models/rich_text';
import styles from './rich_text_field.module.css';
import { createQuill, loadDocument } from './rich_text_quill';

export interface RichTextFieldProps {
  /** A document or, where it is none, the text itself. New content never replaces what is being edited. */
  content: RichText;
  isReadOnly?: boolean;
  placeholder?: string;
  className?: string;
  ref?: Ref<Quill>;
}

/** Every rich text of the application, to read or to edit. Toolbars belong to the pages. */
export function RichTextField({ content, isReadOnly = false, placeholder = '', className, ref }: RichTextFieldProps) {
  const { mode } = useTheme().palette;
  const host = useRef<HTMLDivElement>(null);
  // Away from the page a long document is built without measuring it at every step.
  const [quill] = useState(() => createQuill(document.createElement('div'), placeholder));
  const shown = useRef<RichText>(null);

  useLayoutEffect(() => {
    if (shown.current === content || (shown.current !== null && !isReadOnly)) return;
    loadDocument(quill, content);
    shown.current = content;
  }, [quill, content, isReadOnly]);
  useLayoutEffect(() => {
    quill.enable(!isReadOnly);
    // Quill leaves it to us to say that this is a field.
    quill.root.role = isReadOnly ? null : 'textbox';
    quill.root.ariaMultiLine = isReadOnly ? null : 'true';
    quill.root.ariaLabel = isReadOnly ? null : placeholder;
  }, [quill, isReadOnly, placeholder]);
  useLayoutEffect(() => {
    host.current!.append(quill.container);
    return () => quill.container.remove();
  }, [quill]);
  useImperativeHandle(ref, () => quill, [quill]);

  // Quill would take a browser's translation for what the student types.
  return <div ref={host} translate="no" data-mode={mode} className={`${styles.field} ${className ?? ''}`} />;
}
