import { type MouseEvent, useRef } from 'react';

/** What takes a tap itself. */
const controls = 'a, button, input, textarea, select, label, summary, [role="button"], [data-mark]';

const hasSelection = () => Boolean(document.getSelection()?.toString());

/** Hears of taps on the paper itself. One that selects a text or ends a selection is none. */
export function usePaperTap(onTap: () => void) {
  const beganWithSelection = useRef(false);
  return {
    onPointerDown: () => {
      beganWithSelection.current = hasSelection();
    },
    onClick: ({ target }: MouseEvent) => {
      if ((target as Element).closest(controls) || beganWithSelection.current || hasSelection()) return;
      onTap();
    },
  };
}
