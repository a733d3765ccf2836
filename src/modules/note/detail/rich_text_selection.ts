import type Quill from 'quill/core.js';
import type { SelectedText } from '@/markdown_text/selected_text';
import { type RichTextOperation, richTextToModelText } from '@/models/rich_text';

/** What is selected in a rich text, with its formulas. Marks can't be put into it. */
export function readRichTextSelection(quill: Quill | null): SelectedText | null {
  const range = quill?.getSelection();
  if (!range) return null;
  const text = richTextToModelText(quill!.getContents(range.index, range.length).ops as RichTextOperation[]).trim();
  return text === '' ? null : { text, passage: null };
}
