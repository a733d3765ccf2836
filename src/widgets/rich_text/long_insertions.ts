import type Quill from 'quill/core.js';
import Delta, { type Op } from 'quill-delta';

/** From here on it is the faster way. */
const isLong = (pieces: readonly Op[]) =>
  pieces.length > 50 || pieces.some(({ insert }) => typeof insert === 'string' && /(?:\n[^\n]*){50}/.test(insert));

/**
 * For each piece of a change the editor looks for its place from the first line on, and a page of a thousand lines takes
 * it seconds. What goes in at one place is taken in whole, as a document is when it is opened.
 */
export function takeInWhole({ editor }: Quill): void {
  const applyPieces = editor.applyDelta.bind(editor);
  editor.applyDelta = (change) => {
    const [first, ...others] = change.ops;
    const start = typeof first?.retain === 'number' && !first.attributes ? first.retain : 0;
    const ops = start > 0 ? others : change.ops;
    const end = ops.findIndex(({ insert }) => insert === undefined);
    const pieces = end < 0 ? ops : ops.slice(0, end);
    if (!isLong(pieces)) return applyPieces(change);
    // What the browser has just typed comes first.
    editor.scroll.update();
    const content = new Delta(pieces);
    const inserted = editor.insertContents(start, content);
    if (pieces.length === ops.length) return inserted;
    const rest = new Delta().retain(start + content.length()).concat(new Delta(ops.slice(pieces.length)));
    return inserted.compose(applyPieces(rest));
  };
}
