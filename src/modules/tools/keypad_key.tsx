import type { ReactNode } from 'react';
import { registry } from '@/core/registry';
import { type HapticStrength, Haptics } from '@/platform/haptics';
import { wasMeantForClosed } from '@/widgets/double_tap_guard';
import styles from './keypad_key.module.css';

interface KeypadKeyProps {
  /** For screen readers, where the label is only a sign. */
  name?: string;
  className?: string;
  haptic?: HapticStrength;
  /** The keys of a keyboard that press it, see `useTyping`. */
  typed?: string;
  onPress: () => void;
  children: ReactNode;
}

/** The key that is being touched. */
let held: { key: Element; pointerId: number; press: () => void } | null = null;

function endTouch(counts: boolean): void {
  const press = counts && held?.key.isConnected ? held.press : null;
  held = null;
  press?.();
}

/**
 * A key for quick thumbs: where two fingers overlap, the browser sends neither of them a click. A touch counts when the
 * finger is lifted on the key, or as soon as the next key is touched, so that the thumbs keep their order. A click without
 * a finger is that of a keyboard or a screen reader.
 */
export function KeypadKey({ name, className = '', haptic, typed, onPress, children }: KeypadKeyProps) {
  const press = () => {
    if (haptic) registry.find(Haptics).tap(haptic);
    onPress();
  };
  return (
    <button
      type="button"
      className={`${styles.key} ${className}`}
      aria-label={name}
      data-typed={typed}
      onPointerDown={(event) => {
        if (event.button !== 0) return;
        endTouch(true);
        if (event.pointerType !== 'mouse' && wasMeantForClosed(event)) return;
        const { currentTarget: key, pointerId } = event;
        key.setPointerCapture(pointerId);
        held = { key, pointerId, press };
      }}
      onPointerUp={({ currentTarget: key, pointerId, clientX, clientY }) => {
        if (pointerId === held?.pointerId) endTouch(key.contains(document.elementFromPoint(clientX, clientY)));
      }}
      onPointerCancel={({ pointerId }) => {
        if (pointerId === held?.pointerId) endTouch(false);
      }}
      onClick={(event) => event.detail === 0 && press()}
      onContextMenu={(event) => event.preventDefault()}
    >
      {children}
    </button>
  );
}
