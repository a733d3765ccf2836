import { type RefObject, useEffect, useEffectEvent } from 'react';
import { isForWord } from '@/platform/composed_word';

/**
 * Hears of a key wherever the focus stands, also on nothing, unless something else covers the element. Who takes the key
 * prevents its default, and nobody else acts on it.
 */
export function useKey(
  element: RefObject<HTMLElement | null>,
  key: 'Enter' | 'Escape',
  onPress: (event: KeyboardEvent) => void,
): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    // A key that ends a word, or is still held since the last page, was not meant.
    if (event.key !== key || isForWord(event) || event.repeat || event.defaultPrevented) return;
    if (element.current?.closest('[inert]') === null) onPress(event);
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => press(event);
    document.addEventListener('keydown', listener);
    return () => document.removeEventListener('keydown', listener);
  }, []);
}
