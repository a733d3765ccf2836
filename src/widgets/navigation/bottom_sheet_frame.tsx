import { type PointerEvent, type ReactNode, useRef } from 'react';
import type { OverlayHandle } from '@/core/navigator';
import styles from './bottom_sheet_frame.module.css';

const closingDistance = 80;

/** The frame of a bottom sheet. Its handle can be dragged down to close it. */
export function BottomSheetFrame({ sheet, children }: { sheet: OverlayHandle; children: ReactNode }) {
  const frame = useRef<HTMLDivElement>(null);
  const start = useRef<number | null>(null);
  const isDismissible = sheet.options.dismissible !== false;

  const move = (distance: number) => {
    frame.current!.style.translate = distance > 0 ? `0 ${distance}px` : '';
  };
  const end = (event: PointerEvent) => {
    if (start.current === null) return;
    const distance = event.clientY - start.current;
    start.current = null;
    if (event.type === 'pointerup' && distance > closingDistance) void sheet.back();
    else move(0);
  };

  return (
    <div ref={frame} role="dialog" aria-modal="true" aria-label={sheet.options.label} className={styles.frame}>
      {isDismissible && (
        <div
          className={styles.handle}
          onPointerDown={(event) => {
            event.currentTarget.setPointerCapture(event.pointerId);
            start.current = event.clientY;
          }}
          onPointerMove={(event) => start.current !== null && move(event.clientY - start.current)}
          onPointerUp={end}
          onPointerCancel={end}
        />
      )}
      <div className={styles.content}>{children}</div>
    </div>
  );
}
