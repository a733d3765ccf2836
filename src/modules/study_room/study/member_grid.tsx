/*
 * Shows the members of the room as a grid of seats, or an invitation while there are none. The
 * grid reads the list and marks the student's own seat; each Seat observes its member by itself,
 * so a change within one member need not redraw the others. A tap opens the note dialog and hands
 * it to closeWithSession.
 */
import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import { observer } from 'mobx-react-lite';
import { cutSigns } from '@/base/text';
import type { StudyMemberModel } from '@/models/study_member_model';
import { useService } from '@/widgets/navigation/page_context';
import { StudyRoomController } from '../session/study_room_controller';
import { MemberAvatar } from './member_avatar';
import styles from './member_grid.module.css';
import { openNoteDialog } from './note_dialog';

/** Who studies here. A tap on somebody passes them a note. */
export const MemberGrid = observer(() => {
  const session = useService(StudyRoomController);
  const { members, currentUserId } = session;
  if (members.length === 0) {
    return (
      <div className={styles.empty}>
        <SchoolOutlined />
        <p>教室里还没有同学</p>
        <p>邀请朋友一起来学习吧</p>
      </div>
    );
  }
  return (
    <div className={styles.grid}>
      {members.map((member) => (
        <Seat key={member.userId} member={member} isOwn={member.userId === currentUserId} />
      ))}
    </div>
  );
});

/**
 * The own seat is disabled, so nobody gets a dialog for writing to themselves. A missing or empty
 * nickname is replaced before it is cut.
 */
const Seat = observer(({ member, isOwn }: { member: StudyMemberModel; isOwn: boolean }) => {
  const session = useService(StudyRoomController);
  return (
    <button
      type="button"
      className={`${styles.seat} ${isOwn ? styles.own : ''}`}
      disabled={isOwn}
      onClick={() => session.closeWithSession(openNoteDialog(member))}
    >
      <span className={styles.ring}>
        <MemberAvatar member={member} />
      </span>
      <span translate="no" className={styles.name}>
        {cutSigns(member.nickname || '同学', 6, '...')}
      </span>
    </button>
  );
});
