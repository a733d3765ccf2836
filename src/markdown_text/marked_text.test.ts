/*
 * The tests cover notes whose marks are written into their Markdown. MarkedText shows the text
 * without marks and carries each change of it back into the note, and joinMarkdown merges a
 * student's version with another one through the version both came from. The last three tests
 * bound the processor time of joining long texts.
 */
import { expect, test } from 'vitest';
import { randomNumbers } from '@/base/random_numbers';
import { processorTime } from '@/testing/processor_time';
import { joinMarkdown, MarkedText } from './marked_text';
import { withoutMarks } from './markup_format';

/** Changes the text where the bar stands or, between two bars, in place of what is there. */
function edit(marked: MarkedText, place: string, words: string): void {
  // With two bars the middle piece is dropped: "甲|乙|丙" and "字" give the text "甲字丙" and the offset
  // 2, just behind the new words. The offset matters where characters repeat, since "甲甲甲" alone
  // does not tell which one was typed.
  const [before, ...rest] = place.split('|');
  marked.change(before! + words + rest.at(-1), before!.length + words.length);
}

/**
 * The sign "q^1^" has no closing partner in the note, so the words it covers have to be given from
 * outside.
 */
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
  // In the last row "q^2^" has no passage in the map and must stay in the text as written.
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
  // One step brings both characters back, though two steps took them. The mark must outlive its
  // empty passage, even while the Markdown no longer shows it.
  marked.change('甲乙丙丁', 3);
  expect(marked.markdown).toBe(note);
});

test('a word that is composed in place of a passage takes its mark', () => {
  const marked = new MarkedText('甲==idea|||乙|||idea-2==丁');
  marked.startComposing();
  // Each round hands over the whole text with the unfinished word, so "乙" is gone from the first
  // round on. The Markdown is checked only after composing has ended.
  for (const composed of ['d', 'di', 'ding', '定']) marked.change(`甲${composed}丁`, 1 + composed.length);
  marked.endComposing();
  expect(marked.markdown).toBe('甲==idea|||定|||idea-2==丁');
});

test('places of the text and of the note lead to each other', () => {
  const note = '甲hp^h-7^乙hs^h-7^丙q^1^质量';
  const marked = new MarkedText(note, passages);
  // The index counts whole characters and equals the offset only because each of them here is a
  // single UTF-16 unit. For "乙" at 1 the note's offset must be 8, behind the seven signs of
  // "hp^h-7^", not in front of them.
  for (const [place, character] of [...marked.text].entries()) {
    expect(note[marked.toMarkdown(place)]).toBe(character);
    expect(marked.toText(marked.toMarkdown(place))).toBe(place);
  }
});

