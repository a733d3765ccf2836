import { Children, type ReactElement, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import styles from './swipe_pager.module.css';

interface SwipePagerProps {
  index: number;
  /** Called when the finger has brought another page. */
  onChanged: (index: number) => void;
  /** Called while the pages move. */
  onMoving?: () => void;
  /** There are many pages: only the one on screen and its neighbours are drawn. */
  isLong?: boolean;
  /** The neighbours show at the edges. */
  isNarrow?: boolean;
  /** Where pages come, go or change places, each has a key: the one on screen stays there. */
  children: ReactNode;
}

/** Pages side by side that follow the finger. Only the current one can be used. */
export function SwipePager(props: SwipePagerProps) {
  const { index, onChanged, onMoving, isLong = false, isNarrow = false, children } = props;
  const pager = useRef<HTMLDivElement>(null);
  /** Where the pages were moved to, until the student moves them. */
  const aim = useRef<number | null>(null);
  /** The page nearest to the screen, also while the finger moves. */
  const [nearest, setNearest] = useState(index);
  const pages = Children.toArray(children) as ReactElement[];
  const key = pages[index]?.key;
  const lastKey = useRef(key);
  const pageWidth = () => pager.current!.firstElementChild!.clientWidth;
  const place = () => Math.round(pager.current!.scrollLeft / pageWidth());
  const moveTo = (next: number, behavior: ScrollBehavior) =>
    pager.current!.scrollTo({ left: next * pageWidth(), behavior });

  // biome-ignore lint/correctness/useExhaustiveDependencies: only another page or another place moves the pages
  useLayoutEffect(() => {
    const isSamePage = key === lastKey.current;
    lastKey.current = key;
    setNearest(index);
    // Pages that have just begun to leave have to be called back.
    if (place() === index && aim.current === null) return;
    aim.current = index;
    const isFar = isLong && Math.abs(place() - index) > 1;
    moveTo(index, isSamePage || isFar ? 'instant' : 'smooth');
  }, [index, key]);

  const onScrollEnd = () => {
    // A field that takes the focus on the way stops the movement, and once that has happened, Chromium goes back as soon as
    // the page grows. The student wants neither.
    if (aim.current !== null && aim.current !== place()) moveTo(aim.current, 'instant');
    else onChanged(place());
  };

  const letGo = () => {
    aim.current = null;
  };

  return (
    <div
      ref={pager}
      className={`${styles.pager} ${isNarrow ? styles.narrow : ''}`}
      // As soon as a finger moves the pages, the browser takes it over.
      onPointerCancel={letGo}
      onWheel={letGo}
      onKeyDown={({ key }) => key.startsWith('Arrow') && letGo()}
      onScroll={() => {
        if (aim.current === null) setNearest(place());
        onMoving?.();
      }}
      // The end of a page's own scrolling arrives here too.
      onScrollEnd={({ target, currentTarget }) => target === currentTarget && onScrollEnd()}
    >
      {pages.map((page, place) => (
        <section key={page.key} inert={place !== index}>
          {(!isLong || Math.abs(place - nearest) <= 1) && page}
        </section>
      ))}
    </div>
  );
}
