/*
 * Pins down the two readings of a stored note, one for the model and one for a student, on a
 * Markdown note full of marks and on a rich-text document.
 */
import { expect, test } from 'vitest';
import { NoteFormat } from './note_model';
import { notePlainText, noteTextForModel } from './note_text';

const marked = [
  '## 牛顿第一定律',
  '物体在没有受到hp^h-17^外力hs^h-17^作用时，q^3^保持**==idea|||静止|||idea-4==**。',
  '| 量 | 单位 |',
  '|---|---|',
  '| $F=\\frac{1}{2}ma^2$ | ____ |',
].join('\n');
const document = JSON.stringify([
  { insert: '光合', attributes: { bold: true } },
  { insert: '作用 2*3*4 ' },
  { insert: { 'latex-inline': 'CO_2\\to C' } },
  { insert: '\n', attributes: { header: 1 } },
]);

test('the model reads a note without the marks, a student without the signs', () => {
  const note = { content: marked, format: NoteFormat.markdown };
  expect(noteTextForModel(note)).toBe(
    '## 牛顿第一定律\n物体在没有受到外力作用时，保持**静止**。\n| 量 | 单位 |\n|---|---|\n| $F=\\frac{1}{2}ma^2$ | ____ |',
  );
  // Runs of whitespace shrink to one space first, so the check doesn't hang on how table cells and
  // lines are set apart.
  expect(notePlainText(note).replace(/\s+/g, ' ')).toBe(
    '牛顿第一定律 物体在没有受到外力作用时，保持静止。 量 单位 F=1/2ma² ____ ',
  );
  const richText = { content: document, format: NoteFormat.richText };
  expect(noteTextForModel(richText)).toBe('# 光合作用 2*3*4 $CO_2\\to C$\n');
  expect(notePlainText(richText)).toBe('光合作用 2*3*4 CO2→C\n');
  // This content isn't JSON, so the parse throws and the stored text comes back whole, asterisks
  // included, without a try at reading it as Markdown.
  expect(notePlainText({ ...richText, content: '**坏**' })).toBe('**坏**');
});
