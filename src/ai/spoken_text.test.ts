/*
 * Cuts model output into pieces of many sizes and feeds each run to a fresh SpokenText, so that
 * the result can't depend on where a tag is split. Pieces go in through add, then end releases
 * what was held back. One test gathers with withPiece, because its output restarts; the other
 * joins plainly, as none of its cases yields a restart.
 */
import { expect, test } from 'vitest';
import { SpokenText, withPiece } from './spoken_text';

/**
 * The lone "$" can't shield the closing tag: a thought's text never joins what was said, where
 * open formulas are looked for.
 */
const thought = '<think>\n用户问惯性。#CARD-QA\n\n代码 `x` 和 $5\n</think>';

test('a lone tag turns all before it into a thought, wherever it is cut', () => {
  // The unpaired "$" before the tag would make it part of a formula if the tag did not stand on a
  // line of its own.
  const received = '先想 $5。\n\n一共 $5。\n</think>\n\n好，<b>';
  for (let size = 1; size <= received.length; size++) {
    const text = new SpokenText();
    const pieces = received.match(new RegExp(`[^]{1,${size}}`, 'g'))!.map((piece) => text.add(piece));
    expect([...pieces, text.end()].reduce(withPiece, '')).toBe('好，<b>');
  }
});

test.each([
  { name: 'a thought before the answer', received: `${thought}\n\n惯性是性质。\n\n好。`, said: '惯性是性质。\n\n好。' },
  {
    name: 'thoughts of other names',
    received: '<thinking>想</thinking>\n好<thought>再想</thought>。a<thou',
    said: '好。a<thou',
  },
  { name: 'an empty thought', received: '<think>\n\n</think>\n\n好', said: '好' },
  { name: 'a thought that never ends', received: '<think>先想想。</thi', said: '' },
  { name: 'nothing but thoughts', received: `${thought}\n\n${thought}\n`, said: '' },
  { name: 'a tag too many', received: `${thought}好</think>。`, said: '好。' },
  { name: 'a tag behind the answer', received: '好。\n</think>\n', said: '好。\n' },
  { name: 'thoughts on the way', received: `先看图。\n${thought}再算。${thought}`, said: '先看图。\n再算。' },
  {
    name: 'a thought behind program text',
    received: `用\`a\`和$b$。\n\`\`\`\nc\n\`\`\`\n${thought}好`,
    said: '用`a`和$b$。\n```\nc\n```\n好',
  },
  { name: 'the tag in a line of program text', received: '标签 `<think>` 和 `</think>` 之间是思考。' },
  { name: 'the tag in a formula', received: '$\\text{<think>}$，$$\n<think>$$，\\(<think>\\)' },
  { name: 'the tag in program text', received: '```html\n<p>\n\n<think>想</think>\n```\n好' },
  { name: 'signs that only look alike', received: '若 x<t，则 1<2 且 a<th<thin <br> </t' },
  {
    name: 'signs for machines',
    received: '若 |a|<|b|，则 <|begin_of_box|>$x<|y|$<|end_of_box|>。<｜end▁of▁sentence｜>',
    said: '若 |a|<|b|，则 $x<|y|$。',
  },
  { name: 'blanks before the first word', received: '\n  好' },
])('$name: the same in pieces of any size', ({ received, said = received }) => {
  for (const size of [1, 2, 3, 7, 50, received.length]) {
    const text = new SpokenText();
    let heard = '';
    for (const piece of received.match(new RegExp(`[^]{1,${size}}`, 'g'))!) {
      heard += text.add(piece);
      // What was given out can't be taken back here, so half a tag let through early fails at
      // once.
      expect(said.startsWith(heard), heard).toBe(true);
    }
    // For "a<thou" the last five characters come only from end.
    expect(heard + text.end()).toBe(said);
  }
});
