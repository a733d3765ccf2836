/** So long nothing has moved once a scrolling is over. In milliseconds. */
const rest = 150;

/**
 * Tells the end of each scrolling by a `scrollend`, for browsers that don't: Safari does so only since version 26.2. While
 * a finger rests on the screen, nothing has ended.
 */
export function tellScrollEnds(): void {
  const timers = new Map<EventTarget, ReturnType<typeof setTimeout> | undefined>();
  let isTouched = false;
  const tell = (scroller: EventTarget) => {
    timers.delete(scroller);
    scroller.dispatchEvent(new Event('scrollend', { bubbles: scroller === document }));
  };
  const wait = (scroller: EventTarget) => {
    clearTimeout(timers.get(scroller));
    timers.set(scroller, isTouched ? undefined : setTimeout(tell, rest, scroller));
  };
  const options = { capture: true, passive: true };
  document.addEventListener('scroll', ({ target }) => wait(target!), options);
  const touch = ({ touches }: TouchEvent) => {
    isTouched = touches.length > 0;
    for (const scroller of [...timers.keys()]) wait(scroller);
  };
  for (const type of ['touchstart', 'touchend', 'touchcancel'] as const)
    document.addEventListener(type, touch, options);
}
