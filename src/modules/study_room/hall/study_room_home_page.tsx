import GroupsOutlined from '@mui/icons-material/GroupsOutlined';
import PersonOutlined from '@mui/icons-material/PersonOutlined';
import CircularProgress from '@mui/material/CircularProgress';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect } from 'react';
import { navigator, type PageDefinition } from '@/core/navigator';
import { registry } from '@/core/registry';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { AvatarWidget } from '../avatar_widget';
import { StudyRoomAvatarService } from '../service/study_room_avatar_service';
import { ActiveRooms } from './active_rooms';
import { ActiveRoomsCard } from './active_rooms_card';
import { openAvatarSelection } from './avatar_selection_sheet';
import { HallController } from './hall_controller';
import { chooseSoloSchedule } from './hall_dialogs';
import { JoinCard } from './join_card';
import { NightCard, NightPage } from './night_page';
import styles from './study_room_home_page.module.css';

const StudyRoomHomePage = observer(() => {
  const page = usePage();
  const rooms = useService(ActiveRooms);
  const isOnTop = navigator.topPage === page;
  useEffect(() => {
    if (isOnTop) void rooms.refreshActiveRooms();
  }, [isOnTop, rooms]);
  return (
    <NightPage title="自习室" text="专注学习，一起进步" actions={<AvatarButton />}>
      <JoinCard />
      <CreateCard />
      <ActiveRoomsCard />
    </NightPage>
  );
});

const AvatarButton = observer(() => {
  const avatars = useService(StudyRoomAvatarService);
  const choose = async () => {
    const avatar = await openAvatarSelection(avatars.currentAvatar).result;
    if (avatar) await avatars.setAvatar(avatar);
  };
  return (
    <button type="button" className={styles.avatar} aria-label="选择头像" onClick={() => void choose()}>
      <AvatarWidget avatar={avatars.currentAvatar} size={28} />
    </button>
  );
});

const CreateCard = observer(() => {
  const hall = useService(HallController);
  const createSoloRoom = async () => {
    const schedule = await chooseSoloSchedule();
    if (schedule) await hall.createSoloRoom(schedule);
  };
  return (
    <NightCard title="创建自习室">
      <div className={styles.tiles}>
        <Tile
          icon={<GroupsOutlined />}
          title="多人自习室"
          text="邀请同学一起学"
          isDisabled={hall.busyWith !== null}
          onTap={() => navigator.toNamed('/study-room/create')}
        />
        <Tile
          icon={<PersonOutlined />}
          title="单人自习室"
          isBusy={hall.busyWith === 'solo'}
          isDisabled={hall.busyWith !== null}
          onTap={() => void createSoloRoom()}
        />
      </div>
    </NightCard>
  );
});

interface TileProps {
  icon: ReactNode;
  title: string;
  text?: string;
  isBusy?: boolean;
  isDisabled: boolean;
  onTap: () => void;
}

const Tile = ({ icon, title, text, isBusy, isDisabled, onTap }: TileProps) => (
  <button type="button" className={styles.tile} disabled={isDisabled} onClick={onTap}>
    {isBusy ? <CircularProgress size={28} color="inherit" /> : icon}
    {title}
    {text && <small>{text}</small>}
  </button>
);

export const page: PageDefinition = {
  view: StudyRoomHomePage,
  isNight: true,
  binding: (page) => {
    registry.put(ActiveRooms, new ActiveRooms());
    registry.put(HallController, new HallController(page));
  },
};
