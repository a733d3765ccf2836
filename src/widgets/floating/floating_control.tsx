import { type PointerEvent, type ReactNode, useEffect, useLayoutEffect, useRef } from 'react';
import { UiPositionService } from '@/core/ui_position_service';
import { useService } from '../navigation/page_context';
import styles from './floating_control.module.css';

interface FloatingControlProps {
  /** Under this name the place is remembered. */
  name: string;
  /** The place before it was ever moved, as parts of the free width and height. */
  initial?: { x: number; y: number };
  label: string;
  onTap?: () => void;
  onDoubleTap?: () => void;
  onLongPress?: () => void;
  children: ReactNode;
}

const longPressTime = 500;
const doubleTapTime = 280;
const dragDistance = 8;
const margin = 8;

/**
 * A control above all pages that can be moved anywhere within the screen. Its place is kept in parts of the free
 * space, so that it is still in sight on a turned screen.
 */
export function FloatingControl(props: FloatingControlProps) {
  const { name, initial = { x: 1, y: 0.7 }, label, children } = props;
  const positions = useService(UiPositionService);
  const element = useRef<HTMLButtonElement>(null);
  const place = useRef(initial);
  const gesture = useRef({
    state: 'idle' as 'idle' | 'pressed' | 'dragging' | 'done',
    startX: 0,
    startY: 0,
    grabX: 0,
    grabY: 0,
  });
  const timers = useRef({ longPress: 0, tap: 0 });

  const free = () => {
    const { offsetWidth, offsetHeight } = element.current!;
    return {
      width: window.innerWidth - offsetWidth - 2 * margin,
      height: window.innerHeight - offsetHeight - 2 * margin,
    };
  };
  const apply = useRef(() => {
    const { width, height } = free();
    const x = margin + Math.max(0, width) * place.current.x;
    const y = margin + Math.max(0, height) * place.current.y;
    element.current!.style.translate = `${x}px ${y}px`;
  });

  useLayoutEffect(() => {
    const stored = positions.read(name);
    if (stored) place.current = { x: clamp(stored.x), y: clamp(stored.y) };
    const update = apply.current;
    update();
    window.addEventListener('resize', update);
    return () => window.removeEventListener('resize', update);
  }, [name, positions]);
  useEffect(() => {
    const pending = timers.current;
    return () => {
      clearTimeout(pending.longPress);
      clearTimeout(pending.tap);
    };
  }, []);

  const onPointerDown = (event: PointerEvent<HTMLButtonElement>) => {
    if (!event.isPrimary || event.button !== 0) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    const box = event.currentTarget.getBoundingClientRect();
    gesture.current = {
      state: 'pressed',
      startX: event.clientX,
      startY: event.clientY,
      grabX: event.clientX - box.left,
      grabY: event.clientY - box.top,
    };
    clearTimeout(timers.current.longPress);
    if (!props.onLongPress) return;
    timers.current.longPress = window.setTimeout(() => {
      gesture.current.state = 'done';
      props.onLongPress?.();
    }, longPressTime);
  };
  const onPointerMove = (event: PointerEvent) => {
    const current = gesture.current;
    if (current.state === 'pressed') {
      if (Math.hypot(event.clientX - current.startX, event.clientY - current.startY) < dragDistance) return;
      clearTimeout(timers.current.longPress);
      current.state = 'dragging';
    }
    if (current.state !== 'dragging') return;
    const { width, height } = free();
    place.current = {
      x: clamp((event.clientX - current.grabX - margin) / Math.max(1, width)),
      y: clamp((event.clientY - current.grabY - margin) / Math.max(1, height)),
    };
    apply.current();
  };
  const onPointerEnd = (event: PointerEvent) => {
    const { state } = gesture.current;
    gesture.current.state = 'idle';
    clearTimeout(timers.current.longPress);
    if (state === 'dragging') positions.write(name, place.current);
    if (state === 'pressed' && event.type === 'pointerup') tap();
  };
  /** A tap waits for a second one only where that would mean something else. */
  const tap = () => {
    if (!props.onDoubleTap) {
      props.onTap?.();
    } else if (timers.current.tap) {
      clearTimeout(timers.current.tap);
      timers.current.tap = 0;
      props.onDoubleTap();
    } else {
      timers.current.tap = window.setTimeout(() => {
        timers.current.tap = 0;
        props.onTap?.();
      }, doubleTapTime);
    }
  };

  return (
    <button
      type="button"
      ref={element}
      className={styles.control}
      aria-label={label}
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onPointerUp={onPointerEnd}
      onPointerCancel={onPointerEnd}
      onContextMenu={(event) => event.preventDefault()}
      onKeyDown={(event) => {
        if (event.key === 'Enter' || event.key === ' ') props.onTap?.();
      }}
    >
      {children}
    </button>
  );
}

const clamp = (part: number) => Math.min(1, Math.max(0, part));
