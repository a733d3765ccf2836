import { useEffect, useRef } from 'react';
import { hasMouse } from '../has_mouse';

interface Focused {
  element: HTMLElement;
  isMarked: boolean;
  content: unknown;
  /** Whether keys lead the focus, beside a mouse that wasn't used since. A phone would show its keyboard again. */
  isByKeys: boolean;
  /** What it lies in, from the inside out, and where it was seen: it may go away. */
  around: Element[];
  place: DOMRect;
}

/**
 * What comes on top takes the focus, unless a field in it has it already; whatever had it before gets it back, unless
 * other content has come meanwhile. A screen reader then says the page's title. Without content, the layer is covered or
 * still loads. When a button goes away as it is pressed by a key, the focus goes on to what is nearest.
 */
export function useFocusOnTop(element: { current: HTMLElement | null }, content: unknown): void {
  const lastFocus = useRef<Focused | null>(null);
  useEffect(() => {
    const layer = element.current;
    if (!content || !layer) return;
    // The browser lays the page out to move the focus, which the next frame does anyway.
    const frame = requestAnimationFrame(() => {
      const title = layer.querySelector('h1');
      // A main page is only the part beside its drawer.
      const named = title?.closest<HTMLElement>('[tabindex="-1"]');
      if (named) named.ariaLabel = title!.textContent;
      if (layer.contains(document.activeElement)) return;
      const last = lastFocus.current;
      if (last?.content === content) focusAgain(last);
      // New, or what had it is gone.
      if (!layer.contains(document.activeElement)) (named ?? layer).focus({ preventScroll: true });
    });
    const changes = new MutationObserver((records) => {
      const last = lastFocus.current;
      if (!last || document.activeElement !== document.body) return;
      // A button that is busy can't keep the focus either.
      const isEnabled = records.some(({ type, target }) => type === 'attributes' && target === last.element);
      if (!last.element.isConnected || isEnabled) focusAgain(last);
    });
    // Only with keys: lists that are scrolled and answers that grow change the layer all the time.
    const follow = () => {
      if (!lastFocus.current?.isByKeys) changes.disconnect();
      else changes.observe(layer, { subtree: true, childList: true, attributeFilter: ['disabled'] });
    };
    const remember = ({ target }: FocusEvent) => {
      if (!(target instanceof HTMLElement)) return;
      const isMarked = target.matches(':focus-visible');
      const around: Element[] = [];
      for (let one: Element | null = target; one && one !== layer; one = one.parentElement) around.push(one);
      const place = target.getBoundingClientRect();
      const isByKeys = isMarked && hasMouse();
      lastFocus.current = { element: target, isMarked, content, isByKeys, around: [...around, layer], place };
      follow();
    };
    const forgetKeys = () => {
      if (lastFocus.current) lastFocus.current.isByKeys = false;
      follow();
    };
    follow();
    layer.addEventListener('focusin', remember);
    layer.addEventListener('pointerdown', forgetKeys, { capture: true });
    return () => {
      cancelAnimationFrame(frame);
      layer.removeEventListener('focusin', remember);
      layer.removeEventListener('pointerdown', forgetKeys, { capture: true });
      changes.disconnect();
    };
  }, [element, content]);
}

function focusAgain(last: Focused): void {
  const target = last.element.isConnected ? last.element : last.isByKeys && nearest(last);
  // After typing, the browser would mark a button that was only touched before.
  if (target) target.focus({ preventScroll: true, focusVisible: last.isMarked });
}

const controls = ':is(button, input, textarea, select):enabled, a[href], [tabindex="0"], [contenteditable="true"]';

/** What takes the place of something that has gone: the next button of the same row, list or page. */
function nearest({ around, place }: Focused): HTMLElement | undefined {
  const distance = (control: HTMLElement) => {
    const { x, y, width, height } = control.getBoundingClientRect();
    return Math.hypot(x + width / 2 - place.x - place.width / 2, y + height / 2 - place.y - place.height / 2);
  };
  for (const one of around) {
    if (!one.isConnected) continue;
    const found = [...one.querySelectorAll<HTMLElement>(controls)].filter(
      (control) => !control.closest('[inert]') && control.getClientRects().length > 0,
    );
    if (found.length > 0) return found.sort((a, b) => distance(a) - distance(b))[0];
  }
}
