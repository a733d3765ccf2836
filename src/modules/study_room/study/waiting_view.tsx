/*
 * Shows a room that has not started: the plan, a short guide, the members and the buttons. Members
 * and ownership come from the shared session, the room comes in as a prop, and taps go to
 * StudyPageController. Ownership decides both the line at the top and whether the start button
 * exists. Once the room's status changes, RoomView swaps this view for another.
 */
import MessageOutlined from '@mui/icons-material/MessageOutlined';
import MicNone from '@mui/icons-material/MicNone';
import PersonOutlined from '@mui/icons-material/PersonOutlined';
import Share from '@mui/icons-material/Share';
import { observer } from 'mobx-react-lite';
import { type StudyMemberModel, StudyMemberRole } from '@/models/study_member_model';
import type { StudyRoomModel } from '@/models/study_room_model';
import { useService } from '@/widgets/navigation/page_context';
import { StudyRoomController } from '../session/study_room_controller';
import { MemberFace } from './member_face';
import { RoomPage } from './room_page';
import { StudyPageController } from './study_page_controller';
import styles from './waiting_view.module.css';
import { WideButton } from './wide_button';

/**
 * The text doubles as the React key, so no two entries may share one.
 */
const guide = [
  { Icon: PersonOutlined, text: '所有同学同步进入勿扰模式' },
  { Icon: MessageOutlined, text: '点击同学头像可以传递小纸条' },
  { Icon: MicNone, text: '课间休息可以开启连麦讨论' },
];

/** A room before its start: who is there, and what will happen. */
export const WaitingView = observer(({ room }: { room: StudyRoomModel }) => {
  const { members, isRoomOwner } = useService(StudyRoomController);
  // Shown in lower case, as in the invitation: K7XQ2M becomes k7xq2m. A room without an id gives
  // an empty string, and the sentence simply has no number.
  const number = room.roomId?.toLowerCase() ?? '';
  const { focusMinutes, breakMinutes, cycles } = room.schedule;
  return (
    <RoomPage room={room} footer={<Actions isOwner={isRoomOwner} />}>
      <div className={styles.content}>
        <header className={styles.header}>
          <p className={styles.next}>
            {isRoomOwner ? `${number}房主，点击"开启自习"即可开始` : `等待${number}房主开启自习`}
          </p>
          <p className={styles.schedule}>
            {focusMinutes}分钟专注 + {breakMinutes}分钟休息 × {cycles}轮
          </p>
        </header>
        <section className={styles.guide}>
          <h2>开启自习后</h2>
          {guide.map(({ Icon, text }) => (
            <p key={text}>
              <Icon />
              {text}
            </p>
          ))}
        </section>
        <ul className={styles.members}>
          {members.map((member) => (
            <MemberCard key={member.userId} member={member} />
          ))}
        </ul>
      </div>
    </RoomPage>
  );
});

/**
 * An empty nickname is replaced by a general word. The name is kept out of the browser's
 * translation, which would otherwise alter what people call themselves.
 */
function MemberCard({ member }: { member: StudyMemberModel }) {
  return (
    <li className={styles.member}>
      <span className={styles.face}>
        <MemberFace member={member} />
      </span>
      <span translate="no" className={styles.name}>
        {member.nickname || '匿名用户'}
        <small>{member.role === StudyMemberRole.owner ? '房主' : '成员'}</small>
      </span>
    </li>
  );
}

/**
 * An observer of its own, so a start in progress redraws the buttons and not the list of members.
 * While isStarting is true the start button is disabled, but inviting stays possible.
 */
const Actions = observer(({ isOwner }: { isOwner: boolean }) => {
  const { isStarting, startRoom, shareInvitation } = useService(StudyPageController);
  return (
    <div className={styles.actions}>
      {isOwner && <WideButton label="开启自习" color="#2e7d32" isBusy={isStarting} onTap={startRoom} />}
      <WideButton icon={<Share />} label="邀请朋友" color="rgb(255 255 255 / 0.16)" onTap={shareInvitation} />
    </div>
  );
});
