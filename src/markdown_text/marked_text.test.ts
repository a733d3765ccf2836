import { expect, test } from 'vitest';
import { followMarks, MarkedText } from './marked_text';

/** Changes the text where the bar stands or, between two bars, in place of what is there. */
function edit(marked: MarkedText, place: string, words: string): void {
  const [before, ...rest] = place.split('|');
  marked.change(before! + words + rest.at(-1), before!.length + words.length);
}

const passages = new Map([['1', '质量']]);

test.each<[string, string, string, string, string]>([
  // the note, its text with the place of the change, what is written there, the note afterwards
  ['behind a passage', '甲==idea|||乙|||idea-2==丙', '甲乙|丙', '字', '甲==idea|||乙|||idea-2==字丙'],
  ['before it', '甲==idea|||乙|||idea-2==丙', '甲|乙丙', '字', '甲字==idea|||乙|||idea-2==丙'],
  ['in it', 'hp^h-7^甲乙hs^h-7^丙', '甲|乙丙', '字', 'hp^h-7^甲字乙hs^h-7^丙'],
  ['in its place', '甲==idea|||乙|||idea-2==丙', '甲|乙|丙', '字', '甲==idea|||字|||idea-2==丙'],
  ['over its beginning', 'hp^h-7^甲乙hs^h-7^丙', '|甲|乙丙', '', 'hp^h-7^乙hs^h-7^丙'],
  ['over all of it', '甲==idea|||乙|||idea-2==丙丁', '甲|乙丙|丁', '', '甲丁'],
  ['over a question', 'q^1^质量是物体的属性', '|质量|是物体的属性', '', '是物体的属性'],
  ['over half of it', 'q^1^质量是物体的属性', '|质|量是物体的属性', '', 'q^1^量是物体的属性'],
  ['beside the same character', '甲==idea|||甲|||idea-2==', '甲甲|', '甲', '甲==idea|||甲|||idea-2==甲'],
  ['that its mark could not hold', '甲==idea|||乙丙|||idea-2==', '甲乙|丙', '=', '甲乙=丙'],
  ['beside a square that reads like a question', '`F=kq^2^`甲q^2^', '`F=kq^2^`甲q^2^|', '。', '`F=kq^2^`甲q^2^。'],
])('a change %s', (_, note, place, words, expected) => {
  const marked = new MarkedText(note, passages);
  expect(marked.markdown).toBe(note);
  expect(marked.text).toBe(place.replaceAll('|', ''));
  edit(marked, place, words);
  expect(marked.markdown).toBe(expected);
});

test('a passage that was deleted sign by sign has its mark again when that is undone', () => {
  const note = '甲==idea|||乙丙|||idea-2==丁';
  const marked = new MarkedText(note);
  marked.change('甲乙丁', 2);
  marked.change('甲丁', 1);
  expect(marked.markdown).toBe('甲丁');
  marked.change('甲乙丙丁', 3);
  expect(marked.markdown).toBe(note);
});

test('a word that is composed in place of a passage takes its mark', () => {
  const marked = new MarkedText('甲==idea|||乙|||idea-2==丁');
  marked.startComposing();
  for (const composed of ['d', 'di', 'ding', '定']) marked.change(`甲${composed}丁`, 1 + composed.length);
  marked.endComposing();
  expect(marked.markdown).toBe('甲==idea|||定|||idea-2==丁');
});

test('places of the text and of the note lead to each other', () => {
  const note = '甲hp^h-7^乙hs^h-7^丙q^1^质量';
  const marked = new MarkedText(note, passages);
  for (const [place, character] of [...marked.text].entries()) {
    expect(note[marked.toMarkdown(place)]).toBe(character);
    expect(marked.toText(marked.toMarkdown(place))).toBe(place);
  }
});

test('marks that the note gets or loses while its text is edited are followed', () => {
  const before = '甲乙==idea|||丙|||idea-2==';
  expect(followMarks('新甲乙==idea|||丙|||idea-2==', before, 'q^5^甲乙丙')).toBe('新q^5^甲乙丙');
  expect(followMarks('新的', before, '别处写的')).toBe('新的');
});
