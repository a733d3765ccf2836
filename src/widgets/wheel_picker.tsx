import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import styles from './wheel_picker.module.css';

const rowHeight = 40;

export interface WheelPickerProps<T> {
  items: readonly T[];
  value: T;
  onChange: (value: T) => void;
  label: string;
  children?: (item: T) => ReactNode;
}

/** A column that is turned by the finger; the item in the middle is chosen. Place several side by side. */
export function WheelPicker<T extends string | number>(props: WheelPickerProps<T>) {
  const { items, value, onChange, label, children = String } = props;
  const column = useRef<HTMLDivElement>(null);
  /** The row that was tapped, while the wheel turns to it. */
  const tapped = useRef<number | null>(null);
  const index = Math.max(0, items.indexOf(value));

  useLayoutEffect(() => {
    const element = column.current!;
    // Moved while it turns to this row, the wheel would turn beyond it.
    if (tapped.current === index) return;
    if (Math.round(element.scrollTop / rowHeight) !== index) element.scrollTop = index * rowHeight;
  }, [index]);

  const shownRow = () => Math.round(column.current!.scrollTop / rowHeight);
  const itemAt = (row: number) => items[Math.min(items.length - 1, Math.max(0, row))];
  const choose = (item: T | undefined) => {
    if (item !== undefined && item !== value) onChange(item);
  };

  const seen = useRef<T | undefined>(undefined);
  const look = useEffectEvent(({ target }: PointerEvent) => {
    const isOnWheel = target instanceof Element && target.closest('[role=spinbutton]');
    seen.current = isOnWheel || !column.current ? undefined : itemAt(tapped.current ?? shownRow());
  });
  const takeSeen = useEffectEvent(() => choose(seen.current));
  useEffect(() => {
    // A finger takes what it sees, also while the wheel still turns: the row counts before the tap on "确定" does. All
    // wheels look before the first one tells, since that may turn the others.
    const listeners = new AbortController();
    const options = { capture: true, signal: listeners.signal };
    window.addEventListener('pointerdown', (event) => look(event), options);
    document.addEventListener('pointerdown', () => takeSeen(), options);
    // A sheet around the wheel would follow a finger that turns it beyond its first row, and close.
    column.current!.addEventListener('touchstart', (event) => event.stopPropagation(), { ...options, passive: true });
    return () => listeners.abort();
  }, []);

  return (
    <div className={styles.wheel}>
      <div
        ref={column}
        className={styles.column}
        role="spinbutton"
        tabIndex={0}
        aria-label={label}
        aria-valuenow={index}
        aria-valuetext={String(value)}
        onPointerDown={() => {
          tapped.current = null;
        }}
        onScrollEnd={() => {
          tapped.current = null;
          choose(itemAt(shownRow()));
        }}
        onKeyDown={(event) => {
          const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
          if (!step) return;
          event.preventDefault();
          choose(itemAt(index + step));
        }}
      >
        {items.map((item, position) => (
          <div
            key={item}
            className={styles.row}
            onClick={() => {
              if (position === shownRow()) return;
              tapped.current = position;
              column.current!.scrollTo({ top: position * rowHeight, behavior: 'smooth' });
            }}
          >
            {children(item)}
          </div>
        ))}
      </div>
    </div>
  );
}
