import CircularProgress from '@mui/material/CircularProgress';
import styles from './states.module.css';

/** Fills the place of something that is still being read. A short wait shows nothing. */
export function LoadingState({ label }: { label?: string }) {
  return (
    <div className={`${styles.state} ${styles.late}`} role="progressbar" aria-label={label ?? '加载中'}>
      <CircularProgress size={32} aria-hidden />
      {label && <p className={styles.text}>{label}</p>}
    </div>
  );
}
