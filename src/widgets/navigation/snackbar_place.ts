/** Between the text and what it keeps clear of, in pixels. */
const gap = 12;

/** As much of a control as a finger needs. */
const fingerWidth = 48;

type Edge = 'top' | 'bottom';

/**
 * How far a text that appears at an edge of the screen has to move inwards so that it covers no bar, no button and not the
 * line that is being typed. What can be scrolled out from under it counts for nothing, and so does a large control that
 * can be tapped beyond it.
 */
export function moveOffControls(edge: Edge, text: Element, box: DOMRect): number {
  /** Where something begins and ends, counted from the edge. */
  const measure = ({ top, bottom }: DOMRect) =>
    edge === 'top' ? { start: top, end: bottom } : { start: innerHeight - bottom, end: innerHeight - top };
  const controls = [...document.querySelectorAll('button, a, input, textarea, [role=button]')].map((control) => {
    const place = control.getBoundingClientRect();
    return { control, place, ...measure(place) };
  });
  const typed = typedLine();
  const line = typed && measure(typed);
  const { start: textStart, end: textEnd } = measure(box);
  let move = 0;
  let firstMove = 0;
  while (textEnd + move < innerHeight / 2) {
    const isMet = ({ start, end }: { start: number; end: number }) => start < textEnd + move && end > textStart + move;
    const covered = controls.filter(
      ({ control, place, start, end }) =>
        place.left < box.right &&
        place.right > box.left &&
        isMet({ start, end }) &&
        end < textEnd + move + fingerWidth &&
        canBeTapped(control, place, text) &&
        !canBeScrolled(control, edge, textEnd + move - start),
    );
    const ends = covered.map(({ end }) => end);
    if (line && isMet(line)) ends.push(line.end);
    if (ends.length === 0) return move;
    move = Math.max(...ends) - textStart + gap;
    firstMove ||= move;
  }
  // With buttons all over the screen it keeps clear only of the outermost.
  return firstMove;
}

/** In an editor; all other fields count as controls. */
function typedLine(): DOMRect | null {
  const selection = getSelection();
  if (!selection?.focusNode || !(document.activeElement as HTMLElement | null)?.isContentEditable) return null;
  const caret = new Range();
  caret.setStart(selection.focusNode, selection.focusOffset);
  const place = caret.getBoundingClientRect();
  // An empty line has no text to measure.
  return place.height > 0 ? place : ((selection.focusNode as Element).getBoundingClientRect?.() ?? null);
}

/** Whether it would answer if the text weren't there: other pages and the closed drawer lie below. */
function canBeTapped(control: Element, { left, top, width, height }: DOMRect, text: Element): boolean {
  const met = document.elementsFromPoint(left + width / 2, top + height / 2).find((element) => !text.contains(element));
  return met !== undefined && control.contains(met);
}

/** At the end of a page nothing moves up any more, and at its beginning nothing moves down. */
function canBeScrolled(control: Element, edge: Edge, distance: number): boolean {
  for (let part: Element | null = control; part; part = part.parentElement) {
    const { position, overflowY } = getComputedStyle(part);
    if (position === 'sticky') return false;
    if (part === control || !/auto|scroll/.test(overflowY)) continue;
    const { scrollHeight, clientHeight, scrollTop } = part;
    if ((edge === 'top' ? scrollTop : scrollHeight - clientHeight - scrollTop) >= distance) return true;
  }
  return false;
}
