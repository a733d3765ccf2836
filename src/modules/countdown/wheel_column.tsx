/*
 * Lays out named wheels in columns, passing everything about the wheel itself on to WheelPicker.
 */
import type { ReactNode } from 'react';
import { WheelPicker, type WheelPickerProps } from '@/widgets/wheel_picker';
import styles from './wheel_column.module.css';

/** Holds wheels side by side. */
export const WheelColumns = ({ children }: { children: ReactNode }) => <div className={styles.columns}>{children}</div>;

/** A wheel below its name. */
export function WheelColumn<T extends string | number>({
  isWide,
  ...wheel
}: WheelPickerProps<T> & { isWide?: boolean }) {
  // The visible name is hidden from screen readers because the picker receives the same label.
  // isWide is kept back for the column's styling.
  return (
    <div className={styles.column} data-wide={isWide || undefined}>
      <span aria-hidden>{wheel.label}</span>
      <WheelPicker {...wheel} />
    </div>
  );
}
