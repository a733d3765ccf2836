import { type RefObject, useCallback, useEffect, useRef } from 'react';

/** Pages and sheets come in with a movement of their own, and what they show settles meanwhile. */
const entranceTime = 500;

interface FollowedEnd {
  /** For the element that scrolls. It holds one element, with all that grows. */
  scroller: RefObject<HTMLDivElement | null>;
  /** Goes to the end and stays with it, wherever the student is. */
  follow: () => void;
}

/**
 * Keeps the end of a growing content in sight, also when a keyboard takes a part of the screen. A student who scrolls up
 * to read is left alone until they are back at the end; so is one who picks something, while the end `isHeld`.
 */
export function useFollowEnd({ isHeld = false } = {}): FollowedEnd {
  const scroller = useRef<HTMLDivElement>(null);
  const isFollowing = useRef(true);
  const held = useRef(isHeld);
  held.current = isHeld;

  useEffect(() => {
    const element = scroller.current!;
    const begin = performance.now();
    let before = { top: element.scrollTop, toEnd: 0 };
    const onScroll = () => {
      const top = element.scrollTop;
      const toEnd = element.scrollHeight - element.clientHeight - top;
      // Content that shrinks above moves the place too, but not away from the end.
      if (top < before.top && toEnd > Math.max(4, before.toEnd)) isFollowing.current = false;
      else if (toEnd < 32) isFollowing.current = true;
      before = { top, toEnd };
    };
    const observer = new ResizeObserver((changes) => {
      if (held.current || !isFollowing.current) return;
      const isScreenChange = changes.some(({ target }) => target === element);
      const isStill = isScreenChange || performance.now() - begin < entranceTime;
      element.scrollTo({ top: element.scrollHeight, behavior: isStill ? 'instant' : 'smooth' });
    });
    observer.observe(element);
    observer.observe(element.firstElementChild!);
    // Pulling the text down must not pull the sheet down with it: the answer would be lost.
    const keepSheet = (event: TouchEvent) => event.stopPropagation();
    element.addEventListener('scroll', onScroll, { passive: true });
    element.addEventListener('touchstart', keepSheet, { passive: true });
    return () => {
      observer.disconnect();
      element.removeEventListener('scroll', onScroll);
      element.removeEventListener('touchstart', keepSheet);
    };
  }, []);

  const follow = useCallback(() => {
    isFollowing.current = true;
    scroller.current?.scrollTo({ top: scroller.current.scrollHeight, behavior: 'smooth' });
  }, []);
  return { scroller, follow };
}
