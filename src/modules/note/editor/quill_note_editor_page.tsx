/*
 * Shows the page on which a note is written and keeps its text as a draft until it is stored. The
 * draft is opened once, `useNoteEditor` builds the editor on it, and the title, actions, notice
 * and toolbar wait until that editor exists. Saving runs from the button through `editor.save` to
 * `store`, which checks the text and hands it to the caller's `onSave`. A yes from there leads to
 * `onStored` and then closes the page; a no leaves the page open with its text.
 */
import Check from '@mui/icons-material/Check';
import Redo from '@mui/icons-material/Redo';
import Undo from '@mui/icons-material/Undo';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import type { DraftName } from '@/core/draft_kinds';
import { navigator } from '@/core/navigator';
import { tellFailure } from '@/core/tell_failure';
import { type RichTextOperation, richTextToWords } from '@/models/rich_text';
import { endWord } from '@/platform/composed_word';
import { AppPage } from '@/widgets/app_page';
import { DraftNotice } from '@/widgets/draft_notice';
import { usePage } from '@/widgets/navigation/page_context';
import { savedByKey } from '@/widgets/navigation/use_save_key';
import { openDocumentDraft, type QuillNoteEditor } from '@/widgets/rich_text/quill_note_editor';
import { RichTextField } from '@/widgets/rich_text/rich_text_field';
import { useNoteEditor } from '@/widgets/rich_text/use_note_editor';
import { useStored } from '@/widgets/use_draft';
import { AskAiButton } from './ask_ai_button';
import { FormatToolbar } from './format_toolbar';
import { NoteAiAssistant } from './note_ai_assistant';
import styles from './quill_note_editor_page.module.css';

export interface RichTextEditorOptions {
  /** The name under which unsaved text is kept for the next time. */
  draft: DraftName;
  /** What a new document begins with. */
  initialText?: string;
  /**
   * Goes before `initialText`, which is looked at only when this is left out.
   */
  initialDelta?: readonly RichTextOperation[];
  /** Where the student begins to write, if not at the end. */
  cursor?: number;
  /** Answers whether the text is stored. Until it is, the editor stays open with it. */
  onSave: (text: string, document: RichTextOperation[]) => Promise<boolean>;
  /** Comes when all is stored, just before the editor closes, and tells whether the student has waited for it. */
  onStored?: (isAwaited: boolean) => void;
}

export const QuillNoteEditorPage = observer((options: RichTextEditorOptions) => {
  // Plain text becomes a document of one insert that ends in a line break, as Quill documents do:
  // 'ab' gives [{ insert: 'ab\n' }], and no text at all gives a lone '\n'.
  const { initialText = '', initialDelta = [{ insert: `${initialText}\n` }], cursor, onSave, onStored } = options;
  const page = usePage();
  useStored(options.draft);
  // The initialiser runs on the first render only, so options that change later don't open another
  // draft or replace what has been written.
  const [draft] = useState(() => openDocumentDraft(options.draft, initialDelta));
  const { editor, field, content } = useNoteEditor(draft, cursor);
  const askAi = () => void new NoteAiAssistant(editor!, page).showAiActionSheet();
  const save = async () => {
    // The first tap does what is to be done then.
    const isJoining = draft.isSaving;
    // A tap during a running save waits for its result too, but goes no further, so `onStored` and
    // the closing happen once.
    if (!(await editor!.save((document) => store(document, onSave))) || isJoining) return;
    // Has to come before `close`: the comparison tells whether this page is still on top, which
    // closing it would change.
    onStored?.(navigator.topPage === page);
    page.close(true);
  };

  return (
    <AppPage
      className={styles.page}
      contentRef={content}
      title={editor && <Title editor={editor} />}
      actions={editor && <Actions editor={editor} onSave={save} />}
      below={editor && <DraftNotice draft={draft} onSwitch={(version) => editor.show(version)} />}
      footer={editor && <FormatToolbar editor={editor} onAskAi={askAi} />}
    >
      <RichTextField ref={field} content={draft.initial.document} placeholder="写点什么..." className={styles.field} />
      <AskAiButton area={content} onTap={askAi} />
    </AppPage>
  );
});

/**
 * Reads the count in an observer of its own, so typing redraws the title and not the whole page.
 */
const Title = observer(({ editor }: { editor: QuillNoteEditor }) => `编辑 (${editor.characterCount}字)`);

async function store(document: RichTextOperation[], onSave: RichTextEditorOptions['onSave']): Promise<boolean> {
  // Trimming affects the words alone; the document goes to `onSave` as it was written.
  const text = richTextToWords(document).trim();
  if (text === '') {
    navigator.snackbar('提示', '笔记内容不能为空', { position: 'bottom', duration: 2000 });
    return false;
  }
  try {
    // The `await` is needed here: without it a rejected promise would leave the function before
    // the `catch` could turn it into false.
    return await onSave(text, document);
  } catch (error) {
    tellFailure('错误', '保存笔记失败: ', error, { position: 'bottom' });
    return false;
  }
}

const Actions = observer(({ editor, onSave }: { editor: QuillNoteEditor; onSave: () => Promise<void> }) => {
  const { history } = editor.quill;
  return (
    <div
      className={styles.actions}
      onMouseDown={(event) => {
        // Pressing the mouse on a button would otherwise take the focus out of the text. This runs
        // on the press, so the word is ended before the click reaches undo, redo or save.
        event.preventDefault();
        endWord();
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
        loading={editor.draft.isSaving}
        onClick={onSave}
        {...savedByKey}
      >
        保存
      </Button>
    </div>
  );
});
