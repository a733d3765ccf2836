import { type RefObject, useEffect } from 'react';

/** What has its own use for such a key. */
const fields = 'input, textarea, select, [contenteditable="true"]';

/**
 * Lets a keyboard type on the keys of a keypad, wherever the focus stands. Each says itself what types it:
 * `<KeypadKey typed="Enter =">`.
 */
export function useTyping(keypad: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    let isTyping = false;
    const endTyping = () => {
      isTyping = false;
    };
    const type = (event: KeyboardEvent) => {
      const { key, target } = event;
      if (event.defaultPrevented || event.ctrlKey || event.altKey || event.metaKey) return;
      if (
        (target as Element).closest(fields) ||
        !keypad.current?.checkVisibility() ||
        keypad.current.closest('[inert]')
      )
        return;
      // Enter presses the button with the focus, unless something was typed since the focus came there.
      if (key === 'Enter' && !isTyping) return;
      const pressed = keypad.current.querySelector<HTMLElement>(`[data-typed~="${CSS.escape(key)}"]`);
      if (!pressed) return;
      event.preventDefault();
      isTyping = true;
      pressed.click();
    };
    document.addEventListener('keydown', type);
    document.addEventListener('focusin', endTyping);
    return () => {
      document.removeEventListener('keydown', type);
      document.removeEventListener('focusin', endTyping);
    };
  }, [keypad]);
}
