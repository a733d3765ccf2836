import type { MouseEvent, PointerEvent } from 'react';

const longPressTime = 500;
const tolerance = 10;

interface Press {
  readonly x: number;
  readonly y: number;
  readonly timer: ReturnType<typeof setTimeout>;
  readonly onLongPress: () => void;
}

/** Only one finger presses at a time, so rows of a long list need no state of their own. */
let press: Press | null = null;
/** The click that follows a long press belongs to it. */
let wasLong = false;

function end(): void {
  if (press) clearTimeout(press.timer);
  press = null;
}

function complete(): void {
  const { onLongPress } = press!;
  end();
  wasLong = true;
  onLongPress();
}

/** Handlers for something that can be tapped and pressed long. Scrolling away ends the press. */
export function pressHandlers(onTap: (event: MouseEvent) => void, onLongPress: () => void) {
  return {
    onPointerDown(event: PointerEvent) {
      end();
      wasLong = false;
      if (event.button !== 0) return;
      press = { x: event.clientX, y: event.clientY, timer: setTimeout(complete, longPressTime), onLongPress };
    },
    onPointerMove(event: PointerEvent) {
      if (press && Math.hypot(event.clientX - press.x, event.clientY - press.y) > tolerance) end();
    },
    onPointerUp: end,
    onPointerCancel: end,
    onPointerLeave: end,
    /** Of a finger it means the same, and may come a little earlier. */
    onContextMenu(event: MouseEvent) {
      if (press || wasLong) event.preventDefault();
      if (press) complete();
    },
    onClick(event: MouseEvent) {
      if (!wasLong) onTap(event);
      wasLong = false;
    },
  };
}
