import type { KeyboardEvent } from 'react';
import { isForWord } from '@/platform/composed_word';
import { hasMouse } from './has_mouse';

/**
 * For a field of several lines that is sent: with a mouse, Enter sends, and Shift+Enter begins a line. On a phone Enter
 * begins one, since its keyboard knows no other way.
 */
export const submitOnEnter = (submit: () => void) => (event: KeyboardEvent) => {
  // Enter that picks a pinyin candidate submits nothing.
  if (event.key !== 'Enter' || event.shiftKey || isForWord(event.nativeEvent) || !hasMouse()) return;
  event.preventDefault();
  if (!event.repeat) submit();
};
