import Close from '@mui/icons-material/Close';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import type { StudyRoomModel } from '@/models/study_room_model';
import { AppPage } from '@/widgets/app_page';
import { useService } from '@/widgets/navigation/page_context';
import { WallClock } from '@/widgets/wall_clock';
import { StudyRoomController } from '../session/study_room_controller';
import styles from './room_page.module.css';
import { StudyPageController } from './study_page_controller';

interface RoomPageProps {
  room: StudyRoomModel;
  /** Whether the owner can end it for everybody. */
  canClose?: boolean;
  /** Stays above the content. */
  below?: ReactNode;
  /** Stays below the content. */
  footer?: ReactNode;
  children: ReactNode;
}

/** What all states of a room share: its name, its number and the time above the content. */
export const RoomPage = observer(({ room, canClose, below, footer, children }: RoomPageProps) => {
  const { closeRoom, roomId } = useService(StudyPageController);
  const { isRoomOwner, isCutOff } = useService(StudyRoomController);
  const title = (
    <div className={styles.title}>
      <h1>{room.name}</h1>
      <p role="status" className={isCutOff ? styles.cutOff : undefined}>
        {isCutOff ? '网络已断开，正在重新连接' : `房间号：${roomId}`}
      </p>
    </div>
  );
  const actions = (
    <>
      <WallClock className={styles.clock} />
      {canClose && isRoomOwner && (
        <IconButton aria-label="关闭房间" color="inherit" onClick={closeRoom}>
          <Close />
        </IconButton>
      )}
    </>
  );
  return (
    <AppPage search={title} actions={actions} below={below} footer={footer}>
      {children}
    </AppPage>
  );
});
