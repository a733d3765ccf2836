/*
 * Markdown and formulas are turned into plain characters here and compared with fixed strings. The
 * shared school sentences run through the whole conversion, while the later tests pin how single
 * formulas are spelled.
 */
import { expect, test } from 'vitest';
import { schoolSentences } from '@/testing/school_sentences';
import { formulaToText, raise } from './formula_text';
import { markdownToPlainText } from './markdown_plain_text';

test.each(Object.values(schoolSentences).flat())(
  '%j is read in searches and previews as it is seen',
  (markdown, seen) => {
    // The power must be raised before the last step, which would strip its tags and leave "x2" for
    // x².
    const read = seen
      .replace(/⟦(.*?)⟧/g, (_, tex) => formulaToText(tex))
      .replace(/<sup>(.*?)<\/sup>/g, (_, power) => raise(power))
      .replace(/<\/?(?:[bisu]|code|mark|su[bp])>/g, '');
    const words = (text: string) => text.replace(/\s+/g, '');
    expect(words(markdownToPlainText(markdown))).toBe(words(read));
  },
);

test('a mixed number stays one where only its fraction is a formula', () => {
  // The formula's spelling depends on the text before it: "3" needs a blank, or it would read
  // 31/2, while "1.3" goes on as a decimal.
  expect(markdownToPlainText('长3$\\frac{1}{2}$米，1.3$\\dot{4}$')).toBe('长3 1/2米，1.34\u0307');
});

test('a power of several signs is one', () => {
  expect(markdownToPlainText('2^{m-n}，2^{m}，10^{-3}')).toBe('2^(m-n)，2^m，10⁻³');
});

test('a reaction reads as it is drawn: with its arrows, and none of its signs', () => {
  expect(formulaToText('\\ce{CaCO3 + 2HCl -> CaCl2 + H2O + CO2 ^}')).toBe('CaCO3 + 2HCl → CaCl2 + H2O + CO2↑');
  expect(formulaToText('2Mg+O_2\\xlongequal{\\text{点燃}}2MgO')).toBe('2Mg+O2=点燃=2MgO');
  expect(formulaToText('A\\xrightarrow[b]{a}B\\xlongequal{}C')).toBe('A—a、b→B=C');
  expect(formulaToText('\\ce{Ag+ + Cl- <=> AgCl v}')).toBe('Ag+ + Cl- ⇌ AgCl↓');
  // Outside of \ce a blank before "^" makes no gas arrow, and "v" stays a letter.
  expect(formulaToText('a ^2 + v = 1')).toBe('a² + v = 1');
});

// The dot in "2·ⁿ√(x+1)" keeps the root's index from reading as a power of 2.
test.each([
  ['\\sqrt[3]{8}+2\\sqrt[n]{x+1}', '³√8+2·ⁿ√(x+1)'],
  ['\\sin\\sqrt[m]{x}', 'sin ᵐ√x'],
  ['0.\\dot{3}, \\bar{x}, \\overline{AB}', '0.3\u0307, x\u0304, A\u0305B\u0305'],
  ['\\vec a+\\overrightarrow{AB}', 'a\u20D7+AB\u20D7'],
  ['3\\frac{1}{2}, \\frac{1}{2}\\frac{3}{4}', '3 1/2, 1/2·3/4'],
  ['\\overbrace{1+2}^{3}, \\underset{n}{\\underbrace{a+a}}, \\overset{a}{=}', '1+2（3）, a+a（n）, a='],
  ['{}_{92}^{235}U, x_1^2, \\log_2x', '₉₂²³⁵U, x1², log₂x'],
  ['{}^{14}_{6}C, \\binom{5}{2}', '¹⁴₆C, C(5,2)'],
  ['2^{[x]}', '2^[x]'],
  ['\\left\\{x=1\\right.', '{x=1'],
  ['a\\not=b\\not\\in C, \\overset{\\frown}{AB}', 'a≠b∉C, ⌒AB'],
  ['\\complement_U A=\\{x\\mid x\\in U\\}, A\\subsetneqq B', '∁U A={x|x∈U}, A⫋B'],
])('%j reads %j: without these signs it would mean something else', (tex, expected) => {
  expect(formulaToText(tex)).toBe(expected);
});
