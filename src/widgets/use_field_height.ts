import { type RefObject, useLayoutEffect } from 'react';

const growsByItself = () => CSS.supports('field-sizing', 'content');

/** Makes a field as high as its text, as `field-sizing: content` in its style sheet does in Chromium and new versions of Safari. */
export function useFieldHeight(field: RefObject<HTMLTextAreaElement | null>): void {
  // A text that the application puts in comes with a new drawing.
  useLayoutEffect(() => {
    if (!growsByItself()) setHeight(field.current!);
  });
  useLayoutEffect(() => {
    if (growsByItself()) return;
    const element = field.current!;
    const follow = () => setHeight(element);
    element.addEventListener('input', follow);
    window.addEventListener('resize', follow);
    return () => {
      element.removeEventListener('input', follow);
      window.removeEventListener('resize', follow);
    };
  }, [field]);
}

function setHeight(field: HTMLTextAreaElement): void {
  const around = field.parentElement!;
  // Otherwise the page would be shorter for a moment, and lose its place.
  around.style.minHeight = `${around.offsetHeight}px`;
  field.style.height = 'auto';
  const borders = field.offsetHeight - field.clientHeight;
  field.style.height = `${field.scrollHeight + borders}px`;
  around.style.minHeight = '';
}
