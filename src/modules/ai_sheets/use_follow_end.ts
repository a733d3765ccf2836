import { type RefObject, useEffect, useRef } from 'react';

/**
 * Keeps the end of a growing text in sight. A student who scrolls up to read is left alone until they are back at the
 * end.
 */
export function useFollowEnd(length: number, isComplete: boolean): RefObject<HTMLDivElement | null> {
  const scroller = useRef<HTMLDivElement>(null);
  const isFollowing = useRef(true);
  const followed = useRef(0);

  useEffect(() => {
    const element = scroller.current!;
    let before = 0;
    const onScroll = () => {
      const { scrollTop, scrollHeight, clientHeight } = element;
      if (scrollTop < before) isFollowing.current = false;
      if (scrollHeight - clientHeight - scrollTop < 32) isFollowing.current = true;
      before = scrollTop;
    };
    // Pulling the text down must not pull the sheet down with it: the answer would be lost.
    const keepSheet = (event: TouchEvent) => event.stopPropagation();
    element.addEventListener('scroll', onScroll, { passive: true });
    element.addEventListener('touchstart', keepSheet, { passive: true });
    return () => {
      element.removeEventListener('scroll', onScroll);
      element.removeEventListener('touchstart', keepSheet);
    };
  }, []);

  useEffect(() => {
    // A few characters rarely make a new line.
    if (!isFollowing.current || (length - followed.current <= 20 && !isComplete)) return;
    followed.current = length;
    scroller.current!.scrollTo({ top: scroller.current!.scrollHeight, behavior: 'smooth' });
  }, [length, isComplete]);

  return scroller;
}
