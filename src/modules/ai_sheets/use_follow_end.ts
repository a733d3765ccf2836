import { type RefObject, useCallback, useEffect, useRef } from 'react';
import { navigator } from '@/core/navigator';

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

  const frame = useRef(0);
  /** The browser's own smooth scrolling starts anew with each line, so it would fall behind a fast answer. */
  const glide = useCallback(() => {
    cancelAnimationFrame(frame.current);
    const element = scroller.current;
    if (!element || held.current || !isFollowing.current) return;
    const rest = distanceToEnd(element);
    if (rest < 1) return;
    element.scrollTop += navigator.isStill ? rest : Math.max(1, rest / 6, rest - element.clientHeight);
    frame.current = requestAnimationFrame(glide);
  }, []);

  useEffect(() => {
    const element = scroller.current!;
    /** 0 while the element is not on the screen. */
    let height = 0;
    const placeOfEnd = () => ({
      top: element.scrollTop,
      toEnd: distanceToEnd(element),
      contentHeight: element.scrollHeight,
    });
    let before = placeOfEnd();
    /** Whether a finger, a wheel or a key moves it. */
    let isMoved = false;
    const onScroll = () => {
      const now = placeOfEnd();
      const { top, toEnd } = now;
      // Formulas that are drawn late shrink and grow, which moves the place too. A phone that is turned moves everything.
      const isTurned = element.clientHeight !== height;
      const isByStudent = !isTurned && (isMoved || now.contentHeight === before.contentHeight);
      if (isByStudent && top < before.top && toEnd > Math.max(4, before.toEnd)) isFollowing.current = false;
      else if (toEnd < 32) isFollowing.current = true;
      before = now;
    };
    const begin = () => {
      isMoved = true;
    };
    const end = () => {
      isMoved = false;
    };
    // Whoever drags the scrollbar presses on nothing within.
    const onPress = ({ target }: Event) => target === element && begin();
    const observer = new ResizeObserver(() => {
      const earlierHeight = height;
      height = element.clientHeight;
      if (held.current || !isFollowing.current) return;
      // A keyboard lifts the end at once, and the browser lets it down again; only what has grown glides in.
      element.scrollTop += earlierHeight === 0 ? distanceToEnd(element) : Math.max(0, earlierHeight - height);
      before = placeOfEnd();
      glide();
    });
    observer.observe(element);
    observer.observe(element.firstElementChild!);
    // Pulling the text down must not pull the sheet down with it: the answer would be lost.
    const keepSheet = (event: TouchEvent) => event.stopPropagation();
    const listeners = new AbortController();
    const listen = (name: string, listener: (event: never) => void) =>
      element.addEventListener(name, listener as EventListener, { passive: true, signal: listeners.signal });
    listen('scroll', onScroll);
    listen('scrollend', end);
    listen('touchstart', keepSheet);
    listen('pointerdown', onPress);
    for (const name of ['touchmove', 'wheel', 'keydown']) listen(name, begin);
    return () => {
      cancelAnimationFrame(frame.current);
      observer.disconnect();
      listeners.abort();
    };
  }, [glide]);

  const follow = useCallback(() => {
    isFollowing.current = true;
    glide();
  }, [glide]);
  return { scroller, follow };
}

const distanceToEnd = (element: HTMLElement) => element.scrollHeight - element.clientHeight - element.scrollTop;
