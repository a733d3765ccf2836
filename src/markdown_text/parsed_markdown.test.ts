/*
 * Checks how a Markdown text is cut into paragraphs and what these show, read through one helper
 * that joins the text of the spans and puts formulas in ⟦⟧. One table holds finished texts,
 * another holds texts that are still arriving. Between them, two tests pass an earlier result back
 * in and compare paragraphs by identity and by content. The last test feeds in whole notes one
 * character at a time.
 */
import { expect, test } from 'vitest';
import { baseLists } from './component_lists';
import { type ParsedMarkdown, parseMarkdown } from './parsed_markdown';
import { readSpans } from './read_spans';
import { notes } from './school_notes';

/**
 * An earlier result counts only if it was read with the same lists object, so both readings must
 * get baseLists.
 */
const parse = (text: string, before?: ParsedMarkdown) => parseMarkdown(text, baseLists, { before });

/** What each paragraph shows, formulas in brackets. */
const shown = ({ paragraphs }: ParsedMarkdown) =>
  paragraphs.map(({ spans }) =>
    readSpans(spans)
      .map(({ kind, text }) => (kind === 'embedded' ? `⟦${text}⟧` : text))
      .join(''),
  );

// Each expected string is one paragraph. Four line breaks make two cuts with an empty paragraph
// between them, while of three the last one stays at the start of the next paragraph, as in "\nc".
test.each([
  ['设 $a$，则\n$$b$$', ['设 ⟦a⟧，则\n⟦b⟧']],
  ['a\n\n\n\nb\n\n\nc', ['a', '', 'b', '\nc']],
  ['  \n ', ['']],
  // Prices and code are no formulas
  ['苹果$5。\n\n梨$10。', ['苹果$5。', '梨$10。']],
  ['苹果$5 和 $x$ 元的梨，$10米$长', ['苹果$5 和 ⟦x⟧ 元的梨，⟦10米⟧长']],
  ['苹果$5，$x$ 元的梨，桃US$5，$y$', ['苹果$5，⟦x⟧ 元的梨，桃US$5，⟦y⟧']],
  ['苹果$5。\n \n梨$10。', ['苹果$5。\n \n梨$10。']],
  // Neither are the cells of a spreadsheet, and no sign of them pairs with that of a formula
  ['=RANK(B2,$B$2:$B$10)，$x$', ['=RANK(B2,$B$2:$B$10)，⟦x⟧']],
  ['把=$A2*B$1和=SUM($D:$E)填入$n$格，$B2:$D2（$m$）', ['把=$A2*B$1和=SUM($D:$E)填入⟦n⟧格，$B2:$D2（⟦m⟧）']],
  ['=IF($B2>60,"是","否")\n设$x$，=A1*$B2，$y$', ['=IF($B2>60,"是","否")\n设⟦x⟧，=A1*$B2，⟦y⟧']],
  ['由$R1+R2=10$，$R1=4$，$H2O$，U=$R1×I$，$A$，$B2$', ['由⟦R1+R2=10⟧，⟦R1=4⟧，⟦H2O⟧，U=⟦R1×I⟧，⟦A⟧，⟦B2⟧']],
  ['$a$\n```\necho $HOME $PATH\n```', ['⟦a⟧\necho $HOME $PATH']],
  ['\\$5 [\\$6]\n\n$a$', ['$5 [$6]', '⟦a⟧']],
  // Blank lines in code and in formulas don't end the paragraph, not even in code that is still arriving
  ['```\na\n\n# b\n```  \n\nc', ['a\n\n# b', 'c']],
  ['```\na\n\nb', ['a\n\nb']],
  // A formula in a fence is one
  ['```math\na\n\nb\n```\n\nc', ['⟦     \na\n\nb\n⟧ ', 'c']],
  ['```latex\n设 $a$\n```', ['设 ⟦a⟧']],
  ['$$\na\n\nb\n$$\n\n\\[\na\n\nb\n\\]\n\n$$', ['⟦\na\n\nb\n⟧', '⟦\na\n\nb\n⟧', '$$']],
])('%j', (text, expected) => {
  expect(shown(parse(text))).toEqual(expected);
});

test('a text that grows keeps its earlier paragraphs', () => {
  // The settled start is the text up to 乙, 8 characters with 2 paragraphs. Those come back as the
  // same objects, which toBe demands, and only 乙$ is read again.
  const before = parse('$a$\n\n甲\n\n乙$');
  const after = parse('$a$\n\n甲\n\n乙$b$', before);
  expect(after.paragraphs[0]).toBe(before.paragraphs[0]);
  expect(after.paragraphs[1]).toBe(before.paragraphs[1]);
  expect(shown(after)[2]).toBe('乙⟦b⟧');
});

