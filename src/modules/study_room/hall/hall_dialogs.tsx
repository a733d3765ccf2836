/*
 * Holds the questions and messages of the hall, apart from the controller that decides when they
 * appear. The questions return promises that the caller awaits, while the messages are only shown.
 * HallController acts on the answers; nothing here touches a room.
 */
import Person from '@mui/icons-material/Person';
import { navigator } from '@/core/navigator';
import { StudySchedule } from '@/models/study_schedule';
import { confirm } from '@/widgets/dialogs';
import { CardStack, ListCard, ListItem } from '@/widgets/list_card';
import { SheetHeader } from '@/widgets/sheet_header';
import { openNotice } from '../session/notice_dialog';
import styles from './hall_dialogs.module.css';

/** One sign out of four: a woman in lotus position. */
export const soloRoomSign = '\u{1F9D8}\u200D\u2640\uFE0F';

/**
 * The numbers are focus minutes, break minutes and cycles. The text repeats them by hand, so both
 * must change together: "25分钟 × 4轮" belongs to (25, 5, 4). The titles serve as keys and must
 * differ.
 */
const soloPlans = [
  { title: '短时专注', text: '25分钟专注时光', emoji: '⏱️', schedule: new StudySchedule(25, 5, 1) },
  { title: '高效冲刺', text: '25分钟 × 4轮', emoji: '🚀', schedule: new StudySchedule(25, 5, 4) },
  { title: '深度专注', text: '50分钟专注时光', emoji: '⚡', schedule: new StudySchedule(50, 5, 1) },
  { title: '长时专注', text: '50分钟 × 2轮', emoji: '🎯', schedule: new StudySchedule(50, 5, 2) },
];

/** Asks how long the student wants to study alone. */
export function chooseSoloSchedule(): Promise<StudySchedule | undefined> {
  // Resolves to the schedule of the tapped plan. The result can also be undefined, so the caller
  // must be ready for no choice.
  return navigator.sheet<StudySchedule>(
    (sheet) => (
      <>
        <SheetHeader title={`${soloRoomSign} 单人自习室`} sheet={sheet} />
        <CardStack>
          <ListCard>
            {soloPlans.map(({ title, text, emoji, schedule }) => (
              <ListItem
                key={title}
                icon={<span className={styles.badge}>{emoji}</span>}
                title={title}
                text={text}
                onTap={() => sheet.close(schedule)}
              />
            ))}
          </ListCard>
        </CardStack>
      </>
    ),
    { label: '单人自习室' },
  ).result;
}

/**
 * Names the length of one focus time, not of the whole plan: four cycles of 25 minutes are
 * announced as 25.
 */
export function tellOfSoloRoom(focusMinutes: number): void {
  const look = { color: '#2e7d32', icon: <Person /> };
  navigator.snackbar('✨ 创建成功', `单人专注室已就绪，开始${focusMinutes}分钟专注吧！`, { duration: 2000, look });
}

export const askForReport = () =>
  confirm({ title: '学习已完成', text: '这个学习室的学习已经完成，要查看学习报告吗？', confirmLabel: '查看报告' });

/**
 * The student is already leaving the room when this is asked, so a refusal needs no further step.
 */
export const askToReopen = (roomName: string) =>
  confirm({
    title: '重新打开自习室',
    text: `自习室"${roomName}"已关闭，是否重新打开？`,
    confirmLabel: '重新打开',
  });

export const tellOfOwnersClosing = () => openNotice('自习室已关闭', '该自习室已被房主关闭，无法加入');
