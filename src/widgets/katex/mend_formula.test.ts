/*
 * Checks the mending of formulas at two levels: the exact text that the mending functions return,
 * and the characters left on the page once the renderer has drawn the result. The second level
 * accepts any rewriting that shows the right signs, in a line as well as displayed.
 */
import { expect, test } from 'vitest';
import { renderFormula } from './katex_renderer';
import { defaultLatexWorkaround, mendFormula } from './mend_formula';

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
  // Closing braces go only when the whole surplus stands at the end: "a}}" loses two, "a}b}" stays
  // as it is.
  expect(defaultLatexWorkaround(written)).toBe(drawn);
});

/**
 * The bare percent sign would start a comment and swallow the rest of the row if it were not
 * escaped.
 */
const table = '\\begin{tabular}{|c|p{2cm}|}\\hline 质量 & $m_1$ \\\\ \\hline 50% & \\\\ \\hline\\end{tabular}';

test.each([
  ['\\overparen{AB}=\\wideparen{CD}', 'AB⌢=CD⌢'],
  ['S_{\\mbox{阴影}}=\\parallelogram ABCD', 'S阴影=▱ABCD'],
  ['\\Rt\\triangle ABC', 'Rt△ABC'],
  ['20\\celsius=20\\textdegree\\text{C}', '20℃=20°C'],
  ['\\SI{5}{m/s}=\\SI{5}{\\meter\\per\\second}，\\unit{kg}', '5m/s=5m/s，kg'],
  ['\\ding{172}+\\ding{183}，\\abs{x}&lt;1', '①+❷，∣x∣<1'],
  ['\\sum_{\\substack{i=1\\\\j=2}}', '∑i=1j=2'],
  [table, '质量50%m1'],
  // Lines are numbered only where the text says so.
  ['\\begin{align}a&=b\\\\c&=d\\end{align}', 'a=bc=d'],
  ['\\begin{equation}a=b\\tag{1}\\end{equation}', 'a=b(1)'],
  ['\\require{cancel}a=b\\label{eq:1}', 'a=b'],
  // Lines without an environment, and a formula that was escaped twice.
  ['x=1\\\\y=2', 'x=1y=2'],
  ['AB=1\\\\BC=2', 'AB=1BC=2'],
  ['x&=1\\\\y&=2', 'x=1y=2'],
  ['\\\\sqrt{2}\\\\times 3', '2×3'],
])('%s is drawn, in a line and by itself', (tex, text) => {
  for (const isInline of [false, true]) {
    const formula = renderFormula(tex, isInline);
    const html = '__html' in formula ? formula.__html : formula.error;
    // Sorted, because the HTML holds stacked parts and table columns in another order than one
    // reads them. This proves which characters appear, not where.
    const letters = (shown: string) => [...shown.replace(/[\s\u200B]/g, '')].sort().join('');
    expect(letters(html.replace(/<[^>]*>/g, '').replaceAll('&lt;', '<'))).toBe(letters(text));
    expect(html).not.toContain('eqn-num');
  }
});

test('a run of underscores is one blank', () => {
  // Three underscores or more make a blank, escaped or not; the single one in x_1 remains a
  // subscript.
  expect(mendFormula('x_1=____，y=\\_\\_\\_', false)).toBe('x_1=\\underline{\\qquad}，y=\\underline{\\qquad}');
});
