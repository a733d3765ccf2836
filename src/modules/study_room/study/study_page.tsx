/*
 * Draws the study page and picks its content by the status of the room in the shared session. The
 * binding registers the controllers of the page, which the components then look up with
 * useService. StudyPage holds what stays the same in every status, RoomView chooses between
 * loading, no room and one of four views, and smaller observers read the values that change often.
 * The back key asks leave() of the page controller, and a quick swipe in a running room goes back
 * through the page as well.
 */
import CelebrationIcon from '@mui/icons-material/Celebration';
import MeetingRoomOutlined from '@mui/icons-material/MeetingRoomOutlined';
import CircularProgress from '@mui/material/CircularProgress';
import LinearProgress from '@mui/material/LinearProgress';
import { observer } from 'mobx-react-lite';
import type { PageDefinition, PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { type StudyRoomModel, StudyRoomStatus } from '@/models/study_room_model';
import { StudyPhase } from '@/models/study_schedule';
import { useBackGuard, usePage, useService } from '@/widgets/navigation/page_context';
import { StudyRoomController } from '../session/study_room_controller';
import { VoiceChatComponent } from '../voice/voice_chat_component';
import { VoiceChatController } from '../voice/voice_chat_controller';
import { Blackboard } from './blackboard';
import { FloatingNotes } from './floating_notes';
import { FloatingNotesView } from './floating_notes_view';
import { MemberGrid } from './member_grid';
import { NightSky } from './night_sky';
import { RoomPage } from './room_page';
import { roomTools } from './room_tools';
import styles from './study_page.module.css';
import { StudyPageController } from './study_page_controller';
import { useSwipe } from './swipe';
import { ToolStrip } from './tool_strip';
import { WaitingView } from './waiting_view';

const StudyPage = observer(() => {
  // Can be taken off the controller and passed on alone, because its methods are bound to it.
  const { leave } = useService(StudyPageController);
  const session = useService(StudyRoomController);
  const page = usePage();
  useBackGuard(leave);
  // The status is read when the swipe happens, not when the page is drawn. In a waiting, finished
  // or closed room a swipe does nothing.
  const swipe = useSwipe(() => {
    if (session.currentRoom?.status === StudyRoomStatus.running) void page.back();
  });
  return (
    <div className={styles.page} {...swipe}>
      <NightSky />
      {session.isEnding && <LinearProgress className={styles.ending} aria-label="正在生成学习报告" />}
      {/* A page that is closing has no room any more. */}
      {page.isOpen && <RoomView />}
      <FloatingNotesView />
    </div>
  );
});

const RoomView = observer(() => {
  const { currentRoom } = useService(StudyRoomController);
  const { isLoading } = useService(StudyPageController);
  // Loading is checked first: until the entry is through, the session may hold no room, or not the
  // one this page is for.
  if (isLoading) return <CircularProgress className={styles.middle} color="inherit" aria-label="正在进入房间" />;
  if (!currentRoom) return <p className={styles.middle}>房间信息加载中...</p>;
  const View = views[currentRoom.status];
  return <View room={currentRoom} />;
});

interface RoomViewProps {
  room: StudyRoomModel;
}

/**
 * Reads nothing observable from the session itself. The clock, the members and the break each
 * belong to a component below, so a tick doesn't draw this frame again.
 */
function RunningView({ room }: RoomViewProps) {
  const footer = (
    <>
      <BreakPanel />
      <div className={styles.tools}>
        <ToolStrip tools={roomTools} />
      </div>
    </>
  );
  return (
    <RoomPage room={room} canClose below={<Blackboard cycles={room.schedule.cycles} />} footer={footer}>
      <MemberGrid />
    </RoomPage>
  );
}

const BreakPanel = observer(() => {
  const { localCurrentPhase } = useService(StudyRoomController);
  // Null means that there is no phase yet, which counts as no break. When focus returns, the panel
  // is unmounted, but the voice controller lives on because it belongs to the page.
  const isBreak = localCurrentPhase !== null && localCurrentPhase !== StudyPhase.focus;
  if (!isBreak) return null;
  return (
    <div className={styles.break}>
      <VoiceReminder />
      <VoiceChatComponent />
    </div>
  );
});

/** Tells those who talk with the microphone off. It moves nothing that a finger may be on its way to. */
const VoiceReminder = observer(() => {
  const { microphoneReminder } = useService(VoiceChatController);
  // The paragraph is there even without a reminder, so a text that appears later doesn't add an
  // element above the buttons.
  return (
    <p className={styles.reminder} role="status">
      {microphoneReminder}
    </p>
  );
});

const FinishedView = ({ room }: RoomViewProps) => <EndView room={room} Icon={CelebrationIcon} title="学习已完成！" />;

const ClosedView = ({ room }: RoomViewProps) => <EndView room={room} Icon={MeetingRoomOutlined} title="房间已关闭" />;

/**
 * Offers no button of its own. The way on is the back key, which in a finished or closed room
 * leads to the report without a question.
 */
function EndView({ room, Icon, title }: RoomViewProps & { Icon: typeof CelebrationIcon; title: string }) {
  return (
    <RoomPage room={room}>
      <div className={styles.end}>
        <Icon />
        <h2>{title}</h2>
        <p>点击返回查看学习报告</p>
      </div>
    </RoomPage>
  );
}

/**
 * A new status needs an entry here, or RoomView would try to render undefined.
 */
const views = {
  [StudyRoomStatus.waiting]: WaitingView,
  [StudyRoomStatus.running]: RunningView,
  [StudyRoomStatus.finished]: FinishedView,
  [StudyRoomStatus.closed]: ClosedView,
};

export const page: PageDefinition<PageHandle<unknown, { roomId: string }>> = {
  view: StudyPage,
  isNight: true,
  // Runs before the view can look up its controllers. StudyRoomController must already be
  // registered by then, since StudyPageController finds it while it is being constructed.
  binding: (page) => {
    // The microphone is off with the end of the page.
    registry.put(VoiceChatController, new VoiceChatController());
    registry.put(FloatingNotes, new FloatingNotes());
    registry.put(StudyPageController, new StudyPageController(page));
  },
};
