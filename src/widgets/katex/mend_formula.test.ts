import katex from 'katex';
import { expect, test } from 'vitest';
import { defaultLatexWorkaround, mendFormula, schoolMacros } from './mend_formula';

test.each([
  ['A=\\{1,2\\}', 'A=\\lbrace 1,2\\rbrace '],
  ['\\left\\{a_n\\right\\}', '\\left\\lbrace a_n\\right\\rbrace '],
  ['\\begin{cases}\\{x\\\\y\\end{cases}', '\\begin{cases}\\lbrace x\\\\y\\end{cases}'],
  ['\\\\alpha\\[1\\]', '\\alpha[1]'],
  ['\\begin{a}\\end{a}\\[x\\]', '\\displaystyle \\begin{a}\\end{a}x'],
  ['\\frac{a}{b', '\\frac{a}{b}'],
  ['a}}', 'a'],
  ['a}b}', 'a}b}'],
])('a formula written %j is drawn from %j', (written, drawn) => {
  expect(defaultLatexWorkaround(written)).toBe(drawn);
});

const table = '\\begin{tabular}{|c|p{2cm}|}\\hline 质量 & $m_1$ \\\\ \\hline 50% & \\\\ \\hline\\end{tabular}';

test.each([
  ['\\overparen{AB}=\\wideparen{CD}', 'AB⌢=CD⌢'],
  ['S_{\\mbox{阴影}}=\\parallelogram ABCD', 'S阴影=▱ABCD'],
  ['\\Rt\\triangle ABC', 'Rt△ABC'],
  ['20\\celsius', '20℃'],
  ['\\sum_{\\substack{i=1\\\\j=2}}', '∑i=1j=2'],
  [table, '质量50%m1'],
  ['\\begin{align*}a&=b\\end{align*}', 'a=b'],
])('%s is drawn, in a line and by itself', (tex, text) => {
  for (const displayMode of [false, true]) {
    const options = { displayMode, output: 'html', strict: 'ignore', macros: { ...schoolMacros } } as const;
    const html = katex.renderToString(mendFormula(tex, !displayMode), options);
    const letters = (shown: string) => [...shown.replace(/[\s\u200B]/g, '')].sort().join('');
    expect(letters(html.replace(/<[^>]*>/g, ''))).toBe(letters(text));
  }
});

test('a run of underscores is one blank', () => {
  expect(mendFormula('x_1=____，y=\\_\\_\\_', false)).toBe('x_1=\\underline{\\qquad}，y=\\underline{\\qquad}');
});
