/*
 * Checks that `caretAt` finds the same place through either browser interface, by repeating the
 * same lookups after the first is removed from `Document.prototype`.
 */
import { afterEach, expect, test } from 'vitest';
import { caretAt } from './caret';

afterEach(() => {
  document.body.replaceChildren();
});

test('every browser finds the character under a finger', () => {
  document.body.innerHTML = '<p style="font: 20px/40px monospace">abcdef</p>';
  const text = document.querySelector('p')!.firstChild!;
  const third = new Range();
  third.setStart(text, 2);
  third.setEnd(text, 3);
  const { left, top } = third.getBoundingClientRect();
  const places = () => {
    // One pixel inside "c" the nearest gap is before it, at offset 2. The negative point lies
    // outside the window.
    const caret = caretAt(left + 1, top + 5);
    return [caret?.startContainer, caret?.startOffset, caretAt(-5, -5)];
  };
  expect(places()).toEqual([text, 2, null]);
  const { caretRangeFromPoint } = Document.prototype;
  Reflect.deleteProperty(Document.prototype, 'caretRangeFromPoint');
  try {
    expect(places()).toEqual([text, 2, null]);
  } finally {
    Document.prototype.caretRangeFromPoint = caretRangeFromPoint;
  }
});
