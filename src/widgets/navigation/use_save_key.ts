import { useEffect } from 'react';

/** What Ctrl+S presses, wherever the focus stands: `<Button {...savedByKey}>`. */
export const savedByKey = { 'aria-keyshortcuts': 'Control+S' };

/** Lets the keyboard save what is being written. Without such a button in sight the key stays the browser's. */
export function useSaveKey(): void {
  useEffect(() => {
    const save = (event: KeyboardEvent) => {
      // What a browser fills into a field comes as an event without a key.
      if (!/^s$/i.test(event.key) || !(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey) return;
      const buttons = [...document.querySelectorAll<HTMLElement>('[aria-keyshortcuts="Control+S"]')];
      const button = buttons.findLast((one) => !one.closest('[inert]'));
      if (!button) return;
      event.preventDefault();
      if (!event.isComposing && !event.repeat) button.click();
    };
    document.addEventListener('keydown', save);
    return () => document.removeEventListener('keydown', save);
  }, []);
}
