import GraphicEq from '@mui/icons-material/GraphicEq';
import Headphones from '@mui/icons-material/Headphones';
import Mic from '@mui/icons-material/Mic';
import MicOffRounded from '@mui/icons-material/MicOffRounded';
import { computed } from 'mobx';
import { observer } from 'mobx-react-lite';
import type { StudyMemberModel } from '@/models/study_member_model';
import { useService } from '@/widgets/navigation/page_context';
import { StudyRoomController } from '../session/study_room_controller';
import { VoiceChatController } from '../voice/voice_chat_controller';
import styles from './member_avatar.module.css';
import { MemberFace } from './member_face';

/** A member with what they do: their state in the room or, in the voice chat, whether they speak. */
export const MemberAvatar = observer(({ member }: { member: StudyMemberModel }) => {
  const chat = useService(VoiceChatController);
  // Only what changes on this member draws it anew.
  const mark = computed(() => chat.markOf(member.userId)).get();
  const isSpeaking = mark === 'speaking' || mark === 'leading';
  // Each movement has a part of its own, so that all of them run without the page.
  return (
    <span className={`${styles.avatar} ${styles[mark === 'absent' ? member.state : mark]}`}>
      <span className={styles.shift}>
        <span className={styles.circle}>
          <MemberFace member={member} />
        </span>
        {mark !== 'absent' && (
          <span className={styles.voice}>
            {isSpeaking ? <GraphicEq titleAccess="正在说话" /> : <SilentSign chat={chat} member={member} />}
          </span>
        )}
      </span>
    </span>
  );
});

/** Of the others nobody knows whether their microphones are on, only that they listen. */
const SilentSign = observer(({ chat, member }: { chat: VoiceChatController; member: StudyMemberModel }) => {
  const { currentUserId } = useService(StudyRoomController);
  if (member.userId !== currentUserId) return <Headphones titleAccess="正在连麦" />;
  return chat.isMuted ? <MicOffRounded titleAccess="麦克风已关闭" /> : <Mic titleAccess="麦克风已开启" />;
});
