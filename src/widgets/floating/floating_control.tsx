import { type CSSProperties, type PointerEvent, type ReactNode, useEffect, useRef } from 'react';
import type { UiPosition } from '@/core/ui_position_service';
import { ignoreSecondTap } from '../double_tap_guard';
import { isMenuKey } from '../press_handlers';
import styles from './floating_control.module.css';
import { useFloatingPlace } from './use_floating_place';

interface FloatingControlProps {
  /** Under this name the place is remembered. */
  name: string;
  /** The place before it was ever moved, as parts of the free width and height. */
  initial?: UiPosition;
  /** Distances from the edges of the screen, as in the style `inset`. */
  limits?: string;
  label: string;
  onTap?: () => void;
  onDoubleTap?: () => void;
  onLongPress?: () => void;
  children: ReactNode;
}

const longPressTime = 500;
const doubleTapTime = 500;
const lowerRight = { x: 1, y: 0.7 };

/** A control above all pages that can be moved anywhere within the screen, or within its limits. */
export function FloatingControl(props: FloatingControlProps) {
  const { name, initial = lowerRight, limits, label, children } = props;
  const isPressed = useRef(false);
  const timers = useRef({ longPress: 0, tap: 0 });
  const endPress = () => {
    isPressed.current = false;
    clearTimeout(timers.current.longPress);
  };
  const { area, release, handlers } = useFloatingPlace({ name, initial, onDragStart: endPress });

  useEffect(() => {
    const pending = timers.current;
    return () => {
      clearTimeout(pending.longPress);
      clearTimeout(pending.tap);
    };
  }, []);

  const onPointerDown = (event: PointerEvent<HTMLButtonElement>) => {
    handlers.onPointerDown(event);
    if (!event.isPrimary || event.button !== 0) return;
    endPress();
    isPressed.current = true;
    if (!props.onLongPress) return;
    timers.current.longPress = window.setTimeout(() => {
      isPressed.current = false;
      release();
      props.onLongPress?.();
    }, longPressTime);
  };
  const onPointerEnd = (event: PointerEvent) => {
    if (!event.isPrimary) return;
    release();
    const isTap = isPressed.current && event.type === 'pointerup';
    endPress();
    // The control may go away by this tap, and a long press have opened a dialog above it: the click would go there.
    ignoreSecondTap();
    if (isTap) tap();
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
    <div ref={area} className={styles.area} style={{ '--limits': limits } as CSSProperties}>
      <button
        type="button"
        className={styles.movable}
        aria-label={label}
        {...handlers}
        onPointerDown={onPointerDown}
        onPointerUp={onPointerEnd}
        onPointerCancel={onPointerEnd}
        onContextMenu={(event) => {
          event.preventDefault();
          if (isMenuKey(event)) props.onLongPress?.();
        }}
        onKeyDown={(event) => {
          if (event.key === 'Enter' || event.key === ' ') props.onTap?.();
        }}
      >
        {children}
      </button>
    </div>
  );
}
