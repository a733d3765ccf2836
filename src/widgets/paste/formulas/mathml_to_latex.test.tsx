import katex from 'katex';
import 'katex/contrib/mhchem';
import { expect, test } from 'vitest';
import { findFormulas } from '@/markdown_text/formulas';
import { notes } from '@/markdown_text/school_notes';
import { asLines, mendFormula, schoolMacros } from '../../katex/mend_formula';
import { mathmlToLatex } from './mathml_to_latex';

/** The MathML of a page, as the browser copies it: without the source. */
function drawn(tex: string): Element {
  const options = { output: 'mathml', displayMode: true, strict: 'ignore', macros: { ...schoolMacros } } as const;
  const draw = (text: string) => katex.renderToString(mendFormula(text, false), options);
  let html: string;
  try {
    html = draw(tex);
  } catch {
    html = draw(asLines(tex));
  }
  const math = new DOMParser().parseFromString(html, 'text/html').querySelector('math')!;
  math.querySelector('annotation')!.remove();
  return math;
}

test.each([
  [String.raw`\frac12mv^2`, String.raw`\frac{1}{2}mv^{2}`],
  [String.raw`\sqrt[3]{x_1^2}+\sqrt2`, String.raw`\sqrt[3]{x_{1}^{2}}+\sqrt{2}`],
  [String.raw`\vec F\cdot\overline{AB}=|a|\cos\theta`, String.raw`\vec{F}⋅\overline{AB}=|a|\cos θ`],
  [String.raw`\widehat{AB}=\hat{y}`, String.raw`\widehat{AB}=\hat{y}`],
  [String.raw`\lim_{x\to0}\sum_{i=1}^n i`, String.raw`\lim _{x→0}∑_{i=1}^{n}i`],
  [String.raw`2\text{Mg}\xlongequal{\text{点燃}}50\%`, String.raw`2\text{Mg}\xlongequal{\text{点燃}}50\%`],
  [String.raw`A\overset{\Delta}{=}B\xrightarrow[a]{b}C`, String.raw`A\xlongequal{Δ}B\xrightarrow[a]{b}C`],
  [
    String.raw`\left(\begin{matrix}1&2\\3&4\end{matrix}\right]`,
    String.raw`\left(\begin{array}{cc}1&2\\3&4\end{array}\right]`,
  ],
  [String.raw`\begin{cases}x,&y\\1,&2\end{cases}`, String.raw`\left\{\begin{array}{ll}x,&y\\1,&2\end{array}\right.`],
  [String.raw`\begin{aligned}v&=at\end{aligned}`, String.raw`\begin{aligned}v&=at\end{aligned}`],
  [String.raw`f'(x)\!\in\mathbb{R}`, String.raw`f^{\prime }(x)∈\mathbb{R}`],
])('%s', (tex, expected) => {
  expect(mathmlToLatex(drawn(tex))).toBe(expected);
});

test.each([
  ['<mover><mi>z</mi><mo>–</mo></mover>', '\\overline{z}'],
  ['<mn>0.</mn><menclose notation="top"><mn>36</mn></menclose>', '0.\\overline{36}'],
  [
    '<mtable columnalign="right" rowlines="none solid"><mtr><mtd><mn>9</mn></mtd></mtr><mtr><mtd><mn>8</mn></mtd></mtr><mtr><mtd><mn>17</mn></mtd></mtr></mtable>',
    '\\begin{array}{r}9\\\\8\\\\\\hline 17\\end{array}',
  ],
])('lines above signs and between rows are kept: %s', (mathml, expected) => {
  const page = new DOMParser().parseFromString(`<math>${mathml}</math>`, 'text/html');
  expect(mathmlToLatex(page.querySelector('math')!)).toBe(expected);
});

test('half a formula, as a selection may end in it, is read as far as it goes', () => {
  const math = new DOMParser().parseFromString(
    '<math><mfrac><mn>1</mn></mfrac><msup><mi>v</mi></msup></math>',
    'text/html',
  );
  expect(mathmlToLatex(math.querySelector('math')!)).toBe('\\frac{1}{}v');
});

test('no sign of a school formula is lost, and each can be drawn again', () => {
  const signs = (math: Element) => {
    for (const invisible of math.querySelectorAll('mphantom')) invisible.remove();
    return math.textContent.replace(/[\s\u2061]/g, '');
  };
  const formulas = Object.values(notes).flatMap((note) => findFormulas(note).map(({ tex }) => tex));
  expect(formulas.length).toBeGreaterThan(50);
  for (const tex of formulas) {
    expect(signs(drawn(mathmlToLatex(drawn(tex)))), tex).toBe(signs(drawn(tex)));
  }
});
