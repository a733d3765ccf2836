import type { KeyboardEvent, MouseEvent, PointerEvent } from 'react';
import { pointerTypeOf } from '@/platform/pointer_type';

const longPressTime = 500;
const tolerance = 10;

type LongPressHandler = (start: MouseEvent) => void;

interface Press {
  readonly start: PointerEvent;
  readonly timer: ReturnType<typeof setTimeout>;
  readonly onLongPress: LongPressHandler;
}

/** Only one finger presses at a time, so rows of a long list need no state of their own. */
let press: Press | null = null;
/** The click that follows a long press belongs to it. Most phones send none. */
let wasLong = false;
const clickDelay = 300;
const forget = () => {
  wasLong = false;
};

function end(): void {
  if (press) clearTimeout(press.timer);
  press = null;
}

function release(): void {
  end();
  if (wasLong) setTimeout(forget, clickDelay);
}

function complete(): void {
  const { start, onLongPress } = press!;
  end();
  wasLong = true;
  onLongPress(start);
}

/** The keyboard has a key for what a long press does. Its event comes from no button of a mouse, and from no finger. */
export const isMenuKey = ({ nativeEvent }: MouseEvent): boolean =>
  nativeEvent.button === -1 && pointerTypeOf(nativeEvent) !== 'touch';

/**
 * Handlers for something that can be tapped and pressed long. Scrolling away ends the press. The long press tells how it
 * began: where a menu opens, and what was touched.
 */
export function pressHandlers(onTap: (event: MouseEvent) => void, onLongPress: LongPressHandler) {
  return {
    onPointerDown(event: PointerEvent) {
      end();
      forget();
      if (event.button !== 0) return;
      press = { start: event, timer: setTimeout(complete, longPressTime), onLongPress };
    },
    onPointerMove(event: PointerEvent) {
      if (!press) return;
      const { clientX, clientY } = press.start;
      if (Math.hypot(event.clientX - clientX, event.clientY - clientY) > tolerance) end();
    },
    onPointerUp: release,
    onPointerCancel: release,
    onPointerLeave: end,
    /** Of a finger it means the same, and may come a little earlier. A mouse has its second button for it. */
    onContextMenu(event: MouseEvent) {
      const isWanted = isMenuKey(event) || pointerTypeOf(event.nativeEvent) === 'mouse';
      if (press || wasLong || isWanted) event.preventDefault();
      if (press) complete();
      else if (isWanted) onLongPress(event);
    },
    onClick(event: MouseEvent) {
      if (!wasLong) onTap(event);
      forget();
    },
    onKeyDown: forget,
  };
}

/** For a text that can be tapped, but is part of a longer one or too long itself to be a button. */
export const pressedByKeys = {
  role: 'button',
  tabIndex: 0,
  onKeyDown(event: KeyboardEvent<HTMLElement>) {
    if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
    event.preventDefault();
    event.currentTarget.click();
  },
};
