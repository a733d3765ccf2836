/*
 * Shows a received note in a dialog with its sender, text, cycle and age. One title serves as
 * heading and as label of the dialog, and TimeAgo turns the timestamp into words through
 * formatTime.
 */
import Close from '@mui/icons-material/Close';
import IconButton from '@mui/material/IconButton';
import { clock } from '@/base/clock';
import { shortDay, TimeFormatter } from '@/base/time_texts';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { TimeAgo } from '@/widgets/time_ago';
import type { StudyNoteReceived } from '../service/study_events';
import styles from './received_note.module.css';

/**
 * In milliseconds: 24 × 60 × 60 × 1000.
 */
const day = 86_400_000;

/** Shows a note with all that its sender wrote. */
export function openReceivedNote(note: StudyNoteReceived): OverlayHandle {
  const title = `${note.fromNickname} 的小纸条`;
  return navigator.dialog(
    (dialog) => (
      <article className={styles.note}>
        <header className={styles.header}>
          <span className={styles.avatar}>{note.fromAvatar ?? '📝'}</span>
          <h2>{title}</h2>
          <IconButton size="small" color="inherit" aria-label="关闭" onClick={() => dialog.close()}>
            <Close fontSize="inherit" />
          </IconButton>
        </header>
        <p translate="no" className={styles.text}>
          {note.content}
        </p>
        <footer className={styles.footer}>
          <span>第{note.cycleIndex}轮学习</span>
          <TimeAgo moment={note.timestamp} format={formatTime} />
        </footer>
      </article>
    ),
    { label: title },
  );
}

function formatTime(moment: Date): string {
  // Exactly 24 hours already count as long ago: a note from 10:00 shows its day from 10:00 on the
  // next day. A timestamp ahead of the clock gives a negative difference and so goes to
  // formatTimeAgo.
  const isLongAgo = clock.now().getTime() - moment.getTime() >= day;
  return isLongAgo ? shortDay(moment) : TimeFormatter.formatTimeAgo(moment);
}
