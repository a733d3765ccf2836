/*
 * Pastes clipboard data into an editor through dispatched events, and compares what then stands
 * there with what the source page or text showed. Each call of paste() opens a new editor and puts
 * it into the shared variable, from which shownLines() and the calls of readDocument() read, so
 * the paste has to come first. Two pastes in one test therefore don't add up. Lines are compared
 * as text; where a formula or bold type would look the same as plain text, the stored operations
 * are checked as well.
 */
import type Quill from 'quill/core.js';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { navigator } from '@/core/navigator';
import { type RichText, richTextToModelText } from '@/models/rich_text';
import { openEditor } from '@/testing/open_editor';
import { testWorld } from '@/testing/test_world';
import { copyMarkdown, rememberMarkdown } from '../copied_markdown';
import { loadDocument, readDocument } from './rich_text_quill';

let quill: Quill;

/** Opens a document, and pastes into the selection. */
async function paste(data: string, content: RichText = '', index = 0, length = 0, type = 'text/html') {
  quill = await openEditor(content);
  // Set before the event, since the reading of the paste looks at the line and the lists at this
  // selection.
  quill.setSelection(index, length);
  const clipboardData = new DataTransfer();
  clipboardData.setData(type, data);
  // A dispatched paste event writes nothing by itself, so whatever appears was put there by the
  // editor's handling.
  quill.root.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
}

/** The lines, with "#" for a number that the editor counts. */
function shownLines(): string[] {
  const lines: string[] = [];
  quill.getContents().eachLine(({ ops }, { list, indent = 0 }) => {
    // The contents hold only the kind of list, not the number. A literal "2." in an expected line
    // thus means that the sign was stored as text.
    const sign = list === 'ordered' ? '# ' : list === 'bullet' ? '• ' : '';
    lines.push(`${'  '.repeat(Number(indent))}${sign}${richTextToModelText(ops as never)}`);
  });
  return lines;
}

/**
 * The sign lies in a span of its own, marked as one to ignore. The margin is the same for every
 * level, so it tells nothing about depth.
 */
const wordItem = (list: string, sign: string, text: string) =>
  `<p class=MsoListParagraph style='margin-left:18.0pt;mso-list:${list} lfo1'><![if !supportLists]><span lang=EN-US><span
style='mso-list:Ignore'>${sign}<span style='font:7.0pt "Times New Roman"'>&nbsp;&nbsp; </span></span></span><![endif]>${text}</p>`;
/**
 * Questions and options all say level1, only of different lists. The deeper place expected for
 * "A." and "B." must therefore come from their signs and order.
 */
const wordList = `<html xmlns:w="urn:schemas-microsoft-com:office:word"><body><!--StartFragment-->
<h1 style='mso-list:l3 level1 lfo3'><span style='mso-list:Ignore'>一、</span>选择题</h1>
${wordItem('l0 level1', '1.', '力的单位是')}
${wordItem('l1 level1', 'A.', '米')}
${wordItem('l1 level1', 'B.', '牛顿')}
${wordItem('l0 level1', '2.', '能的单位是')}
${wordItem('l2 level1', 'l', '提示')}
<!--EndFragment--></body></html>`;
/**
 * The numbers run 2, then 7, which no counting from one gives, so they are expected as text. The
 * line after the break belongs to its item and is indented like the options.
 */
const pageList = `<ol start="2"><li>题目<br>下图<ol style="list-style-type: upper-alpha"><li>米</li><li>牛顿</li></ol></li>
<li value="7">第二题</li></ol>`;
/**
 * Places covered by a merged cell are expected empty, not filled with a copy: "成绩" spans two
 * columns and gives "| 成绩 | |", and the row below "姓名" begins with "| |".
 */
const table = `<table><tr><th rowspan="2">姓名</th>
<th colspan="2">成绩</th></tr><tr><td>语文</td><td>数学</td></tr>
<tr><td><p>甲</p></td><td></td><td><b>90</b></td></tr></table>`;
/**
 * Holds the formula twice, as MathML and as drawn pieces. If the pieces were read too, "21mv2"
 * would appear beside the formula.
 */
const katex = (mathml: string, display = '') =>
  `<span class="katex"><span class="katex-mathml"><math ${display}><semantics><mrow>${mathml}</mrow></semantics></math></span>
<span class="katex-html" aria-hidden="true"><span class="mord">2</span><span class="mord">1</span>mv2</span></span>`;
const energy = '<mfrac><mn>1</mn><mn>2</mn></mfrac><mi>m</mi><msup><mi>v</mi><mn>2</mn></msup>';

