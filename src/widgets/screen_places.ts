import { navigator } from '@/core/navigator';

interface ScrollOptions {
  /** How far from the middle the place may rest, as a part of the height; it moves only when it is farther away. */
  tolerance?: number;
  glides?: boolean;
}

const longest = 200;
const toolsHeight = 56;
/** Within the first line and its first character, behind the margins of a text. */
const lineStart = 20;
const nextFrame = () => new Promise(requestAnimationFrame);

/**
 * Scrolls until the place is in the middle of its page. Of a long text, the parts that were never on the screen have
 * estimated heights, which change on the way: so the rest of the way is measured anew in each frame.
 */
export async function scrollToPlace(place: Element | Range, { tolerance = 0, glides = false }: ScrollOptions = {}) {
  const scroller = scrollerOf(nodeOf(place));
  if (!scroller) return;
  const input = new AbortController();
  const options = { passive: true, signal: input.signal };
  // The student's own movement counts more.
  for (const event of ['wheel', 'touchstart']) scroller.addEventListener(event, () => input.abort(), options);
  const part = glides && !navigator.isStill ? 0.2 : 1;
  for (let frame = 0, rests = 0; frame < longest && rests < 3 && !input.signal.aborted; frame++) {
    const way = wayToMiddle(place, scroller);
    const before = scroller.scrollTop;
    if (Math.abs(way) > Math.max(1, tolerance * scroller.clientHeight)) {
      scroller.scrollTop += Math.abs(way) < 4 ? way : way * part;
    }
    rests = scroller.scrollTop === before ? rests + 1 : 0;
    await nextFrame();
  }
  input.abort();
}

/** Whether the place is where the student can see it. */
export function isOnScreen(place: Element | Range): boolean {
  const { top, bottom } = place.getBoundingClientRect();
  const view = viewOf(place);
  return top >= view.top && bottom <= view.bottom;
}

/** Where the student is in a text: at the first line on the screen or, when the whole text fits there, at its end. */
export function placeOfStudent(text: Element, end: number, placeAt: (x: number, y: number) => number): number {
  const { left, top, height } = text.getBoundingClientRect();
  const view = viewOf(text);
  if (height <= view.bottom - view.top) return end;
  return placeAt(left + lineStart, Math.max(top, view.top) + lineStart);
}

/** What the page shows between its bars, and below tools that stay at its top. */
function viewOf(place: Element | Range): { top: number; bottom: number } {
  const { top, bottom } = (scrollerOf(nodeOf(place)) ?? document.documentElement).getBoundingClientRect();
  return { top: top + toolsHeight, bottom };
}

function wayToMiddle(place: Element | Range, scroller: Element): number {
  const [{ top, height }, view] = [place.getBoundingClientRect(), scroller.getBoundingClientRect()];
  return top + height / 2 - view.top - view.height / 2;
}

const nodeOf = (place: Element | Range) => (place instanceof Range ? place.startContainer : place);

function scrollerOf(node: Node): Element | null {
  for (let element = node instanceof Element ? node : node.parentElement; element; element = element.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(element).overflowY)) return element;
  }
  return null;
}
