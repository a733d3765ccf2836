import { type RefObject, useRef } from 'react';
import { flushSync } from 'react-dom';
import { useKey } from '@/widgets/navigation/use_key';
import type { ImmersiveReviewController } from './immersive_review_controller';
import { controls } from './use_paper_tap';

/** Enter on the paper leads to the menu, at the button that rates the note; Escape closes it and leads back. */
export function useMenuKeys(
  review: ImmersiveReviewController,
  paper: RefObject<HTMLElement | null>,
  ratingButton: RefObject<HTMLElement | null>,
): void {
  const lastFocus = useRef<Element>(null);
  useKey(paper, 'Enter', (event) => {
    if (!ratingButton.current || (event.target as Element).closest(controls)) return;
    event.preventDefault();
    lastFocus.current = document.activeElement;
    flushSync(review.openBottomMenu);
    ratingButton.current.focus();
  });
  useKey(paper, 'Escape', (event) => {
    if (!review.showBottomMenu) return;
    event.preventDefault();
    review.toggleBottomMenu();
    if (lastFocus.current instanceof HTMLElement) lastFocus.current.focus({ preventScroll: true });
  });
}