test.each([
  [
    'a list of a word processor',
    wordList,
    ['一、选择题', '# 力的单位是', '  A. 米', '  B. 牛顿', '# 能的单位是', '• 提示'],
  ],
  ['a list of a page', pageList, ['2. 题目', '  下图', '  A. 米', '  B. 牛顿', '7. 第二题']],
  ['a chat', '<span style="white-space: pre-wrap">第一行\n\n  第二行</span>', ['第一行', '', '  第二行']],
  [
    'program text',
    `<div style="white-space: pre;"><div><span style="color: #c586c0">def</span> f():</div><div>    return&nbsp;1</div><br>
</div>`.replace('\n', ''),
    ['def f():', '    return 1', ''],
  ],
  ['a table', table, ['| 姓名 | 成绩 | |', '| | 语文 | 数学 |', '| 甲 | | 90 |']],
  ['a formula', `<p>动能${katex(energy)}。</p>`, ['动能$\\frac{1}{2}mv^{2}$。']],
  [
    'a formula in a line of its own',
    `<p>由${katex(energy, 'display="block"')}得</p>`,
    ['由', '$$\\frac{1}{2}mv^{2}$$', '得'],
  ],
  [
    'formulas shown as pictures',
    `能量<img class="math-inline" alt="E=mc^2">，<img src="/equation?tex=x" alt="x">，<span data-tex="y"><svg></svg></span>，
<span><math><mi>z</mi></math></span><img class="math" alt="z"><img alt="配图">`,
    ['能量$E=mc^2$，$x$，$y$， $z$'],
  ],
  ['a gap to fill in', '<p>　　单位是<u>　　</u>（　　）。\n </p>', ['　　单位是____（　　）。']],
  [
    'formulas of other renderers',
    `<span class="MathJax" data-mathml="<math>${energy}</math>"><nobr>12mv2</nobr></span>，<mjx-container><mjx-math
data-latex="x^2">𝑥2</mjx-math></mjx-container>，<mjx-container><mjx-math></mjx-math></mjx-container>`,
    ['$\\frac{1}{2}mv^{2}$，$x^2$，[公式]'],
  ],
])('%s comes as it was shown, and is kept so', async (_name, html, expected) => {
  await paste(html);
  // Behind a list, the line is left in which the cursor stood.
  expect(shownLines().slice(0, expected.length)).toEqual(expected);
  // Blank lines may remain at the end, but a leftover sign or text fails here.
  expect(shownLines().slice(expected.length).join('')).toBe('');
  const stored = readDocument(quill);
  // What was stored must survive being loaded again without a change.
  loadDocument(quill, JSON.stringify(stored));
  expect(readDocument(quill)).toEqual(stored);
});

test('only the selection is replaced, in one step to undo', async () => {
  const list = { list: 'ordered' };
  const content = [{ insert: '甲' }, { insert: '\n', attributes: list }, { insert: '前选后\n乙' }];
  // Counting "甲" as 0 and its break as 1, index 3 with length 1 selects just "选".
  await paste(
    wordItem('l0 level1', '1.', '题目') + wordItem('l0 level1', '2.', '第二题'),
    [...content, { insert: '\n', attributes: list }],
    3,
    1,
  );
  expect(shownLines()).toEqual(['# 甲', '前', '# 题目', '# 第二题', '后', '# 乙']);
  quill.history.undo();
  expect(readDocument(quill)).toEqual([...content, { insert: '\n', attributes: list }]);
});

test('a number that would not fit below the list of the student is text', async () => {
  const own = [{ insert: '甲' }, { insert: '\n', attributes: { list: 'ordered' } }];
  await paste(wordItem('l0 level1', '1.', '题目'), [...own, { insert: '\n' }], 2);
  expect(shownLines()).toEqual(['# 甲', '1. 题目']);
  // Index 1 is the end of the first item. The pasted line is indented so that it doesn't end the
  // list, and the break of the divided item stays behind as the empty "# ".
  await paste(wordItem('l0 level1', '1.', '题目'), [...own, ...own], 1);
  expect(shownLines()).toEqual(['# 甲', '  1. 题目', '# ', '# 甲']);
});

test('nothing of a foreign page loads or runs', async () => {
  const page = '<img src="data:," onerror="document.title = \'run\'">甲';
  const title = document.title;
  await paste(wordList.replace('提示', page) + katex(energy) + page);
  // A picture fails to load only some time later; checked at once, the title would be unchanged
  // even if the handler were about to run.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(document.title).toBe(title);
  expect(quill.root.querySelector('img')).toBeNull();
});