test('a text that grows or shrinks is cut as if it were read for the first time', () => {
  // While a formula on its own lines lacks its end, the blank lines in it do cut, and a and b are
  // separate paragraphs. Its closing sign joins them later, so nothing from such an opening on may
  // count as settled. The last $$ never gets a partner.
  const text = ' 甲\n\n$$\na\n\nb\n$$\n\n\n乙\n\n\\[\nc\n\nd\n\\]\n\n```\n\n# 丙\n\n丁\n```\n\n$$\n\n戊$x$\n\n己';
  const lengths = Array.from(text, (_, index) => index + 1);
  let before: ParsedMarkdown | undefined;
  for (const length of [...lengths, ...lengths.toReversed()]) {
    before = parse(text.slice(0, length), before);
    // The settled start is compared as well, so a wrong one fails here before it can spoil a later
    // step.
    expect(before).toEqual(parse(text.slice(0, length)));
  }
});

test.each([
  ['设 $x$，则 $\\frac{1}{', '设 ⟦x⟧，则 '],
  ['设 \\(\\text{速度}', '设 '],
  ['设 $$', '设 '],
  ['解：\\beg', '解：'],
  ['解：\\begin{alig', '解：'],
  ['解：\\begin{cases}x', '解：'],
  ['解：$\\begin{cases}x\n', '解：'],
  ['甲<br>乙', '甲\n乙'],
  ['苹果$5。', '苹果$5。'],
  ['速度为 $5\\,\\text', '速度为 '],
  ['质量 \\text{3 kg', '质量 '],
  ['设 \\(x\n```c\nputs("\\n', '设 \\(x\nputs("\\n'],
  ['苹果$5，梨 $x$ 元，桃 2 元', '苹果$5，梨 ⟦x⟧ 元，桃 2 元'],
  ['苹果$5一斤，设 $S_{底}=', '苹果$5一斤，设 '],
  ['当 $F_浮>G_', '当 '],
  // Words have their look from the first one on
  ['**解：**由**结论', '解：由结论'],
  ['1. **结论*', '1. 结论'],
  ['She ***went', 'She went'],
  ['细胞膜的*选择 ', '细胞膜的选择'],
  ['~~go~', 'go'],
  ['用`2**3', '用2**3'],
  ['算2**3', '算2**3'],
  ['甲\n- ', '甲\n'],
  ['甲\n|量|单', '甲\n'],
  ['见[课本](https://a.', '见课本'],
  ['图：![受力](https://a.', '图：'],
  ['数列 a_{n+', '数列 a'],
  ['<font color="red">注意', '注意'],
  ['<mark>重', '重'],
  ['<tr><td>甲', '甲'],
  ['甲\n<li>', '甲\n'],
  // A fence shows nothing until it is known what it holds
  ['甲\n```\n## 惯性\n\n**定', '甲\n'],
  ['甲\n```\n# 求和\ns', '甲\n# 求和\ns'],
  ['```\ns = 1\n``', 's = 1'],
])('of %j, which is still arriving, %j is shown', (text, expected) => {
  // The single expected entry also demands one paragraph, even where a blank line stands in a
  // fence without an end.
  expect(shown(parseMarkdown(text, baseLists, { isGrowing: true }))).toEqual([expected]);
});

test('while school notes arrive, no half formula is drawn and no sign of one is seen', () => {
  const formulasOf = (text: string) => text.match(/⟦[^⟧]*⟧/g) ?? [];
  for (const [subject, note] of Object.entries(notes)) {
    // The formulas of the finished note are the only ones that may appear on the way; one drawn
    // too early would not be among them.
    const whole = new Set(formulasOf(shown(parse(note)).join('\n')));
    let before: ParsedMarkdown | undefined;
    for (let length = 1; length < note.length; length++) {
      before = parseMarkdown(note.slice(0, length), baseLists, { before, isGrowing: true });
      const text = shown(before).at(-1)!;
      const place = `${subject}: ${note.slice(length - 20, length)}`;
      for (const formula of formulasOf(text)) expect(whole, place).toContain(formula);
      // With the drawn formulas taken out, a dollar sign, a command, a tag or an entity is a leak.
      // A note that shows a price in dollars would therefore fail too.
      expect(text.replace(/⟦[^⟧]*⟧/g, ''), place).not.toMatch(/\$|\\[a-z({]|<\/?\w|&\w/i);
    }
  }
});
