import { Children, type ReactNode, useEffect, useRef } from 'react';
import styles from './swipe_pager.module.css';

interface SwipePagerProps {
  index: number;
  /** Called when the finger has brought another page. */
  onChanged: (index: number) => void;
  /** Called while the pages move. */
  onMoving?: () => void;
  children: ReactNode;
}

/** Pages side by side that follow the finger. Only the current one can be used. */
export function SwipePager({ index, onChanged, onMoving, children }: SwipePagerProps) {
  const pager = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const { scrollLeft, clientWidth } = pager.current!;
    if (Math.round(scrollLeft / clientWidth) === index) return;
    pager.current!.scrollTo({ left: index * clientWidth, behavior: 'smooth' });
  }, [index]);
  return (
    <div
      ref={pager}
      className={styles.pager}
      onScroll={onMoving}
      onScrollEnd={({ target, currentTarget }) => {
        // The end of a page's own scrolling arrives here too.
        if (target === currentTarget) onChanged(Math.round(currentTarget.scrollLeft / currentTarget.clientWidth));
      }}
    >
      {Children.map(children, (page, place) => (
        <section inert={place !== index}>{page}</section>
      ))}
    </div>
  );
}