test.each<[string, string, string, string, string]>([
  // what the student wrote, what the note was before, what it is now, both joined
  [
    'marks follow what was typed around them',
    '新甲乙==idea|||丙|||idea-2==。完',
    '甲乙==idea|||丙|||idea-2==',
    'q^5^甲乙丙',
    '新q^5^甲乙丙。完',
  ],
  [
    'also with words before, within and behind the passage',
    '我写：动的能定理，完',
    '动能定理',
    'hp^h-1^动能hs^h-1^定理',
    '我写：hp^h-1^动的能hs^h-1^定理，完',
  ],
  [
    'a paragraph keeps its mark when a line is written under the one before',
    '甲。\n我写的\n\n乙。',
    '甲。\n\n乙。',
    '甲。\n\nhp^h-1^乙。hs^h-1^',
    '甲。\n我写的\n\nhp^h-1^乙。hs^h-1^',
  ],
  [
    'also when both become one line',
    '甲。我写的乙。',
    '甲。\n\n乙。',
    '甲。\n\n==idea|||乙|||idea-2==。',
    '甲。我写的==idea|||乙|||idea-2==。',
  ],
  [
    'also when its own sentence was torn apart',
    '甲乙丙\n我写的一行\n丁戊己庚。',
    '甲乙丙丁戊己庚。',
    '甲乙丙丁==idea|||戊己|||idea-2==庚。',
    '甲乙丙\n我写的一行\n丁==idea|||戊己|||idea-2==庚。',
  ],
  ['sentences of both stay', '甲。我写的。乙。', '甲。乙。', '甲。乙。别处写的。', '甲。我写的。乙。别处写的。'],
  ['paragraphs of both stay apart', '甲\n\n我写的', '甲', '甲，续\n\n别处写的', '甲，续\n\n我写的\n\n别处写的'],
  ['what was saved of a longer text stands once', '甲。一二三。四。', '甲。', '甲。一二三。', '甲。一二三。四。'],
  ['few words are not taken for a part of others', '甲的力。', '甲。', '甲写的是力与功。', '甲的力写的是力与功。'],
  ['the own words win over others in the same place', '速度是5m/s。', '速度是3m/s。', '速度是4m/s。', '速度是5m/s。'],
  ['a formula is changed as a whole', '得$x^2$。', '得$x$。', '得$x+1$。', '得$x^2$。'],
  ['what follows a formula that was changed elsewhere', '设$x$，则$y$。', '设$x$。', '设$z$。', '设$z$，则$y$。'],
  ['a line that came before a deleted one', '甲\n乙', '甲\n乙\n丙', '甲\n乙\n- 丁\n丙', '甲\n乙\n- 丁\n'],
  ['a line without a full stop in place of another one', '我写的', '原来的标题', '- 别处写的', '我写的\n- 别处写的'],
  [
    'two lines with the same number',
    '1. 甲\n2. 我写的',
    '1. 甲',
    '1. 甲\n2. 别处写的',
    '1. 甲\n2. 我写的\n2. 别处写的',
  ],
  [
    'rows of a table',
    '|甲|乙|\n|-|-|\n|1|2|\n|3|4|',
    '|甲|乙|\n|-|-|\n|1|2|',
    '|甲|丙|\n|-|-|\n|1|2|\n|5|6|',
    '|甲|丙|\n|-|-|\n|1|2|\n|3|4|\n|5|6|',
  ],
  [
    'a sentence typed into one that was deleted elsewhere',
    '甲。乙我写的丙。丁。',
    '甲。乙丙。丁。',
    '丁。',
    '乙我写的丙。丁。',
  ],
])('joins versions: %s', (_, own, before, now, joined) => {
  // Where both sides changed the same words, the own ones stand: 3 became 5 here and 4 there, so 5
  // stays. Where both added something at one place, both additions stay, the own one first.
  expect(joinMarkdown(own, before, now)).toBe(joined);
});

test('a long text without any full stop, as it is dictated, keeps its marks', () => {
  // The characters repeat after 5000, so each occurs four times and none is unique enough to align
  // the texts by itself.
  const text = Array.from({ length: 20_000 }, (_, place) => String.fromCharCode(0x4e00 + (place % 5000))).join('');
  const marked = `hp^h-1^${text.slice(0, 50)}hs^h-1^${text.slice(50)}`;
  let joined = '';
  const join = () => {
    joined = joinMarkdown(`${text}我写的`, text, marked);
  };
  expect(processorTime(join)).toBeLessThan(1000);
  // Comparing first keeps a failure from printing 20,000 characters.
  expect(joined === `${marked}我写的`).toBe(true);
});

test('dotted lines are joined in no time', () => {
  const text = '.'.repeat(10_000);
  // Each dot equals all others, which makes 100 million matching pairs for a plain comparison.
  // Only the time is checked.
  expect(processorTime(() => joinMarkdown(`${text}我写的`, text, `别处${text}`))).toBeLessThan(1000);
});

test('joining with a text that was written anew takes no time', () => {
  const next = randomNumbers(1);
  const write = () =>
    Array.from({ length: 20_000 }, () => (next() < 0.05 ? '。' : String.fromCharCode(0x4e00 + next() * 800))).join('');
  const [before, own] = [write(), write()];
  let joined = '';
  const join = () => {
    joined = joinMarkdown(own, before, `hp^h-1^${before.slice(0, 50)}hs^h-1^${before.slice(50)}`);
  };
  expect(processorTime(join)).toBeLessThan(1500);
  // The other side only added a mark to the earlier text and changed no words, so the own text
  // must come out whole. Whether the mark survives is left open.
  expect(withoutMarks(joined) === own).toBe(true);
});
