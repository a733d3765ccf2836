import Button from '@mui/material/Button';
import type { PageHandle } from '@/core/navigator';
import styles from './states.module.css';

/** Shown when the code of a page could not be loaded. */
export function PageFailure({ page }: { page: PageHandle }) {
  return (
    <div className={styles.state} role="alert">
      <p className={styles.text}>页面打开失败，请稍后重试</p>
      <Button variant="outlined" onClick={() => void page.back()}>
        返回
      </Button>
    </div>
  );
}
