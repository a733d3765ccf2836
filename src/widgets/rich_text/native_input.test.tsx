import type Quill from 'quill/core.js';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { page as browser, cdp, userEvent } from 'vitest/browser';
import { type RichTextOperation, richTextToPlain } from '@/models/rich_text';
import { openEditor } from '@/testing/open_editor';
import { readDocument } from './rich_text_quill';

let quill: Quill;

async function open(...content: RichTextOperation[]) {
  quill = await openEditor(content);
  // On a busy machine, what is typed without a pause would be several steps to undo.
  Reflect.get(quill.history, 'options').delay = 600_000;
}

/**
 * The cursor stands behind the composed letters; `replaced` can name a stretch of existing text
 * that the composition takes over.
 */
const compose = (text: string, replaced = {}) =>
  cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length, ...replaced });

/** As the keyboard does: letter by letter, and then the chosen characters. */
async function typeWord(pinyin: string, word: string) {
  // For 'shi' the editor sees 's', 'sh' and 'shi' before the word replaces them.
  for (let length = 1; length <= pinyin.length; length++) await compose(pinyin.slice(0, length));
  await cdp().send('Input.insertText', { text: word });
  // Otherwise the next word or an undo could fall into an unfinished composition.
  await vi.waitFor(() => expect(quill.composition.isComposing).toBe(false));
}

const text = () => richTextToPlain(readDocument(quill));
const items = (...lines: string[]) =>
  lines.flatMap((insert) => [{ insert }, { insert: '\n', attributes: { list: 'bullet' } }]);

test.each([{ 'latex-inline': 'J' }, { latex: 'J' }, { divider: '' }])(
  'words behind %j keep their order',
  async (embed) => {
    await open({ insert: embed }, { insert: '\n下一行\n' });
    quill.setSelection(1);
    await typeWord('danwei', '单位');
    await typeWord('shi', '是');
    await typeWord('jiaoer', '焦耳');
    expect(text()).toBe('\uFFFC单位是焦耳\n下一行\n');
    // The long delay set in `open` makes the three words one step.
    quill.history.undo();
    expect(text()).toBe('\uFFFC\n下一行\n');
  },
);

test('what is typed after a tap on a bullet, a formula or a divider goes beside it', async () => {
  const document = [...items('甲', '乙乙'), { insert: { latex: '\\frac{1}{2}' } }, { insert: { divider: '' } }];
  await open(...document, { insert: '\n' });
  const tap = (selector: string, x: number) => {
    const element = quill.root.querySelector(selector)!;
    const position = { x, y: element.clientHeight / 2 };
    return browser.elementLocator(element).click({ position, force: true });
  };
  // At 5 pixels the tap meets the bullet, left of the text, and the word must still land in front
  // of 乙乙.
  await tap('li:last-child', 5);
  await typeWord('xin', '新');
  // The same formula takes a word in front of it at 60 and behind it at 300.
  await tap('.ql-latex', 60);
  await typeWord('qian', '前');
  await tap('.ql-latex', 300);
  await typeWord('zhong', '中');
  await tap('.ql-divider', 300);
  await typeWord('hou', '后');
  expect(text()).toBe('甲\n新乙乙\n前\uFFFC中\uFFFC后\n');
});

test.each([
  ['甲\n乙\n丙', '首甲\n乙\n丙词尾\n'],
  ['甲\r\n乙\r\n丙', '首甲\n乙\n丙词尾\n'],
  ['设$x^2$为', '首设\uFFFC为词尾\n'],
])('what a keyboard has on its own clipboard goes in like what is pasted: %j', async (copied, expected) => {
  await open({ insert: '首选尾\n' });
  quill.setSelection(1, 1);
  await cdp().send('Input.insertText', { text: copied });
  // Sent at once, this shows that the cursor stands behind what was inserted. It is a second step
  // to undo.
  await cdp().send('Input.insertText', { text: '词' });
  await vi.waitFor(() => expect(text()).toBe(expected));
  quill.history.undo();
  quill.history.undo();
  expect(text()).toBe('首选尾\n');
});

test('a key that undoes the last word of a field above undoes nothing in the covered text', async () => {
  await open({ insert: '首\n' });
  quill.setSelection(1);
  await userEvent.keyboard('ab');
  const field = document.createElement('textarea');
  document.body.append(field);
  quill.container.inert = true;
  field.focus();
  // The first z takes back 'c', and the second finds nothing left in the field; neither may reach
  // the editor's history.
  await userEvent.keyboard('c{Control>}zzyy{/Control}');
  expect(text()).toBe('首ab\n');
  quill.container.inert = false;
  quill.focus();
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(text()).toBe('首\n');
  field.remove();
});

describe('on Android', () => {
  // Set before the editor opens, so that code reading the user agent takes the page for Android.
  beforeEach(() => {
    vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mozilla/5.0 (Linux; Android 14)');
  });

  // In the first case, 3 signs from 2 are the line break behind 甲甲 and both of 乙乙, so that item
  // vanishes. In the second, 2 signs from 1 are the formula and 乙.
  test.each([
    ['from one item into the next', items('甲甲', '乙乙', '丙丙'), 2, 3, '甲甲新词\n丙丙\n'],
    [
      'with a formula',
      [{ insert: '甲' }, { insert: { 'latex-inline': 'x' } }, { insert: '乙丙\n' }],
      1,
      2,
      '甲新词丙\n',
    ],
  ])('a word takes the place of a selection %s', async (_name, document, index, length, expected) => {
    await open(...document);
    quill.setSelection(index, length);
    await typeWord('xin', '新');
    await typeWord('ci', '词');
    expect(text()).toBe(expected);
    quill.history.undo();
    expect(readDocument(quill)).toEqual(document);
  });

  test('a word that the keyboard corrects in front of a formula is kept', async () => {
    await open({ insert: '速度' }, { insert: { 'latex-inline': 'v' } }, { insert: '\n' });
    quill.setSelection(0, 2);
    // What is committed differs from what was composed, as after a correction.
    await typeWord('teh', 'the ');
    await typeWord('sudu', '速度');
    expect(text()).toBe('the 速度\uFFFC\n');
  });

  test('a formula is deleted also by a keyboard that sends no key', async () => {
    await open({ insert: '首' }, { insert: { 'latex-inline': 'v' } }, { insert: '尾\n' });
    // 首 is at 0 and the formula at 1, so the cursor stands right behind it. The word typed later
    // shows that it stays between 首 and 尾.
    quill.setSelection(2);
    document.execCommand('delete');
    await typeWord('xin', '新');
    expect(text()).toBe('首新尾\n');
  });

  test('a word composed over an existing one keeps its look', async () => {
    await open({ insert: '读 ' }, { insert: 'hello', attributes: { bold: true } }, { insert: '\n' });
    quill.setSelection(4);
    // 2 to 7 is 'hello', behind 读 and the space.
    await compose('hallo', { replacementStart: 2, replacementEnd: 7 });
    await typeWord('hallo', 'hallo');
    expect(readDocument(quill)[1]).toEqual({ insert: 'hallo', attributes: { bold: true } });
  });
});
