/*
 * Draws the card with the rooms to which the student can return, from the state that ActiveRooms
 * holds. The state decides between a notice of loading, the rooms with a warning and a retry
 * button, a hint that there are none, and the plain list. A tap on a room goes to HallController,
 * which opens the study page.
 */
import ChevronRight from '@mui/icons-material/ChevronRight';
import CloudOff from '@mui/icons-material/CloudOff';
import GroupsOutlined from '@mui/icons-material/GroupsOutlined';
import Refresh from '@mui/icons-material/Refresh';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import type { CSSProperties, ReactNode } from 'react';
import { type StudyRoomModel, StudyRoomStatus } from '@/models/study_room_model';
import { useService } from '@/widgets/navigation/page_context';
import { ActiveRooms } from './active_rooms';
import styles from './active_rooms_card.module.css';
import { HallController } from './hall_controller';
import { NightCard } from './night_page';

/**
 * The Record type demands an entry for each status, so a new status does not compile until it has
 * a badge here.
 */
const badges: Readonly<Record<StudyRoomStatus, { text: string; color: string }>> = {
  [StudyRoomStatus.waiting]: { text: '等待中', color: '#ffa726' },
  [StudyRoomStatus.running]: { text: '进行中', color: '#4caf50' },
  [StudyRoomStatus.finished]: { text: '已完成', color: '#2196f3' },
  [StudyRoomStatus.closed]: { text: '已关闭', color: '#9e9e9e' },
};

/**
 * content is called as a function, not rendered as a component, so what it reads is tracked by
 * this observer. As a component of its own it would need its own observer to follow changes.
 */
export const ActiveRoomsCard = observer(() => {
  const rooms = useService(ActiveRooms);
  return <NightCard title="开启的自习室">{content(rooms)}</NightCard>;
});

/**
 * refreshActiveRooms can be taken out of the object because ActiveRooms binds its methods.
 */
function content({ activeRooms, isActiveRoomsRefreshing, hasFailed, refreshActiveRooms }: ActiveRooms): ReactNode {
  if (isActiveRoomsRefreshing) {
    return (
      <p className={styles.notice}>
        <Refresh className={styles.turning} />🔍 正在获取最新房间状态...
      </p>
    );
  }
  const rooms = activeRooms.map((room) => <RoomCard key={room.roomId} room={room} />);
  // Must come before the check for an empty list: without an answer, an empty list does not prove
  // that there are no rooms.
  if (hasFailed) {
    return (
      <>
        {rooms}
        <div className={styles.notice} role="alert">
          {rooms.length === 0 && <CloudOff />}
          {rooms.length === 0 ? '暂时看不到开启的自习室，请检查网络后重试' : '这些是上次看到的，可能已经结束'}
          <Button color="inherit" onClick={() => void refreshActiveRooms()}>
            重试
          </Button>
        </div>
      </>
    );
  }
  if (rooms.length === 0) {
    return (
      <p className={styles.notice}>
        <GroupsOutlined />
        暂无开启的自习室
        <small>快去创建一个多人自习室吧！</small>
      </p>
    );
  }
  return rooms;
}

/**
 * Reads busyWith itself, so each card is disabled while the hall is joining or creating a room.
 * openRoom checks the same again.
 */
const RoomCard = observer(({ room }: { room: StudyRoomModel }) => {
  const hall = useService(HallController);
  const { name, onlineCount, maxMembers, schedule, status } = room;
  const { text, color } = badges[status];
  return (
    <button
      type="button"
      className={styles.room}
      disabled={hall.busyWith !== null}
      onClick={() => hall.openRoom(room.roomId!)}
    >
      <span className={styles.name}>{`${name}  ( ${onlineCount}/${maxMembers}人 )`}</span>
      <span className={styles.chips}>
        <i>{schedule.focusMinutes}分钟</i>
        <i>{schedule.cycles}轮</i>
        <i className={styles.badge} style={{ '--badge': color } as CSSProperties}>
          {text}
        </i>
      </span>
      <ChevronRight />
    </button>
  );
});
