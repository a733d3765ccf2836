/** How far a key scrolls, in a view of that height. */
const ways: Record<string, (height: number) => number> = {
  ArrowDown: () => 40,
  ArrowUp: () => -40,
  PageDown: (height) => 0.875 * height,
  PageUp: (height) => -0.875 * height,
  ' ': (height) => 0.875 * height,
  End: () => Number.MAX_SAFE_INTEGER,
  Home: () => Number.MIN_SAFE_INTEGER,
};
/** What such a key moves or presses itself. */
const ownKeys =
  'input, textarea, select, [contenteditable="true"], [role="menu"], [role="listbox"], [role="spinbutton"]';
const pressed = 'button, a, summary, [role="button"]';

/**
 * Lets the keyboard scroll what is in sight, as in any window. By itself the browser scrolls only what is around the focus,
 * and on a page that has just opened, or in its bar, that is nothing.
 */
export function followScrollKeys(): void {
  document.addEventListener('keydown', (event) => {
    const target = event.target as Element;
    const way = ways[event.key];
    if (!way || event.defaultPrevented || event.ctrlKey || event.altKey || event.metaKey || event.shiftKey) return;
    if (target.closest(ownKeys) || (event.key === ' ' && target.closest(pressed)) || scrollerAround(target)) return;
    const scroller = scrollerAround(elementInSight());
    if (!scroller) return;
    event.preventDefault();
    scroller.scrollBy({ top: way(scroller.clientHeight) });
  });
}

function elementInSight(): Element | null {
  const dialogs = [...document.querySelectorAll('[role="dialog"]')];
  const dialog = dialogs.findLast((one) => !one.closest('[inert]'))?.getBoundingClientRect();
  const { left, top, width, height } = dialog ?? new DOMRect(0, 0, innerWidth, innerHeight);
  return document.elementFromPoint(left + width / 2, top + height / 2);
}

function scrollerAround(element: Element | null): Element | null {
  for (let one = element; one; one = one.parentElement) {
    if (one.scrollHeight > one.clientHeight && /auto|scroll/.test(getComputedStyle(one).overflowY)) return one;
  }
  return null;
}
