/*
 * Pins down the short texts shown for a note: the plain preview, the excerpt around a search match
 * and its division into matching and other runs. Lengths count UTF-16 units, in which an emoji
 * takes two.
 */
import { expect, test } from 'vitest';
import { NoteFormat, NoteModel } from '@/models/note_model';
import { aroundFirstMatch, previewOf, searchPreviewOf } from './note_preview';

const { richText } = NoteFormat;
const time = new Date(2027, 0, 1);
const note = (content: string, summary: string | null = null, format = NoteFormat.markdown) =>
  new NoteModel({ title: '', content, summary, format, createTime: time, updateTime: time });

test.each([
  ['the text without its signs, in one line', note('\n# 光\r\n\n**影**\n'), '光 影'],
  ['a summary first', note('content', 's'.repeat(100)), 's'.repeat(100)],
  ['a long summary cut', note('content', 's'.repeat(101)), `${'s'.repeat(100)}...`],
  ['no halved character', note(`${'a'.repeat(199)}😀b`), `${'a'.repeat(199)}...`],
  [
    'the text of rich text',
    note('[{"insert":"一","attributes":{"bold":true}},{"insert":"二\\n"}]', null, richText),
    '一二',
  ],
])('a preview shows %s', (_, shown, expected) => {
  // In the emoji case a cut at 200 would split the pair at units 200 and 201, so the text ends
  // after 199.
  expect(previewOf(shown)).toBe(expected);
});

test('a search preview always shows the match, from the start of its sentence where that is near', () => {
  const far = '字'.repeat(500);
  expect(aroundFirstMatch(`前文。${'中'.repeat(25)}光合作用${far}`, ['光合作用'])).toMatch(
    /^\.\.\.中{25}光合作用字+\.\.\.$/,
  );
  // With no sentence start near, ten repeats, or 20 units, lead up to the match. The empty keyword
  // is passed over.
  expect(aroundFirstMatch(`${'词、'.repeat(300)}光合作用${far}`, ['', '光合作用'])).toMatch(
    /^\.\.\.(词、){10}光合作用/,
  );
  // Nothing matches, which leaves 200 units and three dots.
  expect(aroundFirstMatch(`😀${'词'.repeat(19)}、${'词'.repeat(400)}`, ['没有', ''])).toHaveLength(203);
  const runs = searchPreviewOf(note('## 笔记\n\n==idea|||光合作用|||12== 与 **ATP**'), ['光合作用', 'atp']);
  expect(runs.map(({ text, isMatch }) => (isMatch ? `[${text}]` : text)).join('')).toBe('笔记 [光合作用] 与 [ATP]');
});
