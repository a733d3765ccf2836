import { type Key, type ReactNode, type Ref, type RefObject, useLayoutEffect, useMemo, useRef } from 'react';
import { type CacheSnapshot, type CustomContainerComponentProps, Virtualizer, type VirtualizerHandle } from 'virtua';
import { PullToRefresh } from './pull_to_refresh';
import styles from './virtual_list.module.css';

/** Remembers where a list was left. Kept by whoever outlives the view, for example its controller. */
export interface ListPlace {
  offset: number;
  sizes?: CacheSnapshot;
  length: number;
}

interface VirtualListProps<T> {
  items: readonly T[];
  keyOf: (item: T) => Key;
  /** Draws one row. Rows may differ in height; a section's title is a row like the others. */
  children: (item: T, index: number) => ReactNode;
  header?: ReactNode;
  footer?: ReactNode;
  /** Called when the end comes near; the caller ignores what it can't use. */
  onEndReached?: () => void;
  /** Makes the list refresh when it is pulled down. The rows stay until new ones replace them. */
  onRefresh?: () => Promise<void>;
  place?: ListPlace;
  /** Another value stands for another list, which is read from its top. */
  beginning?: unknown;
  /** The item that the list begins with in its middle. */
  startAt?: number;
  scrollerRef?: RefObject<HTMLDivElement | null>;
  className?: string;
}

const endDistance = 800;
/** Drawn beyond what is in view, in pixels: with less, a fast fling shows blank screens. */
const drawnMargin = 1000;
const edge = { header: {}, footer: {} };

/** By itself the virtualizer takes no touch until it has rested for a while: a tap right after scrolling would be lost. */
const Rows = ({ style, ref, children }: CustomContainerComponentProps) => (
  <div ref={ref as Ref<HTMLDivElement>} style={{ ...style, pointerEvents: undefined }}>
    {children}
  </div>
);

/** A list that draws only what is in view. */
export function VirtualList<T>(props: VirtualListProps<T>) {
  const { items, keyOf, children, header, footer, onEndReached, onRefresh, place, beginning, startAt, className } =
    props;
  const ownScroller = useRef<HTMLDivElement>(null);
  const scroller = props.scrollerRef ?? ownScroller;
  const list = useRef<VirtualizerHandle>(null);

  const hasHeader = Boolean(header);
  const hasFooter = Boolean(footer);
  const rows = useMemo<unknown[]>(
    () => [...(hasHeader ? [edge.header] : []), ...items, ...(hasFooter ? [edge.footer] : [])],
    [items, hasHeader, hasFooter],
  );
  const shownRows = useRef(rows);

  useLayoutEffect(() => {
    if (!place) return;
    const element = scroller.current;
    const handle = list.current;
    if (place.offset > 0 && element) element.scrollTop = place.offset;
    return () => {
      place.sizes = handle?.cache;
      place.length = handle ? shownRows.current.length : 0;
    };
  }, [place, scroller]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: only the beginning counts
  useLayoutEffect(() => {
    if (startAt) list.current!.scrollToIndex(hasHeader ? startAt + 1 : startAt, { align: 'center' });
  }, []);

  // What is in view stays there when rows come, go or move above it; only the top of the list shows what is new.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only other rows can move the list
  useLayoutEffect(() => {
    const before = shownRows.current;
    shownRows.current = rows;
    const element = scroller.current!;
    const handle = list.current;
    const first = handle?.findItemIndex(element.scrollTop) ?? 0;
    if (!handle || before === rows || first === 0) return;
    const keyAt = (row: unknown) => (row === edge.header || row === edge.footer ? row : keyOf(row as T));
    const moveOf = (index: number) => {
      const now = rows.findIndex((row) => keyAt(row) === keyAt(before[index]));
      return now < 0 ? 0 : now - index;
    };
    // One of the two may have moved by itself.
    const [one, other] = [moveOf(first), moveOf(Math.min(first + 1, before.length - 1))];
    const move = Math.abs(one) < Math.abs(other) ? one : other;
    if (move === 0) return;
    const beyond = element.scrollTop - handle.getItemOffset(first);
    // Heights are remembered by place, so it takes some frames until all that moved are measured again.
    let frames = 3;
    let next = 0;
    const settle = () => {
      // Somebody has led the list back to its top.
      if (element.scrollTop === 0) return;
      element.scrollTop = handle.getItemOffset(first + move) + beyond;
      if (frames-- > 0) next = requestAnimationFrame(settle);
    };
    settle();
    return () => cancelAnimationFrame(next);
  }, [rows]);

  const begun = useRef(beginning);
  useLayoutEffect(() => {
    if (begun.current !== beginning) scroller.current!.scrollTo({ top: 0 });
    begun.current = beginning;
  }, [scroller, beginning]);

  const end = useRef<HTMLDivElement>(null);
  const tellEnd = useRef(onEndReached);
  tellEnd.current = onEndReached;
  // Rows that don't fill the window can't be scrolled: this also hears when rows or window change their height.
  // biome-ignore lint/correctness/useExhaustiveDependencies: begins anew, and so tells again, for every new set of rows
  useLayoutEffect(() => {
    const nearEnd = new IntersectionObserver((changes) => changes.at(-1)!.isIntersecting && tellEnd.current?.(), {
      root: scroller.current,
      rootMargin: `0px 0px ${endDistance}px`,
    });
    nearEnd.observe(end.current!);
    return () => nearEnd.disconnect();
  }, [rows]);

  const sizes = place?.length === rows.length ? place.sizes : undefined;
  const content = (
    <Virtualizer
      ref={list}
      as={Rows}
      scrollRef={scroller}
      data={rows}
      bufferSize={drawnMargin}
      cache={sizes}
      // Without a size it waits for rows to measure before it draws a margin, and of remembered ones it measures none.
      itemSize={sizes && 1}
      onScroll={(offset) => {
        // A covered list is hidden and reports 0.
        if (place && list.current?.viewportSize) place.offset = offset;
      }}
    >
      {(row, index) => {
        if (row === edge.header) {
          return (
            <div key="header" className={styles.edge}>
              {header}
            </div>
          );
        }
        if (row === edge.footer) {
          return (
            <div key="footer" className={styles.edge}>
              {footer}
            </div>
          );
        }
        const item = row as T;
        return <div key={keyOf(item)}>{children(item, header ? index - 1 : index)}</div>;
      }}
    </Virtualizer>
  );
  return (
    <div ref={scroller} className={`${styles.scroller} ${className ?? ''}`}>
      {onRefresh ? (
        <PullToRefresh scroller={scroller} onRefresh={onRefresh}>
          {content}
        </PullToRefresh>
      ) : (
        content
      )}
      <div ref={end} />
    </div>
  );
}
