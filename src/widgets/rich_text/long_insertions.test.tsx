/*
 * Applies the same change to the same document in two editors, the one from `openEditor` and a
 * bare Quill that serves as the reference. Sixty random rounds vary the place, the formats, the
 * length deleted and whether the insertion ends its last line, and each change is then undone.
 */
import Quill from 'quill/core.js';
import Delta, { type AttributeMap } from 'quill-delta';
import { expect, test } from 'vitest';
import { randomNumbers } from '@/base/random_numbers';
import { openEditor } from '@/testing/open_editor';

const random = randomNumbers(7);
const choose = <T,>(choices: readonly T[]): T => choices[Math.floor(random() * choices.length)]!;

/**
 * The repeated `{}` makes a plain look twice as likely as any other.
 */
const looks: AttributeMap[] = [{}, {}, { bold: true }, { script: 'super' }, { link: 'https://example.com/' }];
const lines: AttributeMap[] = [
  {},
  {},
  { list: 'ordered' },
  { list: 'bullet', indent: 1 },
  { header: 2 },
  { blockquote: true },
  { 'code-block': true },
  { align: 'center' },
];

function randomText(count: number): Delta {
  const text = new Delta();
  for (let line = 0; line < count; line++) {
    const format = choose(lines);
    // Program text has no looks.
    const look = () => (format['code-block'] ? {} : choose(looks));
    // The count can be 0, which gives an empty line.
    for (let piece = Math.floor(random() * 4); piece > 0; piece--) {
      if (random() < 0.2) text.insert({ 'latex-inline': 'x' });
      else text.insert(choose(['甲', 'ab ', '10']), look());
    }
    text.insert('\n', format);
  }
  return text;
}

test('a long text goes in as it would piece by piece, wherever that is, and can be undone', async () => {
  const quill = await openEditor('');
  const byPieces = new Quill(document.createElement('div'));
  for (let count = 0; count < 60; count++) {
    quill.setContents(randomText(6), 'silent');
    // With an empty history, the one undo below has only this round's change to take back.
    quill.history.clear();
    const before = quill.getContents();
    const start = Math.floor(random() * before.length());
    // `start + length` stays below the document's length, so its last line break is never deleted.
    const length = Math.floor(random() * (before.length() - start));
    // With '末' at its end the insertion stops in mid-line, and the text behind it joins that line.
    const inserted = random() < 0.5 ? randomText(60) : randomText(60).insert('末');
    const change = new Delta().retain(start).concat(inserted).delete(length);
    // The line behind it gets another format, as after an answer.
    const rest = quill.getText(start + length).indexOf('\n');
    if (rest >= 0 && random() < 0.5) change.retain(rest).retain(1, { header: 1 });
    quill.updateContents(change, 'user');
    byPieces.setContents(before);
    byPieces.updateContents(change);
    expect(quill.getContents().ops).toEqual(byPieces.getContents().ops);
    quill.history.undo();
    expect(quill.getContents().ops).toEqual(before.ops);
  }
});
