import WarningAmber from '@mui/icons-material/WarningAmber';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import type { Navigator } from '@/core/navigator';
import type { Snackbar } from '@/core/snackbars';
import styles from './snackbar_host.module.css';

/** How long a text still stays once the next one waits, so that results never come late. */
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
  useEffect(() => {
    const time = isHurried ? Math.min(hurriedTime, snackbar.duration) : snackbar.duration;
    const timer = setTimeout(snackbar.close, shownAt + time - performance.now());
    return () => clearTimeout(timer);
  }, [snackbar, isHurried, shownAt]);
  const { action, look } = snackbar;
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
