import WarningAmber from '@mui/icons-material/WarningAmber';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import type { Navigator } from '@/core/navigator';
import type { Snackbar } from '@/core/snackbars';
import { doubleTapTime } from '../double_tap_guard';
import styles from './snackbar_host.module.css';

/** How long a text stays when the next one waits, so that results never come late, or the student has gone on. */
const hurriedTime = 900;

export const SnackbarHost = observer(({ source }: { source: Navigator }) => {
  const [snackbar, next] = source.snackbars;
  return (
    <div role="status" className={styles.host}>
      {snackbar && <SnackbarView key={snackbar.id} snackbar={snackbar} isHurried={next !== undefined} />}
    </div>
  );
});

function SnackbarView({ snackbar, isHurried }: { snackbar: Snackbar; isHurried: boolean }) {
  const [shownAt] = useState(() => performance.now());
  const [isPassed, setPassed] = useState(false);
  const { action, look } = snackbar;
  const isShort = isHurried || (isPassed && !action && snackbar.tone !== 'error');
  useEffect(() => {
    const time = isShort ? Math.min(hurriedTime, snackbar.duration) : snackbar.duration;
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
      className={`${styles.snackbar} ${styles[snackbar.position]} ${styles[snackbar.tone] ?? ''}`}
      style={look && { background: look.color, color: '#fff' }}
      onClick={snackbar.close}
    >
      {snackbar.tone === 'error' && <WarningAmber className={styles.sign} />}
      {look?.icon}
      <div className={styles.texts}>
        {snackbar.title && <div className={styles.title}>{snackbar.title}</div>}
        <div>{snackbar.message}</div>
      </div>
      {action && (
        <button type="button" className={styles.action} onClick={action.onTap}>
          {action.label}
        </button>
      )}
    </div>
  );
}
