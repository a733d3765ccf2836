/*
 * Removes one mark from a stored note by handing the provider a change to apply, and shows a
 * message if that fails.
 */
import { registry } from '@/core/registry';
import { tellFailure } from '@/core/tell_failure';
import { changeMarks } from '@/data/note/note_marks';
import { NoteProvider } from '@/data/note/note_provider';
import type { MarkdownOperation } from '@/markdown_text/markup_format';
import { unmarkedText } from '@/markdown_text/passage_mark';

/** Takes a mark out of the stored note, whose views follow it. */
export async function removeMark(noteId: number, operation: MarkdownOperation, id: string): Promise<void> {
  const change = changeMarks((markdown) => unmarkedText(markdown, operation, id));
  try {
    await registry.find(NoteProvider).updateNote(noteId, change);
  } catch (error) {
    // The failure ends here, so callers may drop the promise, as the mark's callback does with
    // `void`.
    tellFailure('删除失败', '', error, { position: 'bottom' });
  }
}
