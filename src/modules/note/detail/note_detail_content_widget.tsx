/*
 * Chooses how the note's text is drawn. Anything but Markdown goes to the rich text view with a
 * selection toolbar; Markdown gets a short notice when it is blank, the reading view when the
 * content is maximized, and otherwise the interactive view, which also needs the note's id.
 */
import { observer } from 'mobx-react-lite';
import type Quill from 'quill/core.js';
import { useRef, useState } from 'react';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { CustomTextSelectionControls } from '@/markdown/marks/selection_controls';
import { SelectionToolbar } from '@/markdown/marks/selection_toolbar';
import { NoteFormat, type NoteModel } from '@/models/note_model';
import { RichTextView } from '@/widgets/rich_text/rich_text_view';
import styles from './note_detail_content_widget.module.css';
import type { NoteDetailController } from './note_detail_controller';
import { readRichTextSelection } from './rich_text_selection';

/** The text of the note. Shown alone it is set like a book, and its marks can't be removed. */
export const NoteDetailContentWidget = observer(({ controller }: { controller: NoteDetailController }) => {
  // The note must have loaded before this is drawn; null would throw on the next line.
  const note = controller.note!;
  if (note.format !== NoteFormat.markdown) return <RichTextContent note={note} />;
  if (note.content.trim() === '') return <p className={styles.empty}>此笔记没有内容</p>;
  return controller.isContentMaximized
    ? MarkdownStyleProvider.buildReadingModeMarkdownWithMarkup(note.content)
    : MarkdownStyleProvider.buildInteractiveMarkdown(note.content, note.id!);
});

function RichTextContent({ note }: { note: NoteModel }) {
  const quill = useRef<Quill>(null);
  // Made once and kept through later renders, with the id of the first note. The selection is read
  // through a function, because the ref is still null when this runs.
  const [controls] = useState(
    () => new CustomTextSelectionControls(note.id!, () => readRichTextSelection(quill.current)),
  );
  return (
    <div className={styles.richText}>
      <RichTextView ref={quill} content={note.content} />
      <SelectionToolbar controls={controls} />
    </div>
  );
}
