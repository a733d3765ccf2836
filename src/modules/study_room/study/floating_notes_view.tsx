/*
 * Draws a paper for each note that FloatingNotes shows. A tap opens the whole note, and the paper
 * is removed when that dialog has closed or its vanishing animation has ended, whichever comes
 * first. Place and tilt are computed from sender and text alone, so a paper stays where it is when
 * it is drawn anew.
 */
import { observer } from 'mobx-react-lite';
import { type CSSProperties, useState } from 'react';
import { hashOf } from '@/base/text';
import { registry } from '@/core/registry';
import { Haptics } from '@/platform/haptics';
import { useService } from '@/widgets/navigation/page_context';
import type { StudyNoteReceived } from '../service/study_events';
import { StudyRoomController } from '../session/study_room_controller';
import { type FloatingNote, FloatingNotes } from './floating_notes';
import styles from './floating_notes_view.module.css';
import { openReceivedNote } from './received_note';

/** Received notes fall onto the page and lie there until they are tapped. */
export const FloatingNotesView = observer(() => {
  const { shown } = useService(FloatingNotes);
  return (
    <div className={styles.layer}>
      {shown.map((floating) => (
        <PaperNote key={floating.key} floating={floating} />
      ))}
    </div>
  );
});

function PaperNote({ floating }: { floating: FloatingNote }) {
  const notes = useService(FloatingNotes);
  const session = useService(StudyRoomController);
  const [isRead, setRead] = useState(false);
  const { note } = floating;
  const open = async () => {
    registry.find(Haptics).tap('light');
    // Set before the dialog opens: it disables the button, so a second tap can't open the note
    // again.
    setRead(true);
    await session.closeWithSession(openReceivedNote(note)).result;
    // The end of the animation may have removed it already; remove then finds no such key and
    // returns.
    notes.remove(floating);
  };
  return (
    <button
      type="button"
      className={`${styles.note} ${isRead ? styles.read : ''}`}
      style={placeOf(note)}
      disabled={isRead}
      onClick={open}
      onAnimationEnd={(event) => event.animationName.includes('vanish') && notes.remove(floating)}
    >
      <span className={styles.avatar}>{note.fromAvatar ?? '📝'}</span>
      <span className={styles.sender}>{note.fromNickname} 发来小纸条</span>
      <small>轻触</small>
    </button>
  );
}

/** Each sender and text has a place and a tilt of its own. */
function placeOf({ fromUserId, fromNickname, content }: StudyNoteReceived): CSSProperties {
  // Hashes that add up to 1234 give a height of 34 and a --top of 55 + 10.2 = 65.2.
  const height = (hashOf(fromUserId) + hashOf(content) + hashOf(fromNickname)) % 100;
  const tilt = (hashOf(fromUserId) % 20) + (content.length % 15) + (fromNickname.length % 10);
  // The 0.01 keeps a paper from lying quite straight, and the length of the text decides the side.
  // With a tilt of 23 and 12 characters it is 0.046 + 0.01 = 0.056; with 13 characters and the
  // same tilt, -0.056.
  const radians = (tilt * 0.002 + 0.01) * (content.length % 2 === 0 ? 1 : -1);
  return {
    '--top': 55 + 0.3 * height,
    '--tilt': `${radians}rad`,
    left: (content.length % 20) + 30,
    right: (fromNickname.length % 20) + 30,
  } as CSSProperties;
}
