import type { ReactNode } from 'react';
import { registry } from '@/core/registry';
import { type HapticStrength, Haptics } from '@/platform/haptics';
import styles from './keypad_key.module.css';

interface KeypadKeyProps {
  /** For screen readers, where the label is only a sign. */
  name?: string;
  className?: string;
  haptic?: HapticStrength;
  onPress: () => void;
  children: ReactNode;
}

/**
 * A key for quick thumbs. It acts when it is touched: where two fingers overlap, the browser sends neither of them a
 * click. One that comes without a finger is that of a keyboard or a screen reader.
 */
export function KeypadKey({ name, className = '', haptic, onPress, children }: KeypadKeyProps) {
  const press = () => {
    if (haptic) registry.find(Haptics).tap(haptic);
    onPress();
  };
  return (
    <button
      type="button"
      className={`${styles.key} ${className}`}
      aria-label={name}
      onPointerDown={(event) => event.button === 0 && press()}
      onClick={(event) => event.detail === 0 && press()}
      onContextMenu={(event) => event.preventDefault()}
    >
      {children}
    </button>
  );
}
