/*
 * Checks the cutter by writing its spans back as one short string, such as `BoldMd(甲)乙`, and
 * comparing that with the expected one. `read` cuts a text and passes the spans to `outline`,
 * which calls `inside` for the content of a span, and the two call each other down the nesting.
 * Levels and offsets don't appear in that string, so separate tests look at the spans themselves.
 * The last group bounds the time, depth and table size for extreme inputs.
 */
import { describe, expect, test } from 'vitest';
import { processorTime } from '@/testing/processor_time';
import { annotatedLists, answerLists, baseLists, defaultLists } from './component_lists';
import { cutParagraph } from './cut_paragraph';
import { parseMarkdown } from './parsed_markdown';
import type { MarkdownSpan, SpanContent } from './types';

/** Spans as text: a component's name with what it shows in parentheses. */
const outline = (spans: readonly MarkdownSpan[]): string =>
  spans.map((span) => (typeof span === 'string' ? span : `${span.name}(${inside(span.content)})`)).join('');

function inside(content: SpanContent): string {
  if ('spans' in content) return outline(content.spans);
  // The colon stays without a number: `- 甲` gives `:甲`, and `3. 乙` gives `3:乙`.
  if (content.kind === 'listItem') return `${content.number ?? ''}:${outline(content.item.spans)}`;
  if (content.kind === 'choice') return `${content.isChosen ? 'x' : ' '}:${outline(content.label.spans)}`;
  if (content.kind === 'table') {
    // Cells are joined by `|` and rows by `/`, and a missing cell is empty. The line of dashes
    // below a header counts as a row of empty cells, hence `甲|乙/|/丙|` for a short last row.
    return content.rows.map((row) => row.map((cell) => (cell ? outline(cell.spans) : '')).join('|')).join('/');
  }
  // The ellipsis marks a fence that the end of the text has cut off.
  if (content.kind === 'code') return `${content.language}:${content.code}${content.isClosed ? '' : '…'}`;
  // Drops the first value, so this relies on `kind` being the first property of the content. Empty
  // and false values vanish too: a picture without a size shows its address alone.
  return Object.values(content).slice(1).filter(Boolean).join(',');
}

const read = (text: string, lists = baseLists) => outline(cutParagraph(text, lists).spans);

