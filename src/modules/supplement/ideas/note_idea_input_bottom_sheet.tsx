/*
 * Takes down a short idea as plain text in a sheet, with emojis at hand, and stores it. The text
 * belongs to a named draft, so what is left unsaved is there again at the next opening. Submitting
 * hands a storing function to the draft's save, and the sheet closes once that reports success;
 * otherwise it stays open with its text. Emojis are inserted at the cursor as edits of the
 * browser's, so the field must keep its focus while the buttons are used.
 */
import EmojiEmotionsOutlined from '@mui/icons-material/EmojiEmotionsOutlined';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import TextField from '@mui/material/TextField';
import { observer } from 'mobx-react-lite';
import { type MouseEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { clock } from '@/base/clock';
import type { DraftName } from '@/core/draft_kinds';
import { EmojiService } from '@/core/emoji_service';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import { useDoubleTapGuard } from '@/widgets/double_tap_guard';
import { DraftNotice } from '@/widgets/draft_notice';
import { EmojiPickerWidget } from '@/widgets/emoji/emoji_picker_widget';
import { savedByKey } from '@/widgets/navigation/use_save_key';
import { SheetHeader } from '@/widgets/sheet_header';
import { useCaretAtEnd } from '@/widgets/use_caret_at_end';
import { useTypedText } from '@/widgets/use_typed_text';
import { ideaDrafts } from './idea_drafts';
import styles from './note_idea_input_bottom_sheet.module.css';
import { chooseQuickEmojis } from './quick_emojis';

/**
 * Counted in string units, so 🎯 takes two. The message about the limit spells the number out and
 * has to change with it.
 */
const longestIdea = 300;

/** A tap on a button leaves the field its focus and its cursor. */
const keepFocus = (event: MouseEvent) => event.preventDefault();

interface NoteIdeaInputBottomSheetProps {
  sheet: OverlayHandle<boolean>;
  noteId: number;
  idea?: InspirationModel;
}

/** Takes down a short idea. The sheet's result is true once a new one is stored. */
export const NoteIdeaInputBottomSheet = observer(({ sheet, noteId, idea }: NoteIdeaInputBottomSheetProps) => {
  // For a stored idea, this name has to match the one that `openIdeaInput` passes to `storedNow`.
  // For a new one it is the bare prefix of the drafts about passages, with no passage after it; it
  // holds no `selected`, so `NewIdeaDraft.others` passes over it.
  const { draft, text, show, type, save } = useTypedText(
    idea ? `${ideaDrafts(idea)}text` : `note/${noteId}/new-idea/`,
    { stored: idea?.content, isProse: true },
  );
  // The idea as last stored. Once a new idea has its id here, another run of the storing function
  // changes that row and doesn't add a second one.
  const stored = useRef(idea);
  const [isPickerOpen, setPickerOpen] = useState(false);
  const field = useCaretAtEnd();
  const emojis = registry.find(EmojiService);
  // Chosen once per opening, so that the row doesn't shift under the finger as used emojis are
  // recorded.
  const [quickEmojis] = useState(() => chooseQuickEmojis(emojis.getFrequentEmojis()));

  const insertEmoji = (emoji: string) => {
    // The command below acts on the focused element, at its cursor. The input event that it causes
    // brings the new text to `onChange`.
    field.current!.focus();
    // As if it were typed: a change that the browser doesn't make itself breaks what it undoes and redoes.
    document.execCommand('insertText', false, emoji);
    emojis.recordEmojiUsed(emoji);
  };
  const togglePicker = () => {
    // Rendered at once, because the new `inputMode` must be on the field before it gains the focus
    // again below.
    flushSync(() => setPickerOpen(!isPickerOpen));
    // Still the value from before the tap: false means that the picker has just been opened, and
    // no keyboard is wanted.
    if (!isPickerOpen) return;
    // The keyboard comes back only to a field that gains the focus.
    field.current!.blur();
    field.current!.focus();
  };
  const submit = async () => {
    // Blank text is passed over without a message, and a second tap during a save starts nothing.
    if (text.trim() === '' || draft.isSaving) return;
    const isStored = await save(async (text) => {
      const content = text.trim();
      // Emptied while it was being stored.
      if (content === '') return false;
      // The trimmed text is measured, while the counter shows the typed one: 300 characters and
      // two spaces read 302/300 and are still accepted.
      if (content.length > longestIdea) {
        navigator.snackbar('提示', '内容超出300字限制', { position: 'bottom', duration: 1000 });
        return false;
      }
      const now = await storeIdea(noteId, content, draft.name, stored.current);
      if (now) stored.current = now;
      else navigator.snackbar('保存失败', '保存想法时发生错误', { position: 'bottom', tone: 'error' });
      return now !== null;
    });
    if (!isStored) return;
    // True for a new idea, false for a changed one; `openIdeaInput` gives this on to its caller.
    sheet.close(!idea);
    if (idea) navigator.snackbar('已更新', '想法已成功更新', { position: 'bottom', duration: 1000, tone: 'success' });
  };

  return (
    <>
      <SheetHeader title="添加想法" sheet={sheet} />
      <DraftNotice draft={draft} onSwitch={show} />
      <TextField
        className={styles.field}
        autoFocus
        multiline
        minRows={5}
        placeholder="记录你的想法和心得..."
        value={text}
        inputRef={field}
        slotProps={{
          htmlInput: {
            'aria-label': '想法',
            'data-shown': 'as-typed',
            // Puts the keyboard away, but not the cursor.
            inputMode: isPickerOpen ? 'none' : 'text',
            // A tap into the field means typing again. It comes before the focus, so the keyboard
            // is allowed by then.
            onPointerDown: () => setPickerOpen(false),
          },
        }}
        onChange={({ target }) => type(target.value)}
      />
      <div className={styles.tools} onMouseDown={keepFocus} onClickCapture={useDoubleTapGuard(isPickerOpen)}>
        {!isPickerOpen && (
          <div className={styles.quickRow}>
            {quickEmojis.map((emoji) => (
              <button key={emoji} type="button" onClick={() => insertEmoji(emoji)}>
                {emoji}
              </button>
            ))}
            <hr />
            <button type="button" className={styles.more} onClick={togglePicker}>
              更多
            </button>
          </div>
        )}
        <div className={styles.bottomRow}>
          <IconButton
            aria-label="表情"
            aria-pressed={isPickerOpen}
            color={isPickerOpen ? 'primary' : 'default'}
            onClick={togglePicker}
          >
            <EmojiEmotionsOutlined />
          </IconButton>
          <span className={styles.count} data-too-long={text.length > longestIdea || undefined}>
            {text.length}/{longestIdea}
          </span>
          <Button variant="contained" loading={draft.isSaving} onClick={submit} {...savedByKey}>
            添加
          </Button>
        </div>
        {isPickerOpen && (
          <div className={styles.picker}>
            <EmojiPickerWidget onEmojiSelected={insertEmoji} />
          </div>
        )}
      </div>
    </>
  );
});

/** Gives the idea as it is stored now, or null. */
async function storeIdea(
  noteId: number,
  content: string,
  draft: DraftName,
  idea?: InspirationModel,
): Promise<InspirationModel | null> {
  // Nothing changed, so nothing is written and the time of the last update stays. It still counts
  // as stored, and the sheet closes.
  if (content === idea?.content) return idea;
  // A copy keeps the id and the category of the stored idea; without one, a new record without an
  // id is made.
  const changed =
    idea?.copyWith({ content, updateTime: clock.now() }) ??
    new InspirationModel({ noteId, content, category: InspirationCategory.noteIdea });
  const id = await registry.find(NoteSupplementProvider).saveInspiration(changed, draft);
  // The id given by the store is put into the record, so that the next change finds its row. Null
  // tells the caller that storing failed.
  return id === null ? null : new InspirationModel({ ...changed, id });
}
