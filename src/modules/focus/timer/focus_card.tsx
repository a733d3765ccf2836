/*
 * Draws the opened card of a running session: mode and wall clock in the header, the time left
 * with a ring, the day's progress, and the buttons to pause or end. It keeps no state of its own.
 * Values are read from the focus controller while rendering, so that the observers redraw when
 * these change, and the buttons call back into the same controller; only collapsing is left to the
 * caller.
 */
import ExpandLess from '@mui/icons-material/ExpandLess';
import Pause from '@mui/icons-material/Pause';
import PauseCircleOutline from '@mui/icons-material/PauseCircleOutlineOutlined';
import PlayArrow from '@mui/icons-material/PlayArrow';
import StopCircle from '@mui/icons-material/StopCircleOutlined';
import { observer } from 'mobx-react-lite';
import { wholePercent } from '@/base/whole_percent';
import { FocusMode } from '@/models/focus_log_model';
import { WallClock } from '@/widgets/wall_clock';
import type { FocusAssistantController } from '../focus_assistant_controller';
import { modeTexts } from '../mode_texts';
import styles from './focus_card.module.css';
import { formatTime, progressOf } from './focus_times';

interface FocusProps {
  focus: FocusAssistantController;
}

/** The session's clock with all that can be done about it. */
export const FocusCard = observer(({ focus, onCollapse }: FocusProps & { onCollapse: () => void }) => {
  const { remainingTime, initialDuration, isPaused } = focus;
  // The share that has passed: with 15 of 25 minutes left it is 1 - 900/1500 = 0.4. As the
  // circle's path length is set to 1, this number serves directly as the length of the dash.
  // Without a set duration the ring stays empty.
  const progress = progressOf(initialDuration ?? 0, remainingTime);
  return (
    <section aria-label="专注计时" className={styles.card}>
      <button type="button" className={styles.header} aria-label="收起" onClick={onCollapse}>
        <Mode focus={focus} />
        <WallClock />
        <ExpandLess />
      </button>
      <div className={styles.time}>
        <span role="timer">{formatTime(remainingTime)}</span>
        <svg viewBox="-12 -12 24 24" aria-hidden>
          <circle r={10} opacity={0.2} />
          <circle r={10} pathLength={1} strokeDasharray={`${progress} 1`} transform="rotate(-90)" />
        </svg>
      </div>
      <DailyProgress focus={focus} />
      <div className={styles.actions}>
        <button type="button" onClick={focus.togglePause}>
          {isPaused ? <PlayArrow /> : <Pause />}
          {isPaused ? '继续' : '暂停'}
        </button>
        <button type="button" className={styles.end} onClick={() => void focus.cancelDurationAndMode()}>
          <StopCircle />
          结束
        </button>
      </div>
    </section>
  );
});

const Mode = observer(({ focus: { isPaused, currentMode } }: FocusProps) => {
  // Without a mode the lookup would find nothing to destructure, so the card falls back to one
  // that has texts.
  const { name, Icon } = modeTexts[currentMode || FocusMode.doNotDisturb];
  return (
    <>
      {isPaused ? <PauseCircleOutline /> : <Icon />}
      <span className={styles.mode}>{isPaused ? '已暂停' : name}</span>
    </>
  );
});

const DailyProgress = observer(({ focus }: FocusProps) => {
  const { dailyTarget, minutesToday } = focus;
  // A target of 0 counts as no progress instead of dividing by zero.
  const ratio = dailyTarget > 0 ? minutesToday / dailyTarget : 0;
  // Only the bar stops at its full width. With 150 minutes of 120 it is 100% wide, while the label
  // is made from the uncapped 1.25.
  const width = `${Math.min(1, ratio) * 100}%`;
  return (
    <div className={styles.progress}>
      <div>
        今日专注进度
        <span>
          {minutesToday}/{dailyTarget}分钟
        </span>
      </div>
      <div className={styles.track}>
        <div style={{ width }}>{ratio > 0.1 && `${wholePercent(ratio)}%`}</div>
      </div>
    </div>
  );
});