// Each row holds a text and its outline. What no component claims appears with its own signs, as
// in `~~甲\n乙~~`, so a refused construct is as visible as a found one.
test.each([
  // Text styles
  ['**甲**乙*丙*', 'BoldMd(甲)乙ItalicMd(丙)'],
  ['***甲***', 'BoldMd(ItalicMd(甲))'],
  ['~~甲~~ _乙_ a_b_c', 'StrikeMd(甲) ItalicMd(乙) a_b_c'],
  ['~~甲\n乙~~', '~~甲\n乙~~'],
  ['==甲==', 'HighlightedText(甲)'],
  // Text that no construct claims stays
  ['若 a == b\n则 c == d', '若 a == b\n则 c == d'],
  ['   答案是____', 'IndentMd(答案是BlankMd(____))'],
  ['v_0=____，则_______。', 'v_0=BlankMd(____)，则BlankMd(_______)。'],
  // Links, pictures and source tags end where they end
  ['见[甲](http://a)和[乙](http://b_(c))。', '见ATagMd(甲)和ATagMd(乙)。'],
  ['![甲](http://a)![120x80](http://b)', 'ImageMd(http://a)ImageMd(http://b,120,80)'],
  ['【例1】已知数组 a[1]，见【必修】[2]', '【例1】已知数组 aSourceTag(1)，见SourceTag(2)'],
  // Lines
  ['# 甲\n####### 乙', 'HTag(甲)\n####### 乙'],
  ['---\n--', 'HrLine()\n--'],
  ['- [x] 甲\n3. 乙\n[X] 丙', 'UnOrderedList(:CheckBoxMd(x:甲))\nOrderedList(3:乙)\n[X] 丙'],
  ['(x) 甲\n( ) 乙', 'RadioButtonMd(x:甲)\nRadioButtonMd( :乙)'],
  ['> 甲\n>\n> > 乙\n丙', 'CustomBlockQuote(甲NewLines()CustomBlockQuote(乙))\n丙'],
  ['|甲|乙|\n|---|---|\n|丙|\n', 'TableMd(甲|乙/|/丙|)\n'],
  ['| | 甲 |\n|-|-|\n| 乙 | - |', 'TableMd(|甲/|/乙|-)'],
  ['| 1 | 2 |\n| 1 || 3 |', '| 1 | 2 |\n| 1 || 3 |'],
  // Formulas
  ['\\(a\\)与\\(b\\）', 'LatexMath(a,true)与LatexMath(b,true)'],
  ['\\[a\n- 2x\\]', 'LatexMathMultiLine(a\n- 2x)'],
  ['\\begin{cases}a\\end{cases}', 'LatexMathMultiLine(\\begin{cases}a\\end{cases})'],
  ["It\\'s", "ItCharacterMd(')s"],
  // HTML, which models write now and then: what it means is read, and what only arranges the text is not seen
  ['<mark>甲**乙**</mark><ins>丙</ins>', 'MarkMd(甲BoldMd(乙))UnderlineMd(丙)'],
  ['按 <kbd>A</kbd> 和 <code>a*b*c</code>', '按 CodeTagMd(A) 和 CodeTagMd(a*b*c)'],
  ['<h3>甲</h3>\n<p>乙</p>', 'BoldMd(甲)\nHtmlTag()乙HtmlTag()'],
  ['<h3>甲</h3><ol><li>乙</li></ol>', 'BoldMd(甲)HtmlTag(\n)HtmlTag(1. )乙HtmlTag()HtmlTag()'],
  ['<pre><code class="js">a\nb</code></pre>', 'HtmlTag()HtmlTag()a\nbHtmlTag()HtmlTag()'],
  ['<p>甲</p><p>乙</p>', 'HtmlTag()甲HtmlTag(\n)HtmlTag()乙HtmlTag()'],
  [
    '<ul>\n<li>甲</li>\n  <li>乙</li>\n</ul>',
    'HtmlTag()UnOrderedList(:甲HtmlTag())\nUnOrderedList(:乙HtmlTag())\nHtmlTag()',
  ],
  [
    '<ol start="2">\n<li>甲<ul><li>丁</li></ul></li>\n<li>乙</li>\n</ol>\n<li>丙',
    'HtmlTag()UnOrderedList(2:甲HtmlTag(\n)HtmlTag(• )丁HtmlTag()HtmlTag()HtmlTag())\nUnOrderedList(3:乙HtmlTag())\nHtmlTag()UnOrderedList(:丙)',
  ],
  ['有<ol><li>甲</li><li>乙</li></ol>', '有HtmlTag(\n)HtmlTag(1. )甲HtmlTag(\n)HtmlTag(2. )乙HtmlTag()HtmlTag()'],
  ['有<ul><li>甲</li><li>乙</li></ul>', '有HtmlTag(\n)HtmlTag(• )甲HtmlTag(\n)HtmlTag(• )乙HtmlTag()HtmlTag()'],
  [
    '<table>\n<tr><th>甲</th><th>乙</th></tr>\n<tr><td>$x$</td>\n<td></td></tr>\n</table>丙',
    'HtmlTable(甲|乙/LatexMath(x,true)|)丙',
  ],
  // A text may speak of the tags themselves
  ['用<p></p>表示段落，<h1></h1>到<h6></h6>是标题', '用<p></p>表示段落，<h1></h1>到<h6></h6>是标题'],
  ['由<p>和</p>包围，<b></b>加粗，<b>粗</b>，<br>表示换行', '由<p>和</p>包围，<b></b>加粗，BoldMd(粗)，<br>表示换行'],
  ['- <li></li>：项\n- **<p></p>**：段落', 'UnOrderedList(:<li></li>：项)\nUnOrderedList(:BoldMd(<p></p>)：段落)'],
  ['甲<br>会自动换行', '甲CharacterMd(\n)会自动换行'],
  ['<p>甲</p><p></p><p>乙</p>', 'HtmlTag()甲HtmlTag(\n)HtmlTag()HtmlTag(\n)HtmlTag()乙HtmlTag()'],
  ['`<p>` 表示段落，<table> 表示表格，a<b 且 c>d', 'InlineCodeMd(<p>) 表示段落，<table> 表示表格，a<b 且 c>d'],
  // Code
  ['```js\nlet a;\n\n# b\n```  \n甲', 'CodeBlockMd(js:let a;\n\n# b)\n甲'],
  ['```\na', 'CodeBlockMd(:a…)'],
  ['1. 甲\n  ```py\n    if a:\n      b\n  ```', 'OrderedList(1:甲)\nCodeBlockMd(py:  if a:\n    b)'],
])('%j', (text, expected) => {
  expect(read(text)).toBe(expected);
});

// `==hl:甲==` depends on the list: HighlightTextMd takes the `hl:` away, while HighlightedText
// alone shows it as part of the words.
test('each view knows its own constructs', () => {
  const text = '==hl:甲== ==乙==';
  expect(read(text, answerLists)).toBe('HighlightTextMd(甲) HighlightedText(乙)');
  expect(read(text, baseLists)).toBe('HighlightedText(hl:甲) HighlightedText(乙)');
  const marked = 'q^1^甲，见[乙](http://a)与==丙==。';
  expect(read(marked, annotatedLists)).toBe('QuestionMarkupComponent(甲，见ATagMd(乙)与HighlightedText(丙)。)');
  const table = '- |甲|';
  expect(read(table, defaultLists)).toBe('UnOrderedList(:|甲|)');
});

