/*
 * Draws the solo countdown as one large button. It keeps no state: the observer renders what
 * SoloStudyController holds, and a click goes back to that controller, whose change renders it
 * again.
 */
import Pause from '@mui/icons-material/Pause';
import PlayArrow from '@mui/icons-material/PlayArrow';
import { observer } from 'mobx-react-lite';
import { formatTimeLeft } from '@/base/time_texts';
import { useService } from '@/widgets/navigation/page_context';
import { WallClock } from '@/widgets/wall_clock';
import styles from './breathing_timer.module.css';
import { SoloStudyController } from './solo_study_controller';

/** The time that is left, within a ring that fills. A tap anywhere holds the time or lets it go on. */
export const BreathingTimer = observer(() => {
  // With a pathLength of 1, a progress of 0.25 draws a quarter of the ring; the gap of 2 is longer
  // than the path, so no second dash shows. togglePause can be detached because the controller
  // binds its actions.
  const { isHeld, progress, remainingTime, togglePause } = useService(SoloStudyController);
  const hint = isHeld ? '点击继续' : '点击暂停';
  return (
    <button type="button" className={styles.timer} data-held={isHeld || undefined} onClick={togglePause}>
      <svg viewBox="0 0 220 220" className={styles.ring} aria-hidden="true">
        <circle cx="110" cy="110" r="106" />
        <circle cx="110" cy="110" r="106" pathLength="1" strokeDasharray={`${progress} 2`} />
      </svg>
      <strong role="timer">{formatTimeLeft(Math.trunc(remainingTime / 1000))}</strong>
      <WallClock />
      {isHeld ? <PlayArrow /> : <Pause />}
      <small>{hint}</small>
    </button>
  );
});
