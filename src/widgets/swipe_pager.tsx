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
  /** Where the pages are moving by themselves. */
  const aim = useRef<number | null>(null);
  const place = () => Math.round(pager.current!.scrollLeft / pager.current!.clientWidth);
  const moveTo = (next: number, behavior: ScrollBehavior) =>
    pager.current!.scrollTo({ left: next * pager.current!.clientWidth, behavior });

  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new index moves the pages
  useEffect(() => {
    // Pages that have just begun to leave have to be called back.
    if (place() === index && aim.current === null) return;
    aim.current = index;
    moveTo(index, 'smooth');
  }, [index]);

  const onScrollEnd = () => {
    const wanted = aim.current;
    aim.current = null;
    // A field that takes the focus on the way stops the movement; that is no wish to go back.
    if (wanted !== null && wanted !== place()) moveTo(wanted, 'instant');
    else onChanged(place());
  };

  return (
    <div
      ref={pager}
      className={styles.pager}
      onPointerDown={() => {
        aim.current = null;
      }}
      onScroll={onMoving}
      // The end of a page's own scrolling arrives here too.
      onScrollEnd={({ target, currentTarget }) => target === currentTarget && onScrollEnd()}
    >
      {Children.map(children, (page, place) => (
        <section inert={place !== index}>{page}</section>
      ))}
    </div>
  );
}
