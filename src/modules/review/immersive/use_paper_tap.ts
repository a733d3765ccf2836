import { type MouseEvent, useRef } from 'react';

/** What takes a tap itself, and the key Enter. */
export const controls = 'a, button, input, textarea, select, label, summary, [role="button"], [data-mark]';

const hasSelection = () => Boolean(document.getSelection()?.toString());

/** A photo lies below the button that opens it. */
const isOnPhoto = ({ clientX, clientY }: MouseEvent) =>
  document.elementsFromPoint(clientX, clientY).some((element) => element instanceof HTMLImageElement);

/**
 * Hears of taps on the paper itself. One that selects a text or ends a selection is none. `takesPhotos` tells whether
 * photos are paper, too, instead of opening: one may leave no other place to tap.
 */
export function usePaperTap(onTap: () => void, takesPhotos: () => boolean) {
  const beganWithSelection = useRef(false);
  return {
    onPointerDown: () => {
      beganWithSelection.current = hasSelection();
    },
    onClickCapture: (event: MouseEvent) => {
      if (!takesPhotos() || !isOnPhoto(event)) return;
      event.stopPropagation();
      onTap();
    },
    onClick: ({ target }: MouseEvent) => {
      if ((target as Element).closest(controls) || beganWithSelection.current || hasSelection()) return;
      onTap();
    },
  };
}
