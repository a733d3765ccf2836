import { type ReactNode, useEffect, useRef } from 'react';
import type { OverlayHandle } from '@/core/navigator';
import styles from './bottom_sheet_frame.module.css';
import { SheetDrag } from './sheet_drag';

/**
 * The frame of a bottom sheet. It is dragged by its handle, or by its content where that can't scroll any further;
 * let go, it settles at the next resting height or closes.
 */
export function BottomSheetFrame({ sheet, children }: { sheet: OverlayHandle; children: ReactNode }) {
  const frame = useRef<HTMLDivElement>(null);
  const { heights, dismissible = true, label } = sheet.options;
  const isDraggable = dismissible || heights !== undefined;

  useEffect(() => {
    if (!isDraggable) return;
    const drag = new SheetDrag(frame.current!, heights ?? [], dismissible ? () => void sheet.back() : null);
    return () => drag.end();
  }, [sheet, heights, dismissible, isDraggable]);

  return (
    <div
      ref={frame}
      role="dialog"
      aria-modal="true"
      aria-label={label}
      className={styles.frame}
      style={heights && { height: `${heights[0]! * 100}%` }}
    >
      {isDraggable && <div data-handle className={styles.handle} />}
      <div className={styles.content}>{children}</div>
    </div>
  );
}
