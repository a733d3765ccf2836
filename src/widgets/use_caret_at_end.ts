import { type RefObject, useEffect, useRef } from 'react';

/** For a field that opens with a text in it: the student writes on behind it, not before it. */
export function useCaretAtEnd(): RefObject<HTMLTextAreaElement | null> {
  const field = useRef<HTMLTextAreaElement>(null);
  useEffect(() => {
    const { length } = field.current!.value;
    field.current!.setSelectionRange(length, length);
  }, []);
  return field;
}
