/*
 * Turns a downward touch drag at the top of a scrolling element into a refresh. Touch listeners on
 * the scroller measure the pull and pass it to the stylesheet as `--pulled`, without rendering;
 * React state changes only when a refresh begins or ends.
 */
import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import { log } from '@/base/log';
import styles from './pull_to_refresh.module.css';

/**
 * Both are compared with half the finger's way: 128 pixels of travel trigger a refresh, and beyond
 * 192 the indicator moves no further.
 */
const triggerDistance = 64;
const longestDistance = 96;

interface PullToRefreshProps {
  scroller: RefObject<HTMLElement | null>;
  onRefresh: () => Promise<void>;
  children: ReactNode;
}

/** Pulling a list down from its top asks for fresh rows. */
export function PullToRefresh({ scroller, onRefresh, children }: PullToRefreshProps) {
  const indicator = useRef<HTMLDivElement>(null);
  const [isRefreshing, setRefreshing] = useState(false);
  const refresh = useRef(onRefresh);
  // The listeners read the newest callback from here, so a new `onRefresh` doesn't detach them in
  // the middle of a pull.
  refresh.current = onRefresh;

  useEffect(() => {
    const element = scroller.current!;
    const { style } = indicator.current!;
    // Null while no pull can begin or go on.
    let startY: number | null = null;
    let distance = 0;
    const show = (value: number) => {
      distance = value;
      style.setProperty('--pulled', `${value}px`);
    };
    const letGo = () => {
      startY = null;
      show(0);
    };
    const onStart = ({ touches }: TouchEvent) => {
      // Two fingers pull nothing.
      if (touches.length > 1) letGo();
      else startY = element.scrollTop <= 0 ? touches[0]!.clientY : null;
    };
    const onMove = (event: TouchEvent) => {
      if (startY === null) return;
      const pulled = event.touches[0]!.clientY - startY;
      if (pulled <= 0 && distance === 0) {
        // The finger went up and the list scrolled, so coming back down in the same touch scrolls
        // too and doesn't pull.
        if (element.scrollTop > 0) startY = null;
        return;
      }
      // Keeps the browser from scrolling along. A scroll already under way can't be cancelled.
      if (event.cancelable) event.preventDefault();
      show(Math.min(longestDistance, Math.max(0, pulled / 2)));
    };
    const onEnd = async () => {
      // Read before `letGo` sets the distance back to 0.
      const isFarEnough = distance >= triggerDistance;
      letGo();
      if (!isFarEnough) return;
      setRefreshing(true);
      try {
        await refresh.current();
      } catch (error) {
        log('❌ 刷新失败: ', error);
      } finally {
        setRefreshing(false);
      }
    };
    element.addEventListener('touchstart', onStart, { passive: true });
    // `preventDefault` works only in a listener that isn't passive.
    element.addEventListener('touchmove', onMove, { passive: false });
    element.addEventListener('touchend', onEnd);
    // What the system breaks off was no pull.
    element.addEventListener('touchcancel', letGo);
    return () => {
      element.removeEventListener('touchstart', onStart);
      element.removeEventListener('touchmove', onMove);
      element.removeEventListener('touchend', onEnd);
      element.removeEventListener('touchcancel', letGo);
    };
  }, [scroller]);

  return (
    <>
      <div ref={indicator} className={`${styles.indicator} ${isRefreshing ? styles.refreshing : ''}`}>
        {isRefreshing ? <span role="progressbar" aria-label="刷新中" /> : <span />}
      </div>
      {children}
    </>
  );
}
