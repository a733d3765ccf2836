/**
 * A finger moves up or down over the element and rests before it is lifted, so that it throws nothing; or the system
 * breaks the touch off.
 */
export function swipe(target: Element, from: number, to: number, end: 'touchend' | 'touchcancel' = 'touchend'): void {
  const touch = (type: string, clientY: number) => {
    const changedTouches = [new Touch({ identifier: 1, target, clientX: 50, clientY })];
    const touches = type === end ? [] : changedTouches;
    target.dispatchEvent(new TouchEvent(type, { touches, changedTouches, bubbles: true, cancelable: true }));
  };
  touch('touchstart', from);
  for (let step = 1; step <= 4; step++) touch('touchmove', from + ((to - from) * step) / 4);
  const now = performance.now();
  while (performance.now() < now + 20);
  touch('touchmove', to);
  touch(end, to);
}
