import Embed from 'quill/blots/embed.js';
import Quill from 'quill/core.js';
import { deleteRange } from 'quill/modules/keyboard.js';
import { isPastedText } from './pasted_content';

/** Keeps the browser, which writes into the page by itself, to the places where the editor finds what was written. */
export function guideInput(quill: Quill): void {
  quill.root.addEventListener('click', (tap) => leaveSigns(quill, tap));
  quill.root.addEventListener('focus', () => returnToCursor(quill));
  quill.root.addEventListener('beforeinput', ({ inputType }) => {
    if (inputType === 'insertCompositionText') replaceSelection(quill);
  });
  quill.root.addEventListener('beforeinput', (event) => refuseWhileCovered(quill, event), { capture: true });
  // Before the editor, which leaves such a text to the browser.
  quill.root.addEventListener('beforeinput', (event) => pasteFromKeyboard(quill, event), { capture: true });
}

/** After a field elsewhere had the focus, the browser puts the cursor at the beginning. A tap moves it a moment later. */
function returnToCursor(quill: Quill): void {
  // A word that is just being ended has moved it on already.
  if (!quill.composition.isComposing) quill.setSelection(quill.selection.savedRange, 'silent');
}

/** A tap on a formula puts the cursor into it, and one on the sign of a list item before that. */
function leaveSigns(quill: Quill, { target, clientX }: MouseEvent): void {
  const range = quill.getSelection();
  if (range?.length !== 0 || quill.composition.isComposing) return;
  let { index } = range;
  const tapped = Quill.find(target as Node, true);
  if (tapped instanceof Embed) {
    const { left, width } = tapped.contentNode.getBoundingClientRect();
    index = quill.getIndex(tapped) + (clientX > left + width / 2 ? 1 : 0);
  }
  quill.setSelection(index, 'silent');
}

/** A field above that has nothing to undo any more hands the key on to whatever was written in before. */
function refuseWhileCovered({ root }: Quill, event: InputEvent): void {
  if (!event.inputType.startsWith('history') || !root.closest('[inert]')) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/**
 * Keyboards have a clipboard of their own, and type what it holds. Of several lines the browser makes elements that the
 * editor doesn't know, and the cursor is lost among them.
 */
function pasteFromKeyboard(quill: Quill, event: InputEvent): void {
  const { inputType, data, isComposing } = event;
  if (inputType !== 'insertText' || !data || data.length < 2 || isComposing) return;
  const range = quill.getSelection();
  if (!range || !isPastedText(data)) return;
  event.preventDefault();
  quill.clipboard.onPaste(range, { text: data });
}

/**
 * The first letter of a word takes the place of the selection. On Android the editor leaves that to the browser, which
 * does it well only within one text; there it also replaces what has been composed so far.
 */
function replaceSelection(quill: Quill): void {
  const { anchorNode, focusNode } = document.getSelection()!;
  if (anchorNode === focusNode && anchorNode instanceof Text) return;
  const range = quill.getSelection()!;
  quill.scroll.batchEnd();
  if (range.length > 0) deleteRange({ quill, range });
  else quill.setSelection(range, 'silent');
  quill.scroll.batchStart();
}
