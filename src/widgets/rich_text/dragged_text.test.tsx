/*
 * Drags selections with the mouse in a browser, and checks the document, the selection and the
 * undo history afterwards. Each test opens its own editor into the shared `quill`, which `drag`,
 * `placeOf` and `text` read, so it must be set before they are called.
 */
import type Quill from 'quill/core.js';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { richTextToModelText } from '@/models/rich_text';
import { openEditor } from '@/testing/open_editor';
import { readDocument } from './rich_text_quill';

let quill: Quill;
const text = () => richTextToModelText(readDocument(quill));

/** Selects a stretch, and drags it to the place before a sign of the document. */
async function drag(index: number, length: number, target: HTMLElement, place: { x: number; y: number }) {
  quill.setSelection(index, length);
  // A drag begins only where the mouse goes down on selected text, hence the middle of its bounds.
  const { left, top, width, height } = quill.getBounds(index, length)!;
  const sourcePosition = { x: left + width / 2, y: top + height / 2 };
  await userEvent.dragAndDrop(quill.root, target, { sourcePosition, targetPosition: place });
}

const placeOf = (index: number) => {
  const { left, top, height } = quill.getBounds(index)!;
  // The left edge of the sign at half its height, so that the drop falls in front of it.
  return { x: left, y: top + height / 2 };
};

test('a selection is moved within the document with all that it holds, in one step to undo', async () => {
  const document = [{ insert: '光合' }, { insert: { 'latex-inline': 'x^2' } }, { insert: '作用\n第二行\n' }];
  quill = await openEditor(document);
  // A formula counts as one sign: 合 and the formula are 1 and 2, and 二 is 7. Once the two have
  // left their old place, the target is 7 - 2 = 5, where they end up selected.
  await drag(1, 2, quill.root, placeOf(7));
  expect(text()).toBe('光作用\n第合$x^2$二行\n');
  expect(quill.getSelection()).toMatchObject({ index: 5, length: 2 });
  await drag(5, 2, quill.root, placeOf(0));
  expect(text()).toBe('合$x^2$光作用\n第二行\n');
  quill.history.undo();
  quill.history.undo();
  expect(readDocument(quill)).toEqual(document);
});

test('a selection is moved into another field, which gets its formulas as text', async () => {
  quill = await openEditor([{ insert: '光合' }, { insert: { 'latex-inline': 'x^2' } }, { insert: '作用\n' }]);
  const field = document.createElement('textarea');
  document.body.append(field);
  await drag(1, 2, field, { x: 10, y: 10 });
  expect(field.value).toBe('合$x^2$');
  expect(text()).toBe('光作用\n');
  field.remove();
});

test.each([
  ['is taken in where it is dropped', 0, 0],
  ['moves nothing else after a bold word was dragged', 0, 2],
  ['moves nothing else after a formula was dragged', 2, 1],
])('text from elsewhere %s', async (_name, index, length) => {
  const bold = { insert: '光合', attributes: { bold: true } };
  quill = await openEditor([bold, { insert: { 'latex-inline': 'x' } }, { insert: '作用\n' }]);
  // This takes the dragged element itself out of its place. A range still remembered after the
  // drop would make the next one move document text instead of taking in the word.
  if (length > 0) await drag(index, length, quill.root, placeOf(5));
  const before = text();
  const word = document.createElement('p');
  word.innerHTML = '10<sup>3</sup>';
  document.body.append(word);
  document.getSelection()!.selectAllChildren(word);
  await userEvent.dragAndDrop(word, quill.root, { sourcePosition: { x: 8, y: 12 }, targetPosition: placeOf(0) });
  expect(text()).toBe(`10³${before}`);
  word.remove();
});
