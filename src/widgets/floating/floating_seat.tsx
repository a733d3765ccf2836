import { runInAction } from 'mobx';
import { useCallback } from 'react';
import { usePage } from '../navigation/page_context';
import styles from './floating_control.module.css';

/** Keeps a place in the bar of a page full of keys, none of which a floating control may cover. Empty it takes no room. */
export function FloatingSeat() {
  const page = usePage();
  const offer = useCallback(
    (seat: HTMLElement | null) =>
      runInAction(() => {
        page.floatingSeat = seat;
      }),
    [page],
  );
  return <span ref={offer} className={styles.seat} />;
}
