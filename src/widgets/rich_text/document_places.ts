import type Quill from 'quill/core.js';
import { caretAt } from '@/platform/caret';

/** The place in the document that the editor shows at a point of the screen; its end when there is none. */
export function documentIndexAt(quill: Quill, x: number, y: number): number {
  const caret = caretAt(x, y);
  const place = caret && quill.selection.normalizeNative(caret);
  return place ? quill.selection.normalizedToRange(place).index : quill.getLength() - 1;
}
