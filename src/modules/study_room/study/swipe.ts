import { type PointerEvent, useRef } from 'react';

/** Pixels a second. */
const swipeSpeed = 300;
/** A tap trembles, too. */
const tremor = 18;
/** How much of a movement tells its speed at the end, in milliseconds. */
const lastMoment = 100;

/** Handlers that hear of a quick swipe to either side. The element needs `touch-action: pan-y`. */
export function useSwipe(onSwipe: () => void) {
  const trail = useRef<PointerEvent[]>([]);
  const follow = (event: PointerEvent) => {
    trail.current = [...trail.current.filter(({ timeStamp }) => event.timeStamp - timeStamp < lastMoment), event];
  };
  return {
    onPointerDown: (event: PointerEvent) => {
      // A mouse that is drawn across a text selects it, such as the room's number. Two fingers swipe nothing.
      trail.current = event.pointerType === 'mouse' || !event.isPrimary ? [] : [event];
    },
    onPointerMove: (event: PointerEvent) => {
      if (trail.current.length > 0) follow(event);
    },
    onPointerUp: (event: PointerEvent) => {
      follow(event);
      const [start] = trail.current as [PointerEvent];
      trail.current = [];
      const across = Math.abs(event.clientX - start.clientX);
      const seconds = (event.timeStamp - start.timeStamp) / 1000;
      const isSideways = across > Math.max(tremor, Math.abs(event.clientY - start.clientY));
      if (isSideways && across > swipeSpeed * seconds) onSwipe();
    },
    // The page scrolls, or something above it has taken the finger.
    onPointerCancel: () => {
      trail.current = [];
    },
  };
}
