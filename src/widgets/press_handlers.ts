import type { MouseEvent, PointerEvent } from 'react';

const longPressTime = 500;
const tolerance = 10;

type LongPressHandler = (start: PointerEvent) => void;

interface Press {
  readonly start: PointerEvent;
  readonly timer: ReturnType<typeof setTimeout>;
  readonly onLongPress: LongPressHandler;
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
  const { start, onLongPress } = press!;
  end();
  wasLong = true;
  onLongPress(start);
}

/**
 * Handlers for something that can be tapped and pressed long. Scrolling away ends the press. The long press tells how it
 * began: where a menu opens, and what was touched.
 */
export function pressHandlers(onTap: (event: MouseEvent) => void, onLongPress: LongPressHandler) {
  return {
    onPointerDown(event: PointerEvent) {
      end();
      wasLong = false;
      if (event.button !== 0) return;
      press = { start: event, timer: setTimeout(complete, longPressTime), onLongPress };
    },
    onPointerMove(event: PointerEvent) {
      if (!press) return;
      const { clientX, clientY } = press.start;
      if (Math.hypot(event.clientX - clientX, event.clientY - clientY) > tolerance) end();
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
