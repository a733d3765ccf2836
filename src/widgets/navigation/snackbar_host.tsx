import WarningAmber from '@mui/icons-material/WarningAmber';
import { reaction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { Navigator } from '@/core/navigator';
import type { Snackbar } from '@/core/snackbars';
import { doubleTapTime, ignoreSecondTap } from '../double_tap_guard';
import { textOn } from '../theme/color_utils';
import styles from './snackbar_host.module.css';
import { moveOffControls } from './snackbar_place';

/**
 * How long a text stays when the next one waits, so that results never come late, or the student has gone on. The reason
 * of a failure often comes before what has failed, and has to be read.
 */
const hurriedTime = 900;
const hurriedErrorTime = 2000;

export const SnackbarHost = observer(({ source }: { source: Navigator }) => {
  const [snackbar, next] = source.snackbars;
  return (
    <div role="status" className={styles.host}>
      {snackbar && (
        <SnackbarView key={snackbar.id} source={source} snackbar={snackbar} isHurried={next !== undefined} />
      )}
    </div>
  );
});

interface SnackbarViewProps {
  source: Navigator;
  snackbar: Snackbar;
  isHurried: boolean;
}

function SnackbarView({ source, snackbar, isHurried }: SnackbarViewProps) {
  const [shownAt] = useState(() => performance.now());
  const [isPassed, setPassed] = useState(false);
  const { action, look } = snackbar;
  const view = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => keepOffControls(view.current!, snackbar.position, source), [snackbar, source]);
  const isShort = isHurried || (isPassed && !action && snackbar.tone !== 'error');
  useEffect(() => {
    const shortTime = snackbar.tone === 'error' ? hurriedErrorTime : hurriedTime;
    const time = isShort ? Math.min(shortTime, snackbar.duration) : snackbar.duration;
    const timer = setTimeout(snackbar.close, shownAt + time - performance.now());
    return () => clearTimeout(timer);
  }, [snackbar, isShort, shownAt]);
  // Who goes on must not find the text above the buttons of what comes next. A double tap is no going on.
  useEffect(() => {
    const goOn = () => setPassed(performance.now() - shownAt > doubleTapTime);
    document.addEventListener('click', goOn, true);
    return () => document.removeEventListener('click', goOn, true);
  }, [shownAt]);
  return (
    <div
      ref={view}
      className={`${styles.snackbar} ${styles[snackbar.position]} ${styles[snackbar.tone] ?? ''}`}
      style={look && { background: look.color, color: textOn(look.color) }}
      onClick={() => {
        ignoreSecondTap();
        snackbar.close();
      }}
    >
      {snackbar.tone === 'error' && <WarningAmber className={styles.sign} />}
      {look?.icon}
      <div className={styles.texts}>
        {snackbar.title && <div className={styles.title}>{snackbar.title}</div>}
        <div>{snackbar.message}</div>
      </div>
      {action && (
        <button type="button" className={styles.action} style={look && { color: 'inherit' }} onClick={action.onTap}>
          {action.label}
        </button>
      )}
    </div>
  );
}

/** Looks again while the text is there: a page may come or go beneath it, and the keyboard, too. */
function keepOffControls(view: HTMLElement, edge: 'top' | 'bottom', source: Navigator): () => void {
  const place = () => {
    // Where it would stand at the edge, whatever movement it is in.
    const { offsetLeft: left, offsetTop: top, offsetWidth: width, offsetHeight: height } = view;
    const move = moveOffControls(edge, view, new DOMRect(left, top, width, height));
    view.style.translate = `0 ${edge === 'top' ? move : -move}px`;
  };
  place();
  const timer = setInterval(place, 250);
  // With the first frame of another page, or it would cover a button there and then jump.
  const endFollowing = reaction(
    () => source.top,
    () => requestAnimationFrame(place),
  );
  return () => {
    clearInterval(timer);
    endFollowing();
  };
}