describe('what this application has copied', () => {
  const answer = '动能 $E_k=\\frac{1}{2}mv^2$，与**质量**有关：\n\n1. 甲\n2. 乙';

  // Vitest would take a function returned here for a cleanup, so the result is dropped.
  beforeEach(() => void testWorld());

  test('looks as the student has seen it, also after a new start and from the clipboard of Windows', async () => {
    await copyMarkdown(answer, '已复制');
    await paste(answer.replaceAll('\n', '\r\n'), '', 0, 0, 'text/plain');
    expect(shownLines()).toEqual(['动能 $E_k=\\frac{1}{2}mv^2$，与质量有关：', '# 甲', '# 乙', '']);
    // shownLines() doesn't show bold type. The formula counts as one operation, which makes "质量"
    // the fourth.
    expect(readDocument(quill)[3]).toEqual({ insert: '质量', attributes: { bold: true } });
  });

  test('joins the line in which the cursor stands', async () => {
    await copyMarkdown('与**质量**有关', '已复制');
    // Without list items no line is begun, and the text closes up on both sides of index 2.
    await paste('与**质量**有关', '动能，对吗', 2, 0, 'text/plain');
    expect(shownLines()).toEqual(['动能与质量有关，对吗']);
  });

  test('strikes nothing out that was merely typed so', async () => {
    const question = '~~求~~ $x$\n- 5\n\ts = 1\n| 甲 | 乙 |\n|---|---|\n| 1 | 2 |';
    // Marked as typed, so the strokes and the hyphen stay as they are, while the tab becomes four
    // blanks and the table is still turned into lines.
    rememberMarkdown(question, true);
    await paste(question, '', 0, 0, 'text/plain');
    expect(shownLines().slice(0, 4)).toEqual(['~~求~~ $x$', '- 5', '\u00A0\u00A0\u00A0\u00A0s = 1', '甲：乙']);
  });

  test('is told from what others write', async () => {
    await copyMarkdown(answer, '已复制');
    // The asterisks alone must not count as Markdown; the remembered answer is a different text.
    await paste('2**3**4 与 **kwargs', '', 0, 0, 'text/plain');
    expect(shownLines()).toEqual(['2**3**4 与 **kwargs']);
  });
});

test.each([
  ['设$x^2$，$ABC$，$y=\\sin x$，$$a\n=b$$', '设$x^2$，$ABC$，$y=\\sin x$，$$a\n=b$$', 4],
  ['export PATH=$HOME/bin:$PATH，$HOME and $PATH，$x斤，$y', undefined, 0],
])(
  'formulas in plain text are drawn, other texts with dollar signs are not: %j',
  async (text, expected = text, count) => {
    await paste(text, '', 0, 0, 'text/plain');
    expect(shownLines().join('\n')).toBe(expected);
    // A drawn formula is shown with its dollar signs again, so only the number of embeds tells it
    // from plain text.
    expect(readDocument(quill).filter(({ insert }) => typeof insert === 'object')).toHaveLength(count);
  },
);

test('a picture replaces nothing, and the student is told of it', async () => {
  const told = vi.spyOn(navigator, 'snackbar').mockReturnValue({} as never);
  await paste('<img src="data:,">', '甲乙丙', 1, 1);
  expect(shownLines()).toEqual(['甲乙丙']);
  const photo = new DataTransfer();
  photo.items.add(new File([''], 'photo.png', { type: 'image/png' }));
  const options = { bubbles: true, cancelable: true };
  // Dispatched directly, because paste() would open another editor and can set only text.
  quill.root.dispatchEvent(new ClipboardEvent('paste', { clipboardData: photo, ...options }));
  quill.root.dispatchEvent(new DragEvent('drop', { dataTransfer: photo, ...options }));
  expect(shownLines()).toEqual(['甲乙丙']);
  // Once each for the picture in the HTML, the pasted file and the dropped one.
  expect(told).toHaveBeenCalledTimes(3);
});

test('program text stays as it is', async () => {
  const code = [{ insert: 'a' }, { insert: '\n', attributes: { 'code-block': true } }];
  await paste('echo $x$\necho $y$', code, 1, 0, 'text/plain');
  expect(shownLines()).toEqual(['aecho $x$', 'echo $y$']);
  // The lines above would look the same with formulas drawn, so the operations must all be text.
  expect(readDocument(quill).every(({ insert }) => typeof insert === 'string')).toBe(true);
});
