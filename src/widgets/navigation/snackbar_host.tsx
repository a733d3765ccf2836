import WarningAmber from '@mui/icons-material/WarningAmber';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import type { Navigator, Snackbar } from '@/core/navigator';
import styles from './snackbar_host.module.css';

export const SnackbarHost = observer(({ source }: { source: Navigator }) => {
  const snackbar = source.snackbars[0];
  return (
    <div role="status" className={styles.host}>
      {snackbar && <SnackbarView key={snackbar.id} snackbar={snackbar} />}
    </div>
  );
});

function SnackbarView({ snackbar }: { snackbar: Snackbar }) {
  useEffect(() => {
    const timer = setTimeout(snackbar.close, snackbar.duration);
    return () => clearTimeout(timer);
  }, [snackbar]);
  const { action } = snackbar;
  return (
    <div
      className={`${styles.snackbar} ${styles[snackbar.position]} ${styles[snackbar.tone] ?? ''}`}
      onClick={snackbar.close}
    >
      {snackbar.tone === 'error' && <WarningAmber className={styles.sign} />}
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
