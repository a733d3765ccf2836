import { type CSSProperties, type ReactNode, useRef, useState } from 'react';
import { firstTap } from '@/base/first_tap';
import styles from './swiped_row.module.css';

interface SwipedRowProps {
  /** What comes to light beneath the row, at its end, and stands on a button beside it for mouse and keyboard. */
  icon: ReactNode;
  label: string;
  /** The ground of what lies beneath. */
  color: string;
  /** The row was drawn aside, or the button tapped. The row goes back to its place when this is done. */
  onSwiped: () => unknown;
  children: ReactNode;
}

/**
 * A row of a list that can be drawn to the left. It scrolls sideways by itself, so the browser tells this from scrolling
 * the list; a drag to the right belongs to whatever lies around it.
 */
export function SwipedRow({ icon, label, color, onSwiped, children }: SwipedRowProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const [swipe] = useState(firstTap);

  const onScrollEnd = async () => {
    const { scrollLeft, scrollWidth, clientWidth } = scroller.current!;
    // Scroll positions can be fractional.
    if (scrollLeft < scrollWidth - clientWidth - 1) return;
    await swipe(async () => {
      try {
        await onSwiped();
      } finally {
        scroller.current?.scrollTo({ left: 0, behavior: 'smooth' });
      }
    });
  };
  return (
    <div className={styles.place}>
      <div className={styles.row} style={{ '--beneath': color } as CSSProperties}>
        <div className={styles.beneath} aria-hidden>
          {icon}
          {label}
        </div>
        <div ref={scroller} className={styles.scroller} onScrollEnd={() => void onScrollEnd()}>
          <div className={styles.content}>{children}</div>
          <i className={styles.end} />
        </div>
      </div>
      <button
        type="button"
        className={styles.button}
        aria-label={label}
        title={label}
        onClick={() => void swipe(async () => void (await onSwiped()))}
      >
        {icon}
      </button>
    </div>
  );
}
