/** Between the text and what it stands above, in pixels. */
const gap = 12;

/** As much of a control as a finger needs. */
const fingerWidth = 48;

/**
 * How far a text that appears at the lower edge has to move up so that it covers no bar and no button. What can be
 * scrolled out from under it counts for nothing, and so does a large control that can be tapped above it.
 */
export function riseAboveControls(layer: Element, box: DOMRect): number {
  const controls = [...layer.querySelectorAll('button, a, input, textarea, [role=button]')].map((control) => ({
    control,
    place: control.getBoundingClientRect(),
  }));
  let rise = 0;
  // With buttons all over the screen the text stays above the lowest.
  while (box.top - rise > innerHeight / 2) {
    const top = box.top - rise;
    const covered = controls.filter(
      ({ control, place }) =>
        place.width > 0 &&
        place.left < box.right &&
        place.right > box.left &&
        place.top < box.bottom - rise &&
        place.bottom > top &&
        place.top > top - fingerWidth &&
        !canBeScrolled(control, place.bottom - top, layer),
    );
    if (covered.length === 0) break;
    rise = box.bottom - Math.min(...covered.map(({ place }) => place.top)) + gap;
  }
  return rise;
}

/** At the end of a page nothing moves up any more. */
function canBeScrolled(control: Element, distance: number, layer: Element): boolean {
  for (let around = control.parentElement; around && around !== layer; around = around.parentElement) {
    const { scrollHeight, clientHeight, scrollTop } = around;
    if (scrollHeight - clientHeight - scrollTop < distance) continue;
    if (/auto|scroll/.test(getComputedStyle(around).overflowY)) return true;
  }
  return false;
}
