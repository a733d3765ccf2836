/*
 * Shows the cycle that the room is in, the time left and the phase. Board and countdown each read
 * the StudyRoomController on their own, so a new second redraws the countdown alone, while the
 * board waits for a change of cycle or phase.
 */
import { observer } from 'mobx-react-lite';
import { formatTimeLeft } from '@/base/time_texts';
import { StudyPhase } from '@/models/study_schedule';
import { useService } from '@/widgets/navigation/page_context';
import { StudyRoomController } from '../session/study_room_controller';
import styles from './blackboard.module.css';

const labels: Readonly<Record<StudyPhase, string>> = {
  [StudyPhase.focus]: '专注学习',
  [StudyPhase.shortBreak]: '短暂休息',
  [StudyPhase.longBreak]: '长时间休息',
};

/** Where the room stands in its schedule. */
export const Blackboard = observer(({ cycles }: { cycles: number }) => {
  const session = useService(StudyRoomController);
  // Without a phase the board takes both the look and the label of focus.
  const phase = session.localCurrentPhase ?? StudyPhase.focus;
  return (
    <div className={`${styles.board} ${phase === StudyPhase.focus ? '' : styles.break}`}>
      <span>
        第 {session.currentCycle} / {cycles} 节
      </span>
      <Countdown />
      <span>{labels[phase]}</span>
    </div>
  );
});

/** Of all on the board, only this changes every second. */
const Countdown = observer(() => {
  const { localRemainingSeconds } = useService(StudyRoomController);
  return (
    <strong role="timer" className={styles.countdown}>
      {formatTimeLeft(localRemainingSeconds)}
    </strong>
  );
});
