/** What touched the page last: "touch", "mouse" or "pen". */
let last = '';
const follow = ({ pointerType }: PointerEvent) => {
  last = pointerType;
};
if (typeof document !== 'undefined') document.addEventListener('pointerdown', follow, { capture: true, passive: true });

/** What a click or the wish for a menu came from; "" for a key. Safari 17 and Firefox 128 tell it only of the touch before. */
export function pointerTypeOf(event: MouseEvent): string {
  const isKey = event.type === 'click' && event.detail === 0;
  return (event as Partial<PointerEvent>).pointerType ?? (isKey ? '' : last);
}
