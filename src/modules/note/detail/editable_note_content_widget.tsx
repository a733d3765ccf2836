/*
 * Switches between a rendered preview and a plain text field for the same Markdown. The controller
 * holds the Markdown, while `EditedContent` stands between it and the field, whose text is shorter
 * because the marks are left out. A position therefore goes through `content.marked` on its way
 * between field and preview. The field stays mounted while hidden and keeps its text and
 * selection; the preview exists only while nothing is written, so places in it must be read before
 * the switch to writing and after the switch back.
 */
import HelpOutlineOutlined from '@mui/icons-material/HelpOutlineOutlined';
import { observer } from 'mobx-react-lite';
import { type MouseEvent, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { previewPlaceOf, sourceOffsetAt } from '@/markdown/source_places';
import { isOnScreen, placeOfStudent, scrollToPlace } from '@/widgets/screen_places';
import { useFieldHeight } from '@/widgets/use_field_height';
import styles from './editable_note_content_widget.module.css';
import { EditedContent } from './edited_content';
import { showMarkdownHelp } from './markdown_help_guide';
import { type MarkdownSnippet, writeSnippet } from './markdown_snippets';
import { MarkdownToolbar } from './markdown_toolbar';
import type { NoteDetailController } from './note_detail_controller';

/** The Markdown of a note, as it will look or to be written. The field shows it without the signs of its marks. */
export function EditableNoteContentWidget({ controller }: { controller: NoteDetailController }) {
  const [isWriting, setWriting] = useState(false);
  // Made once per mount, for the controller given first.
  const [content] = useState(() => new EditedContent(controller));
  const field = useRef<HTMLTextAreaElement>(null);
  useFieldHeight(field);
  const preview = useRef<HTMLDivElement>(null);
  /** Where the student wrote last. */
  const lastCursor = useRef<number>(null);

  // The field holds its text by itself: writing it back at every key would cost time, and the phone's undo.
  useEffect(() => {
    // What comes from a page above must reach it, too, and meanwhile the reference is empty.
    const element = field.current!;
    return content.follow((text) => {
      // Setting an equal text again could move the cursor, and what the student types comes back
      // this way, too.
      if (element.value !== text) element.value = text;
    });
  }, [content]);

  const writeAt = (cursor: number) => {
    // A hidden field can't take the focus, so it must be shown before the next lines run.
    flushSync(() => setWriting(true));
    field.current!.setSelectionRange(cursor, cursor);
    // Also scrolls to the cursor.
    field.current!.focus();
  };
  // From a point on the screen to an offset in the Markdown, and from there to one in the field.
  const cursorAt = (x: number, y: number) =>
    content.marked.toText(sourceOffsetAt(preview.current!, controller.editedContent, x, y));
  const shownPlaceOf = (cursor: number) =>
    previewPlaceOf(preview.current!, controller.editedContent, content.marked.toMarkdown(cursor));
  const write = () => {
    // `insert` calls this in either mode; while writing, the cursor must stay where it is.
    if (isWriting) return;
    const last = lastCursor.current;
    // Compared with null, since 0 is a real cursor: the start of the text.
    const place = last === null ? null : shownPlaceOf(last);
    if (place && isOnScreen(place)) writeAt(last!);
    else writeAt(placeOfStudent(preview.current!, field.current!.value.length, cursorAt));
  };
  const showPreview = () => {
    const { selectionStart } = field.current!;
    lastCursor.current = selectionStart;
    // The preview must be mounted again before a place in it can be looked up.
    flushSync(() => setWriting(false));
    const place = shownPlaceOf(selectionStart);
    if (place) void scrollToPlace(place, { tolerance: 0.3 });
  };
  const writeWhereTapped = (event: MouseEvent) => {
    // Links and buttons in the text keep their own taps.
    if ((event.target as Element).closest('a, button')) return;
    // A tap beside all controls would close the keyboard again.
    event.preventDefault();
    writeAt(cursorAt(event.clientX, event.clientY));
  };
  const insert = (snippet: MarkdownSnippet) => {
    write();
    // Read after `write`, which may have moved the cursor.
    const { value, selectionStart, selectionEnd } = field.current!;
    field.current!.focus();
    // Goes through the browser's own editing, so that undo works and `onInput` hears of it. With 1
    // to 3 selected in 甲乙丙丁, the snippet encloses 乙丙.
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
        translate="no"
        ref={field}
        hidden={!isWriting}
        className={styles.field}
        aria-label="正文"
        placeholder="输入Markdown内容..."
        onInput={({ currentTarget }) => content.change(currentTarget.value, currentTarget.selectionEnd)}
        onCompositionStart={() => content.marked.startComposing()}
        onCompositionEnd={() => content.marked.endComposing()}
      />
      {!isWriting && (
        <div ref={preview} className={styles.preview} onClick={writeWhereTapped}>
          <Preview controller={controller} />
        </div>
      )}
    </div>
  );
}

/**
 * An observer of its own, so that a change of the text renders only the preview again and not the
 * field and toolbar.
 */
const Preview = observer(({ controller }: { controller: NoteDetailController }) =>
  MarkdownStyleProvider.buildPreviewMarkdown(controller.editedContent),
);
