import HelpOutlineOutlined from '@mui/icons-material/HelpOutlineOutlined';
import { autorun } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type MouseEvent, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { previewPlaceOf, sourceOffsetAt } from '@/markdown/source_places';
import { isOnScreen, placeOfStudent, scrollToPlace } from '@/widgets/screen_places';
import styles from './editable_note_content_widget.module.css';
import { showMarkdownHelp } from './markdown_help_guide';
import { type MarkdownSnippet, writeSnippet } from './markdown_snippets';
import { MarkdownToolbar } from './markdown_toolbar';
import type { NoteDetailController } from './note_detail_controller';

/** The Markdown of a note, as it will look or to be written. */
export function EditableNoteContentWidget({ controller }: { controller: NoteDetailController }) {
  const [isWriting, setWriting] = useState(false);
  const field = useRef<HTMLTextAreaElement>(null);
  const preview = useRef<HTMLDivElement>(null);
  /** Where the student wrote last. */
  const lastCursor = useRef<number>(null);

  // The field holds its text by itself: writing it back at every key would cost time, and the phone's undo.
  useEffect(
    () =>
      autorun(() => {
        const { editedContent } = controller;
        if (field.current!.value !== editedContent) field.current!.value = editedContent;
      }),
    [controller],
  );

  const writeAt = (cursor: number) => {
    flushSync(() => setWriting(true));
    field.current!.setSelectionRange(cursor, cursor);
    // Also scrolls to the cursor.
    field.current!.focus();
  };
  const write = () => {
    if (isWriting) return;
    const { value } = field.current!;
    const last = lastCursor.current;
    const place = last === null ? null : previewPlaceOf(preview.current!, value, last);
    if (place && isOnScreen(place)) writeAt(last!);
    else
      writeAt(placeOfStudent(preview.current!, value.length, (x, y) => sourceOffsetAt(preview.current!, value, x, y)));
  };
  const showPreview = () => {
    const { value, selectionStart } = field.current!;
    lastCursor.current = selectionStart;
    flushSync(() => setWriting(false));
    const place = previewPlaceOf(preview.current!, value, selectionStart);
    if (place) void scrollToPlace(place, { tolerance: 0.3 });
  };
  const writeWhereTapped = (event: MouseEvent) => {
    if ((event.target as Element).closest('a, button')) return;
    // A tap beside all controls would close the keyboard again.
    event.preventDefault();
    writeAt(sourceOffsetAt(preview.current!, field.current!.value, event.clientX, event.clientY));
  };
  const insert = (snippet: MarkdownSnippet) => {
    write();
    const { value, selectionStart, selectionEnd } = field.current!;
    field.current!.focus();
    document.execCommand('insertText', false, writeSnippet(snippet, value.slice(selectionStart, selectionEnd)));
  };

  return (
    <div className={styles.editor}>
      <MarkdownToolbar isWriting={isWriting} onToggle={isWriting ? showPreview : write} onInsert={insert} />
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
        <div ref={preview} className={styles.preview} onClick={writeWhereTapped}>
          <Preview controller={controller} />
        </div>
      )}
    </div>
  );
}

const Preview = observer(({ controller }: { controller: NoteDetailController }) =>
  MarkdownStyleProvider.buildSupplementNoteMarkdown(controller.editedContent),
);