// The signs of a mark may collide with what surrounds it. The `|||` of an idea and the `|` inside
// a highlight would split table cells, so that line stays outside the table and the mark remains
// whole.
test('what reads as more than text keeps the marks that the student had put into it', () => {
  const idea = '==idea|||5|||idea-1==';
  const shown = 'IdeaMarkupComponent(5)';
  expect(read(`\\boxed{${idea}}`, annotatedLists)).toBe(`\\boxed{${shown}}`);
  expect(read(`H<sub>${idea}</sub>O`, annotatedLists)).toBe(`HIndexMd(${shown})O`);
  expect(read(`甲 | 乙\n-|-\n${idea} | 6`, annotatedLists)).toBe(`TableMd(甲|乙/|)\n${shown} | 6`);
  const highlight = 'hp^h-1^丙 | 丁hs^h-1^';
  expect(read(`甲 | 乙\n-|-\n${highlight}`, annotatedLists)).toBe(
    'TableMd(甲|乙/|)\nHighlightMarkupComponent(丙 | 丁)',
  );
});

// The numbers are the levels of the blocks in text order. In the row with a fence, one blank still
// means level 0, two blanks give level 1, and the fence at four blanks lies below the item at two,
// so level 2.
test.each([
  ['- 甲\n  - 乙\n    - 丙\n      - 丁\n- 戊', [0, 1, 2, 3, 0]],
  ['- 甲\n    - 乙\n        - 丙\n    - 丁', [0, 1, 2, 1]],
  ['1. 甲\n   - 乙\n     - 丙\n2. 丁', [0, 1, 2, 0]],
  ['- 甲\n\t- 乙\n\t\t- 丙', [0, 1, 2]],
  ['- 甲\n - 乙\n  - 丙\n    ```\n    a\n    ```', [0, 0, 1, 2]],
  // Blank lines between the items
  ['- 甲\n\n  - 乙\n\n    说明\n\n    - 丙\n\n甲\n\n  - 乙', [0, 1, 2, 2, 1]],
])('%j stands in by levels', (text, levels) => {
  const { paragraphs } = parseMarkdown(text, baseLists);
  // Plain strings have no level. In the last row the unindented 甲 is such a string, so six lines
  // of text give five levels.
  const blocks = paragraphs.flatMap(({ spans }) => spans).filter((span) => typeof span !== 'string');
  expect(blocks.map(({ level }) => level)).toEqual(levels);
});

// The bold text covers places 1 to 5 and the line break is at 6. The item begins at 7, where its
// blanks start, not at its dash. Three blanks give level 1 even with no item above.
test('offsets and levels', () => {
  const [, bold, , item] = cutParagraph('甲**乙**\n   - 丙', baseLists).spans;
  expect(bold).toMatchObject({ offset: 1, source: '**乙**', level: 0 });
  expect(item).toMatchObject({ offset: 7, level: 1, content: { item: { text: '丙' } } });
});

describe('hostile texts', () => {
  // Many of these parts open something that never closes. A reader that searched to the end of the
  // text from every opening would need time that grows with the square of the length.
  test('are read in proportion to their length', () => {
    const parts = [
      '[',
      '![',
      '[a](',
      '![a](b ',
      '**a ',
      '*a ',
      '~~a ',
      '==a ',
      '_',
      '\\(',
      '\\[',
      '\\begin{a}',
      '【[1',
      '|a',
      '`',
      '`a``',
      '$a$$',
      '\\',
      '- ',
      'q^1^',
      'hp^h-1^hs^h-2^',
      '==idea|||a',
      '\\text{',
      '\\sqrt[',
      '<b>a',
      'a ** ',
      'a|b\n-|-\n',
      '<p>',
      '<p>a</div>',
      '<table>',
      '<table><tr><td>a</table>',
      '<tr><td>',
      '<li>',
      '<ol><li>a',
      '<code>',
      '<mark a',
    ];
    for (const part of parts) {
      // Every text has about 100,000 characters, however long its part is; `repeat` rounds a
      // broken count down.
      const text = part.repeat(100_000 / part.length);
      expect(
        processorTime(() => cutParagraph(text, annotatedLists)),
        part,
      ).toBeLessThan(3000);
    }
  });

  test('nest no deeper than a page can hold, and lose nothing', () => {
    const nested = read(`${'>'.repeat(3000)}甲`);
    // The cutter still cuts at depth 100 and returns plain text below that. Depths 0 to 100 make
    // 101 quotes, each using up one `>`, so 3000 - 101 = 2899 signs remain as text.
    expect(nested.match(/CustomBlockQuote/g)).toHaveLength(101);
    expect(nested).toContain(`${'>'.repeat(2899)}甲`);
  });

  // A first row of 5000 cells stands above 5000 rows of one cell. Filling up the short rows would
  // make 25 million cells, so the table holds its source as text instead. The last line break
  // stays outside it.
  test('make no table of empty cells', () => {
    const text = `|${'a|'.repeat(5000)}\n${'|a|\n'.repeat(5000)}`;
    expect(read(text)).toBe(`TableMd(${text.trimEnd()})\n`);
  });
});
