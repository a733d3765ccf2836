import HelpOutlineOutlined from '@mui/icons-material/HelpOutlineOutlined';
import { autorun } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type MouseEvent, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { cutText } from '@/base/text';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import styles from './editable_note_content_widget.module.css';
import { showMarkdownHelp } from './markdown_help_guide';
import { MarkdownToolbar } from './markdown_toolbar';
import type { NoteDetailController } from './note_detail_controller';

/** The Markdown of a note, as it will look or to be written. */
export function EditableNoteContentWidget({ controller }: { controller: NoteDetailController }) {
  const [isWriting, setWriting] = useState(false);
  const field = useRef<HTMLTextAreaElement>(null);

  // The field holds its text by itself: writing it back at every key would cost time, and the phone's undo.
  useEffect(
    () =>
      autorun(() => {
        const { editedContent } = controller;
        if (field.current!.value !== editedContent) field.current!.value = editedContent;
      }),
    [controller],
  );

  const write = (cursor?: number) => {
    flushSync(() => setWriting(true));
    if (cursor !== undefined) field.current!.setSelectionRange(cursor, cursor);
    // Also scrolls to the cursor.
    field.current!.focus();
  };
  /** Puts the cursor as far down the text as the tap was down the preview. */
  const writeAt = (event: MouseEvent) => {
    const { clientY, currentTarget, target } = event;
    if ((target as Element).closest('a, button')) return;
    // A tap beside all controls would close the keyboard again.
    event.preventDefault();
    const { top, height } = currentTarget.getBoundingClientRect();
    const text = field.current!.value;
    write(cutText(text, Math.round((text.length * (clientY - top)) / height)).length);
  };
  const insert = (snippet: string) => {
    write();
    document.execCommand('insertText', false, snippet);
  };

  return (
    <div className={styles.editor}>
      <MarkdownToolbar
        isWriting={isWriting}
        onToggle={() => (isWriting ? setWriting(false) : write())}
        onInsert={insert}
      />
      {isWriting && (
        <p className={styles.tip}>
          当前在编辑模式，点击工具栏按钮可切换到预览
          <button type="button" aria-label="Markdown语法" onClick={showMarkdownHelp}>
            <HelpOutlineOutlined />
          </button>
        </p>
      )}
      <textarea
        ref={field}
        hidden={!isWriting}
        className={styles.field}
        aria-label="正文"
        placeholder="输入Markdown内容..."
        onInput={(event) => controller.updateContent(event.currentTarget.value)}
      />
      {!isWriting && (
        <div className={styles.preview} onClick={writeAt}>
          <Preview controller={controller} />
        </div>
      )}
    </div>
  );
}

const Preview = observer(({ controller }: { controller: NoteDetailController }) =>
  MarkdownStyleProvider.buildSupplementNoteMarkdown(controller.editedContent),
);
