import { type ReactNode, useLayoutEffect, useRef } from 'react';
import styles from './wheel_picker.module.css';

const rowHeight = 40;

interface WheelPickerProps<T> {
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
  const index = Math.max(0, items.indexOf(value));

  useLayoutEffect(() => {
    const element = column.current!;
    if (Math.round(element.scrollTop / rowHeight) !== index) element.scrollTop = index * rowHeight;
  }, [index]);

  const choose = (next: number) => {
    const item = items[Math.min(items.length - 1, Math.max(0, next))];
    if (item !== undefined && item !== value) onChange(item);
  };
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
        onScrollEnd={(event) => choose(Math.round(event.currentTarget.scrollTop / rowHeight))}
        onKeyDown={(event) => {
          const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
          if (!step) return;
          event.preventDefault();
          choose(index + step);
        }}
      >
        {items.map((item, position) => (
          <div
            key={item}
            className={styles.row}
            onClick={() => column.current!.scrollTo({ top: position * rowHeight, behavior: 'smooth' })}
          >
            {children(item)}
          </div>
        ))}
      </div>
    </div>
  );
}
