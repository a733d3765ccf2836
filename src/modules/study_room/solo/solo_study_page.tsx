/*
 * Draws the page of a student who studies alone and defines how it is set up. The binding puts a
 * SoloStudyController, made from the page handle, into the registry, and the view then finds it
 * and the StudyRoomController by their classes. The first gives the cycles and the prompt; the
 * second decides when a spinner takes the place of the prompt. The exit button only asks the page
 * to go back, with study.leave registered as the guard for that.
 */
import CalculateOutlined from '@mui/icons-material/CalculateOutlined';
import CameraAltOutlined from '@mui/icons-material/CameraAltOutlined';
import ChatOutlined from '@mui/icons-material/ChatOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import ErrorOutlineOutlined from '@mui/icons-material/ErrorOutlineOutlined';
import GradeOutlined from '@mui/icons-material/GradeOutlined';
import MeetingRoomOutlined from '@mui/icons-material/MeetingRoomOutlined';
import NoteOutlined from '@mui/icons-material/NoteOutlined';
import CircularProgress from '@mui/material/CircularProgress';
import { observer } from 'mobx-react-lite';
import type { PageDefinition, PageOf } from '@/core/navigator';
import { registry } from '@/core/registry';
import { useBackGuard, usePage, useService } from '@/widgets/navigation/page_context';
import { StudyRoomController } from '../session/study_room_controller';
import { NightSky } from '../study/night_sky';
import {
  openCalculator,
  openChat,
  openErrorBook,
  openGradeInput,
  openNoteInput,
  openNotes,
  openPhotoSolver,
} from '../study/study_tools';
import { ToolStrip } from '../study/tool_strip';
import { BreathingTimer } from './breathing_timer';
import { SoloStudyController } from './solo_study_controller';
import styles from './solo_study_page.module.css';

/**
 * Made once outside the component, so the strip gets the same array at each drawing.
 */
const tools = [
  { label: '拍照解题', Icon: CameraAltOutlined, onTap: openPhotoSolver },
  { label: '记一记', Icon: EditOutlined, onTap: openNoteInput },
  { label: '问一问', Icon: ChatOutlined, onTap: openChat },
  { label: '错题本', Icon: ErrorOutlineOutlined, onTap: openErrorBook },
  { label: '笔记', Icon: NoteOutlined, onTap: openNotes },
  { label: '记成绩', Icon: GradeOutlined, onTap: openGradeInput },
  { label: '计算器', Icon: CalculateOutlined, onTap: openCalculator },
];

/** Where a student studies alone, under the night sky. */
const StudyRoomSoloStudyPage = observer(() => {
  const page = usePage();
  const study = useService(SoloStudyController);
  // Read while an observer draws, so the page follows the change of isEnding by itself.
  const { isEnding } = useService(StudyRoomController);
  // Handed over without its object, so leave has to work when it is called without `this`.
  useBackGuard(study.leave);
  return (
    <div className={styles.page}>
      <NightSky />
      <header className={styles.bar}>
        <button type="button" className={styles.exit} aria-label="退出学习" onClick={() => void page.back()}>
          <MeetingRoomOutlined />
        </button>
        <p className={styles.cycle}>专注时间 {study.cycles} 轮</p>
      </header>
      <main className={styles.content}>
        <BreathingTimer />
        <p className={styles.prompt}>
          {isEnding ? <CircularProgress size={24} color="inherit" aria-label="正在生成学习报告" /> : study.prompt}
        </p>
      </main>
      <footer className={styles.tools}>
        <ToolStrip tools={tools} />
      </footer>
    </div>
  );
});

export const page: PageDefinition<PageOf<'/study-room/solo-study/:roomId'>> = {
  view: StudyRoomSoloStudyPage,
  isNight: true,
  // The controller has to be in the registry before the view is drawn, because useService looks it
  // up there by class. The parameter hides the exported `page` in here: it is the handle of the
  // opened page, not this definition.
  binding: (page) => {
    registry.put(SoloStudyController, new SoloStudyController(page));
  },
};
