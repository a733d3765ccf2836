import { expect, test } from 'vitest';
import { schoolSentences } from '@/testing/school_sentences';
import { formulaToText, raise } from './formula_text';
import { markdownToPlainText } from './markdown_plain_text';

test.each(Object.values(schoolSentences).flat())(
  '%j is read in searches and previews as it is seen',
  (markdown, seen) => {
    const read = seen
      .replace(/⟦(.*?)⟧/g, (_, tex) => formulaToText(tex))
      .replace(/<sup>(.*?)<\/sup>/g, (_, power) => raise(power))
      .replace(/<\/?(?:[bisu]|code|mark|su[bp])>/g, '');
    const words = (text: string) => text.replace(/\s+/g, '');
    expect(words(markdownToPlainText(markdown))).toBe(words(read));
  },
);

test('a reaction reads as it is drawn: with its arrows, and none of its signs', () => {
  expect(formulaToText('\\ce{CaCO3 + 2HCl -> CaCl2 + H2O + CO2 ^}')).toBe('CaCO3 + 2HCl → CaCl2 + H2O + CO2↑');
  expect(formulaToText('2Mg+O_2\\xlongequal{\\text{点燃}}2MgO')).toBe('2Mg+O2=点燃=2MgO');
  expect(formulaToText('A\\xrightarrow[b]{a}B\\xlongequal{}C')).toBe('A—a、b→B=C');
  expect(formulaToText('\\ce{Ag+ + Cl- <=> AgCl v}')).toBe('Ag+ + Cl- ⇌ AgCl↓');
  expect(formulaToText('a ^2 + v = 1')).toBe('a² + v = 1');
});
