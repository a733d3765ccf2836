/** Between the text and what it stands above, in pixels. */
const gap = 12;

/**
 * How far a text that appears at the lower edge has to move up so that it covers no bar and no button. What scrolls
 * counts for nothing, because it can be moved away. `box` is the place at the edge.
 */
export function riseAboveControls(layer: Element, box: DOMRect): number {
  const controls = [...layer.querySelectorAll('button, a, input, textarea, [role=button]')].map((control) => ({
    control,
    place: control.getBoundingClientRect(),
  }));
  let rise = 0;
  // With buttons all over the screen the text stays above the lowest.
  while (box.top - rise > innerHeight / 2) {
    const covered = controls.filter(
      ({ control, place: { width, left, right, top, bottom } }) =>
        width > 0 &&
        left < box.right &&
        right > box.left &&
        top < box.bottom - rise &&
        bottom > box.top - rise &&
        !isScrolled(control, layer),
    );
    if (covered.length === 0) break;
    rise = box.bottom - Math.min(...covered.map(({ place }) => place.top)) + gap;
  }
  return rise;
}

function isScrolled(control: Element, layer: Element): boolean {
  for (let around = control.parentElement; around && around !== layer; around = around.parentElement) {
    if (around.scrollHeight <= around.clientHeight + 1) continue;
    if (/auto|scroll/.test(getComputedStyle(around).overflowY)) return true;
  }
  return false;
}
