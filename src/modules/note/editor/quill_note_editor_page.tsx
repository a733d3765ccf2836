import Check from '@mui/icons-material/Check';
import Redo from '@mui/icons-material/Redo';
import Undo from '@mui/icons-material/Undo';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import type Quill from 'quill/core.js';
import { useCallback, useEffect, useRef, useState } from 'react';
import { Draft } from '@/core/drafts';
import { AppPage } from '@/widgets/app_page';
import { DraftNotice } from '@/widgets/draft_notice';
import { usePage } from '@/widgets/navigation/page_context';
import { RichTextField } from '@/widgets/rich_text/rich_text_field';
import { AskAiButton } from './ask_ai_button';
import { FormatToolbar } from './format_toolbar';
import { NoteAiAssistant } from './note_ai_assistant';
import type { RichTextEditorOptions } from './open_rich_text_editor';
import { QuillNoteEditor } from './quill_note_editor';
import styles from './quill_note_editor_page.module.css';

export const QuillNoteEditorPage = observer((options: RichTextEditorOptions) => {
  const { initialText = '', initialDelta = [{ insert: `${initialText}\n` }], cursor, onSave } = options;
  const page = usePage();
  const [draft] = useState(() => new Draft(options.draft, { document: JSON.stringify(initialDelta) }));
  const [editor, setEditor] = useState<QuillNoteEditor | null>(null);
  const attach = useCallback(
    (quill: Quill) => {
      const editor = new QuillNoteEditor(quill, draft, page, onSave);
      setEditor(editor);
      return () => editor.close();
    },
    [draft, page, onSave],
  );
  const askAi = () => void new NoteAiAssistant(editor!, page).showAiActionSheet();
  const content = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!editor) return;
    editor.focus(cursor);
    // The keyboard takes half of the page, often the half with the cursor.
    const observer = new ResizeObserver(editor.showCursor);
    observer.observe(content.current!);
    return () => observer.disconnect();
  }, [editor, cursor]);

  return (
    <AppPage
      className={styles.page}
      contentRef={content}
      title={editor && <Title editor={editor} />}
      actions={editor && <Actions editor={editor} />}
      below={editor && <DraftNotice draft={draft} onSwitch={(version) => editor.show(version)} />}
      footer={editor && <FormatToolbar editor={editor} onAskAi={askAi} />}
    >
      <RichTextField ref={attach} content={draft.initial.document} placeholder="写点什么..." className={styles.field} />
      <AskAiButton area={content} onTap={askAi} />
    </AppPage>
  );
});

const Title = observer(({ editor }: { editor: QuillNoteEditor }) => `编辑 (${editor.characterCount}字)`);

const Actions = observer(({ editor }: { editor: QuillNoteEditor }) => {
  const { history } = editor.quill;
  return (
    <div
      onMouseDown={(event) => {
        event.preventDefault();
        editor.endComposition();
      }}
    >
      <IconButton color="inherit" aria-label="撤销" title="撤销" onClick={() => history.undo()}>
        <Undo />
      </IconButton>
      <IconButton color="inherit" aria-label="重做" title="重做" onClick={() => history.redo()}>
        <Redo />
      </IconButton>
      <Button
        variant="contained"
        size="small"
        startIcon={<Check />}
        loading={editor.isSaving}
        onClick={() => void editor.save()}
      >
        保存
      </Button>
    </div>
  );
});
