/** The place in the text at a point of the screen. Firefox knows one way to ask, most phones only the other. */
export function caretAt(x: number, y: number): Range | null {
  if ('caretRangeFromPoint' in document) return document.caretRangeFromPoint(x, y);
  const place = (document as Document).caretPositionFromPoint(x, y);
  if (!place) return null;
  const caret = new Range();
  caret.setStart(place.offsetNode, place.offset);
  return caret;
}
