import styles from './jumping_dots_progress_indicator.module.css';

/** An answer is on its way: three dots that jump one after the other. */
export const JumpingDotsProgressIndicator = () => (
  <div role="progressbar" className={styles.dots}>
    <i />
    <i />
    <i />
  </div>
);
