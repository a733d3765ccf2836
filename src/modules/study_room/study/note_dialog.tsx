/*
 * Opens a dialog in which the student writes a note to one member. The text lives in a draft from
 * useTypedText, whose save wraps the call to StudyNoteController, and the draft's isSaving locks
 * the card meanwhile. When save reports success, the card gets its sent look, and the end of that
 * animation closes the dialog.
 */
import Close from '@mui/icons-material/Close';
import EditNote from '@mui/icons-material/EditNote';
import Send from '@mui/icons-material/Send';
import CircularProgress from '@mui/material/CircularProgress';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { StudyMemberModel } from '@/models/study_member_model';
import { Haptics } from '@/platform/haptics';
import { useService } from '@/widgets/navigation/page_context';
import { submitOnEnter } from '@/widgets/submit_on_enter';
import { useTypedText } from '@/widgets/use_typed_text';
import { StudyNoteController } from '../service/study_note_controller';
import styles from './note_dialog.module.css';

/**
 * The browser counts UTF-16 units for maxLength, so many emoji take two or more of them.
 */
const longestNote = 50;

/** Lets the student write a short note to another member. */
export function openNoteDialog(member: StudyMemberModel): OverlayHandle {
  registry.find(Haptics).tap('light');
  const title = `给 ${member.nickname || '同学'} 发小纸条`;
  return navigator.dialog((dialog) => <NoteCard dialog={dialog} title={title} userId={member.userId} />, {
    label: title,
    closesByTapBeside: false,
  });
}

interface NoteCardProps {
  dialog: OverlayHandle;
  title: string;
  userId: string;
}

const NoteCard = observer(({ dialog, title, userId }: NoteCardProps) => {
  const notes = useService(StudyNoteController);
  // Undefined while no quota is known: writing is then allowed and the line about what is left
  // stays away. Only exactly 0 locks the card.
  const left = notes.noteQuota?.remaining;
  // The user id in the key gives each recipient a draft of their own.
  const { draft, text, type, save } = useTypedText(`study-room/note/${userId}`);
  const isSending = draft.isSaving;
  const [isSent, setSent] = useState(false);
  const send = async () => {
    registry.find(Haptics).tap('selection');
    const content = text.trim();
    // Enter gets here without passing the button, so its disabled state alone would not stop an
    // empty note, a second one or one beyond the quota. A text of nothing but blanks is empty
    // after the trim.
    if (content === '' || isSending || isSent || left === 0) return;
    // A note that didn't arrive stays for another try; the reason has been told.
    setSent(await save(() => notes.sendNote(content, userId)));
  };
  const close = () => {
    registry.find(Haptics).tap('light');
    dialog.close();
  };
  // Animation events bubble, so the end of one inside the card, such as the spinner's, would
  // arrive here too; comparing target with currentTarget lets only the card's own animation close
  // the dialog.
  return (
    <div
      className={`${styles.card} ${isSent ? styles.sent : ''}`}
      onAnimationEnd={({ target, currentTarget }) => isSent && target === currentTarget && dialog.close()}
    >
      <header className={styles.header}>
        <EditNote />
        <h2>{title}</h2>
        <IconButton size="small" aria-label="关闭" onClick={close}>
          <Close fontSize="small" />
        </IconButton>
      </header>
      <div className={styles.row}>
        <textarea
          translate="no"
          data-shown="as-typed"
          // biome-ignore lint/a11y/noAutofocus: the dialog is there to be written in
          autoFocus
          rows={2}
          maxLength={longestNote}
          placeholder="要说点什么悄悄话..."
          aria-label="小纸条"
          value={text}
          readOnly={isSending || left === 0}
          onChange={(event) => type(event.target.value)}
          onKeyDown={submitOnEnter(() => void send())}
        />
        <button
          type="button"
          className={styles.send}
          aria-label="发送"
          disabled={isSending || isSent || left === 0}
          onClick={() => void send()}
        >
          {isSending ? <CircularProgress size={20} color="inherit" /> : <Send fontSize="small" />}
        </button>
      </div>
      {left !== undefined && (
        <p className={styles.left}>{left > 0 ? `这一轮还可写 ${left} 条` : '这一轮的小纸条已用完'}</p>
      )}
    </div>
  );
});
