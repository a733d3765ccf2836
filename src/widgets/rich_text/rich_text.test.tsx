/*
 * Renders the rich text field and the read-only view in a browser and checks what Quill holds
 * afterwards, how the clipboard and the Tab key behave, and how content goes into a document. The
 * field hands its Quill instance out through its ref into one variable that the tests share, so a
 * test has to render before it touches the editor. Results are compared as stored operations, as
 * plain text, or as the text given to the model. The insertion tests build a QuillContentManager
 * on that same instance and mostly end with an undo, which must bring the earlier document back in
 * one step.
 */
import type Quill from 'quill/core.js';
import type { Range } from 'quill/core.js';
import Delta from 'quill-delta';
import { describe, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { navigator } from '@/core/navigator';
import { markdownToDelta } from '@/models/documents/markdown_to_delta';
import { type RichTextOperation, richTextToModelText } from '@/models/rich_text';
import { AppTheme } from '../theme/app_theme';
import { withoutLastBreak } from './pasted_content';
import { QuillContentManager } from './quill_content_manager';
import { RichTextField, type RichTextFieldProps } from './rich_text_field';
import { readDocument } from './rich_text_quill';
import { RichTextView } from './rich_text_view';

/**
 * One signature for different operations, so that a table row can name its operation; those
 * without need of the selection ignore it.
 */
type Insertion = (manager: QuillContentManager, answer: Delta, selection: Range) => boolean;

let quill: Quill;
const field = (props: RichTextFieldProps) => (
  <AppTheme mode="light">
    <RichTextField
      ref={(value) => {
        // React calls the ref with null when the field unmounts; the last editor stays in the
        // variable until the next render replaces it.
        if (value) quill = value;
      }}
      {...props}
    />
  </AppTheme>
);

describe('a document', () => {
  // Mixes embeds the editor draws with one it doesn't know: the image is no string value of a
  // known kind, so it travels as JSON inside an "unknown" embed and is unpacked again by
  // readDocument.
  const document = [
    { insert: '设 ' },
    { insert: { 'latex-inline': 'x^2' } },
    { insert: { latex: '{"formula":"\\\\frac{1}{2}"}' } },
    { insert: { divider: '' } },
    { insert: { image: { source: 'a.png' } }, attributes: { width: 20 } },
    { insert: '代码' },
    { insert: '\n', attributes: { 'code-block': true } },
    { insert: '链接', attributes: { link: 'javascript:alert(1)', bold: true } },
    { insert: '\n', attributes: { list: 'checked', indent: 2 } },
  ];

  test('comes back as it was stored, and there is nothing to undo', async () => {
    const { rerender } = await render(field({ content: JSON.stringify(document) }));
    expect(readDocument(quill)).toEqual(document);
    // Loading is silent and clears the history, so this undo must find nothing, not even the
    // loading itself.
    quill.history.undo();
    expect(readDocument(quill)).toEqual(document);
    await rerender(field({ content: '另一篇' }));
    // An editable field ignores new content once it has shown some; only the switch to read-only
    // below lets the same content in. As it is no stored document, it then appears as a text with
    // a line break added.
    expect(readDocument(quill)).toEqual(document);
    await rerender(field({ content: '另一篇', isReadOnly: true }));
    expect(readDocument(quill)).toEqual([{ insert: '另一篇\n' }]);
  });

  test('is copied with its formulas, and pasted with them', async () => {
    await render(field({ content: document }));
    // Six positions: two characters, "设" and a space, and four embeds that count one each. The
    // range therefore stops just before "代码" and covers the first five operations.
    const copied = quill.clipboard.onCopy({ index: 0, length: 6 }, false);
    expect(copied.text).toBe('设 $x^2$$$\\frac{1}{2}$$\n---\n');
    // Conversion gives the editor's own form, not the stored one, so the image is expected still
    // wrapped as unknown, its width inside the JSON.
    expect(quill.clipboard.convert(copied).ops).toEqual(
      document
        .slice(0, 5)
        .map((operation) =>
          expect.objectContaining(
            typeof operation.insert === 'object' && 'image' in operation.insert
              ? { insert: { unknown: JSON.stringify(operation) } }
              : operation,
          ),
        ),
    );
  });
});

test.each([
  ['color: rgb(34, 34, 34); background-color: rgb(255, 255, 255)', undefined],
  ['color: black; background: #fffde7', { background: '#fffde7' }],
  ['color: red; background-color: rgba(0, 0, 0, 0)', { color: 'red' }],
])('a pasted text with "%s" can be read in either theme', async (style, attributes) => {
  await render(field({ content: '' }));
  expect(quill.clipboard.convert({ html: `<span style="${style}">字</span>` }).ops).toEqual([
    attributes ? { insert: '字', attributes } : { insert: '字' },
  ]);
});

test.each([{ list: 'bullet' }, { list: 'ordered', indent: 1 }, { blockquote: true }, { 'code-block': true }, {}])(
  'Tab leaves a line with %j in both directions, and everything as it was',
  async (attributes) => {
    // The leading tab character gives an outdent something to remove, so a key binding that still
    // acted on the line would show up in the document.
    const document = [{ insert: '\t甲乙' }, { insert: '\n', attributes }];
    await render(
      <>
        <button type="button">保存</button>
        {field({ content: document })}
        <button type="button">粗体</button>
      </>,
    );
    // Read back instead of compared with the literal: without attributes, the text and its line
    // break merge into one operation.
    const before = readDocument(quill);
    // The cursor before the tab character, the cursor behind it, and a selection of both words'
    // characters.
    for (const [cursor, length] of [
      [0, 0],
      [1, 0],
      [1, 2],
    ] as const) {
      quill.focus();
      quill.setSelection(cursor, length);
      await userEvent.keyboard('{Tab}');
      expect(window.document.activeElement).toHaveTextContent('粗体');
      await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
      expect(quill.getSelection()).toMatchObject({ index: cursor, length });
      await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
      expect(window.document.activeElement).toHaveTextContent('保存');
    }
    expect(readDocument(quill)).toEqual(before);
  },
);

test('shows what cannot be drawn, and opens only web addresses', async () => {
  const screen = await render(
    <AppTheme mode="light">
      <RichTextView
        content={[
          { insert: { latex: '\\frac{1' } },
          { insert: { 'latex-inline': '\\frac{1' } },
          { insert: { image: 'a.png' } },
          { insert: '坏', attributes: { link: 'javascript:alert(1)' } },
          { insert: '相对', attributes: { link: '/note' } },
          { insert: '好', attributes: { link: 'https://example.com/' } },
          { insert: '\n' },
        ]}
      />
    </AppTheme>,
  );
  await expect.element(screen.getByText('公式渲染失败')).toBeVisible();
  await expect.element(screen.getByText('$$\\frac{1$$')).toBeVisible();
  await expect.element(screen.getByText('不支持的内容类型: image (a.png)')).toBeVisible();
  const links = [...screen.container.querySelectorAll('a')];
  // The property href is the resolved address and is empty only without the attribute; a relative
  // link that was kept would show the address of the page here.
  expect(links.map((link) => [link.textContent, link.href, link.target])).toEqual([
    ['坏', '', ''],
    ['相对', '', ''],
    ['好', 'https://example.com/', '_blank'],
  ]);
});

describe('inserting', () => {
  // Without a line break, with one, and an embed that has no text at all: the manager completes
  // the first, takes the second as it is, and has nothing of the third to fall back to.
  const x = new Delta().insert('X');
  const line = new Delta().insert('X\n');
  const formula = new Delta().insert({ latex: 'x' });
  const open = async (content: string, cursor = 0) => {
    await render(field({ content }));
    quill.setSelection(cursor);
    quill.history.clear();
    return new QuillContentManager(quill);
  };

  // The bar in the second column marks the cursor and is removed before loading; the last column
  // is the cursor afterwards. For "ab|cd" a break goes in at 2, then "X" and its break, so the
  // cursor lands at 2 + 1 + 2 = 5, before "c". A replacement doesn't set the cursor: it drifts
  // with the text, from 5 to 5 - 3 + 2 = 4.
  test.each<[string, string, (manager: QuillContentManager) => boolean, string, number]>([
    ['at the end of nothing', '', (manager) => manager.insertAtEnd(x), 'X\n\n', 0],
    ['at the end, continuing the last line', 'abc', (manager) => manager.insertAtEnd(line), 'abcX\n\n', 5],
    ['at the beginning', 'abc', (manager) => manager.insertAtBeginning(x), 'X\nabc\n', 2],
    ['at a cursor within a line', 'ab|cd', (manager) => manager.insertAtCursorPosition(line), 'ab\nX\ncd\n', 5],
    ['at a cursor at the start of a line', 'ab\n|cd', (manager) => manager.insertAtCursorPosition(x), 'ab\nX\ncd\n', 5],
    [
      'after a selection that ends a line',
      'ab\ncd|',
      (manager) => manager.insertAfterSelection(line, { index: 0, length: 3 }),
      'ab\nX\ncd\n',
      5,
    ],
    [
      'in place of a selection',
      'abcde|',
      (manager) => manager.replaceSelectedText(line, { index: 1, length: 3 }),
      'aX\ne\n',
      4,
    ],
  ])('%s is one step to undo', async (_name, before, insert, expected, cursor) => {
    const content = before.replace('|', '');
    const manager = await open(content, Math.max(0, before.indexOf('|')));
    // These two edits cancel out, so the insertion comes right after typing while the text to
    // return to is unchanged.
    quill.insertText(0, '!', 'user');
    quill.deleteText(0, 1, 'user');
    expect(insert(manager)).toBe(true);
    expect(quill.getText()).toBe(expected);
    expect(quill.getSelection()?.index).toBe(cursor);
    quill.history.undo();
    expect(quill.getText()).toBe(`${content}\n`);
  });

  // The break put in at 2 carries the list format and ends "ab"; "cd" keeps the original break.
  // "X" is indented between them and so belongs to the first item, which lets the second keep its
  // number.
  test('a list line that is cut in two stays a list on both sides', async () => {
    const manager = await open('abcd', 2);
    quill.formatLine(0, 1, 'list', 'ordered');
    manager.insertAtCursorPosition(line);
    expect(readDocument(quill)).toEqual([
      { insert: 'ab' },
      { insert: '\n', attributes: { list: 'ordered' } },
      { insert: 'X' },
      { insert: '\n', attributes: { indent: 1 } },
      { insert: 'cd' },
      { insert: '\n', attributes: { list: 'ordered' } },
    ]);
  });

  // A converted answer ends with a line break. Left in, it would cut the line of a replaced word:
  // "第一定律" would become "首条" and, below it, "定律".
  const replace: Insertion = (manager, answer, selection) =>
    manager.replaceSelectedText(withoutLastBreak(answer), selection);
  const after: Insertion = (manager, answer, selection) => manager.insertAfterSelection(answer, selection);
  const atEnd: Insertion = (manager, answer) => manager.insertAtEnd(answer);

  // Columns after the operation: the document as Markdown, the selected words, the answer, and the
  // expected text for the model. In "an item with its end" the selection covers 0 to 3, and 3 is
  // the start of a line, so only two characters are replaced and the break survives; otherwise the
  // next item would join the answer.
  test.each<[string, Insertion, string, string, string, string]>([
    ['a word of an item', replace, '1. 第一定律\n2. 第二', '第一', '首条', '1. 首条定律\n2. 第二'],
    ['an item', replace, '1. 第一\n2. 第二', '第一', '首条', '1. 首条\n2. 第二'],
    ['an item with its end', replace, '1. 第一\n2. 第二', '第一\n', '首条', '1. 首条\n2. 第二'],
    ['an item by two paragraphs', replace, '1. 第一\n2. 第二', '第一', '甲\n\n乙', '1. 甲\n2. 乙\n3. 第二'],
    ['an item by a list', replace, '1. 第一\n2. 第二', '第二', '如下：\n- 甲\n- 乙', '1. 第一\n如下：\n- 甲\n- 乙'],
    ['a list by a list', replace, '开头\n- 第一\n- 第二', '第一\n第二', '- 甲\n- 乙', '开头\n- 甲\n- 乙'],
    ['a heading', replace, '## 第一\n正文', '第一', '首条', '## 首条\n正文'],
    ['a task', replace, '- [ ] 第一', '第一', '首条', '- [ ] 首条'],
    ['program text', replace, '```\nlet a\n```', 'a', 'b', '```\nlet b\n```'],
    ['all there is', replace, '1. 第一\n2. 第二', '第一\n第二\n', '首条', '1. 首条'],
    ['a paragraph', replace, '第一\n\n第二', '第一', '首条', '首条\n第二'],
    ['an item', after, '1. 第一\n2. 第二', '第一', '解释', '1. 第一\n解释\n\n2. 第二'],
    ['a list', atEnd, '1. 第一\n2. 第二', '', '解释', '1. 第一\n2. 第二\n解释\n'],
  ])('the lines keep their formats: %s, %o', async (_name, insert, before, selected, answer, expected) => {
    await render(field({ content: markdownToDelta(before).ops as RichTextOperation[] }));
    // Offsets in the text serve as document positions only because these documents hold no embeds,
    // which getText leaves out.
    const selection = { index: quill.getText().indexOf(selected), length: selected.length };
    expect(insert(new QuillContentManager(quill), markdownToDelta(answer), selection)).toBe(true);
    expect(richTextToModelText(readDocument(quill))).toBe(`${expected}\n`);
    quill.history.undo();
    expect(readDocument(quill)).toEqual(markdownToDelta(before).ops);
  });

  // The second item is a formatted line of length 1, so it counts as replaced. The answer's own
  // last break is dropped in favour of the item's, or a third item would appear; the cursor ends
  // at 3 + 2 = 5.
  test('an empty item is filled', async () => {
    const item = { insert: '\n', attributes: { list: 'ordered' } };
    await render(field({ content: [{ insert: '第一' }, item, item] }));
    quill.setSelection(3);
    new QuillContentManager(quill).insertAtCursorPosition(markdownToDelta('第二'));
    expect(readDocument(quill)).toEqual([{ insert: '第一' }, item, { insert: '第二' }, item]);
    expect(quill.getSelection()?.index).toBe(5);
  });

  test('what fails falls back to text with its formats, and says so when nothing went in', async () => {
    const manager = await open('abc', 3);
    const snackbar = vi.spyOn(navigator, 'snackbar').mockReturnValue({} as never);
    // Makes the normal way throw, so the manager turns to inserting text and formats separately,
    // which doesn't go through updateContents.
    vi.spyOn(quill, 'updateContents').mockImplementation(() => {
      throw new Error('refused');
    });
    // The cursor stands behind "abc", so a break comes first, then the bold character and a
    // closing break. The formula is left out, yet the answer is true because text went in.
    expect(manager.insertAtCursorPosition(new Delta().insert('粗', { bold: true }).concat(formula))).toBe(true);
    expect(readDocument(quill)).toEqual([
      { insert: 'abc\n' },
      { insert: '粗', attributes: { bold: true } },
      { insert: '\n\n' },
    ]);
    expect(snackbar).not.toHaveBeenCalled();
    // A formula alone leaves no text to insert, so nothing changes and the failure is shown.
    expect(manager.insertAtCursorPosition(formula)).toBe(false);
    expect(snackbar).toHaveBeenCalledWith('插入失败', '无法插入AI生成的内容，请重试', { position: 'bottom' });
  });
});
