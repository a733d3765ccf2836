import { type MouseEvent, useEffect, useRef } from 'react';
import { navigator } from '@/core/navigator';
import { pointerTypeOf } from '@/platform/pointer_type';

export const doubleTapTime = 300;

/**
 * The second tap of a double tap was not meant for what the first has opened, uncovered or put in the place of something
 * else. Gives the `onClickCapture` of what holds them; `shown` tells what is there.
 */
export function useDoubleTapGuard(shown: unknown, time = doubleTapTime): (event: MouseEvent) => void {
  const changedAt = useRef(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the change itself counts
  useEffect(() => {
    changedAt.current = performance.now();
  }, [shown]);
  return (event) => {
    if (performance.now() - changedAt.current <= time) ignoreTouch(event);
  };
}

/** For what goes away when it is tapped: the second tap was not meant for what lay beneath it either. */
export function ignoreSecondTap(): void {
  document.addEventListener('click', ignoreTouch, { capture: true });
  setTimeout(() => document.removeEventListener('click', ignoreTouch, { capture: true }), doubleTapTime);
}

/** The same for what acts on a touch itself, and only after something above it has closed. */
export const wasMeantForClosed = ({ timeStamp }: { timeStamp: number }): boolean =>
  timeStamp - navigator.closedAt <= doubleTapTime;

function ignoreTouch(event: MouseEvent | globalThis.MouseEvent): void {
  const pointerType = pointerTypeOf('nativeEvent' in event ? event.nativeEvent : event);
  // Enter on the button that has the focus. One that ends a text clicks a button without it.
  const isKey = event.isTrusted && event.detail === 0 && event.target === document.activeElement;
  // Of a mouse only the second click of a double click.
  if (pointerType !== 'touch' && event.detail < 2 && !isKey) return;
  event.stopPropagation();
  event.preventDefault();
}
