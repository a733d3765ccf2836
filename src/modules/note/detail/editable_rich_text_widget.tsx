import EditNoteOutlined from '@mui/icons-material/EditNoteOutlined';
import { observer } from 'mobx-react-lite';
import type Quill from 'quill/core.js';
import { type MouseEvent, useRef } from 'react';
import { storedNow } from '@/core/stored_now';
import { tellFailure } from '@/core/tell_failure';
import { readRichText } from '@/models/rich_text';
import { UnsavedNotice } from '@/widgets/draft_notice';
import { documentIndexAt } from '@/widgets/rich_text/document_places';
import { RichTextView } from '@/widgets/rich_text/rich_text_view';
import { placeOfStudent } from '@/widgets/screen_places';
import { openRichTextEditor } from '../editor/open_rich_text_editor';
import styles from './editable_rich_text_widget.module.css';
import type { NoteDetailController } from './note_detail_controller';

/** Rich text is written in a page of its own; a tap anywhere on the text opens it. */
export const EditableRichTextWidget = observer(({ controller }: { controller: NoteDetailController }) => {
  const quill = useRef<Quill>(null);
  const text = useRef<HTMLDivElement>(null);
  const open = ({ currentTarget: button, clientX, clientY }: MouseEvent<HTMLButtonElement>) => {
    // The button lies above the text, which takes no taps itself.
    button.style.pointerEvents = 'none';
    text.current!.inert = false;
    const cursor = quill.current ? cursorAt(quill.current, text.current!, clientX, clientY) : undefined;
    text.current!.inert = true;
    button.style.pointerEvents = '';
    void openEditor(controller, cursor);
  };
  return (
    <>
      <UnsavedNotice draft={controller.documentDraft} onEdit={() => void openEditor(controller)} />
      <section className={styles.card}>
        <button type="button" onClick={open}>
          <EditNoteOutlined />
          点击编辑富文本内容
        </button>
        <div ref={text} inert>
          <RichTextView ref={quill} content={controller.editedContent} />
        </div>
      </section>
    </>
  );
});

/** In the text where it was tapped; by the button's own words, where the student is. */
function cursorAt(quill: Quill, text: Element, x: number, y: number): number {
  const placeAt = (x: number, y: number) => documentIndexAt(quill, x, y);
  return y > text.getBoundingClientRect().top ? placeAt(x, y) : placeOfStudent(text, quill.getLength() - 1, placeAt);
}

async function openEditor(controller: NoteDetailController, cursor?: number): Promise<void> {
  if (!(await storedNow(controller.documentDraft, controller))) return;
  // Storing the text has ended edit mode.
  if (!controller.isEditing) controller.toggleEditingMode();
  const { editedContent } = controller;
  let before = editedContent;
  try {
    openRichTextEditor({
      draft: controller.documentDraft,
      initialDelta: readRichText(editedContent),
      cursor,
      onSave: async (_text, document) => {
        const isStored = await controller.saveDocument(document, before);
        // What is typed meanwhile comes after it.
        if (isStored) before = JSON.stringify(document);
        return isStored;
      },
    });
  } catch (error) {
    tellFailure('打开编辑器失败', '请重试: ', error, { position: 'bottom' });
  }
}
