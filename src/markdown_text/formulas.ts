import { withoutMarkdownFences } from './fenced_code';
import { readLiterals } from './literals';

export interface FormulaPlace {
  readonly start: number;
  readonly end: number;
  readonly tex: string;
  readonly isInline: boolean;
}

/** The formulas of a text, in order, as the views find them. */
export function findFormulas(text: string): FormulaPlace[] {
  return readLiterals(withoutMarkdownFences(text)).flatMap(({ at, end, content }) => {
    if (content.kind !== 'formula') return [];
    const { tex, isInline } = content;
    return [{ start: at, end, tex, isInline }];
  });
}

/** Other texts than notes and answers hold dollar signs, too: "export PATH=$HOME/bin:$PATH". */
export const isSurelyFormula = ({ tex, isInline }: Pick<FormulaPlace, 'tex' | 'isInline'>): boolean =>
  tex.trim() !== '' && (!isInline || tex.includes('\\') || !words.test(tex.replace(functions, '')));

const functions = /sin|cos|tan|cot|log|lim|max|min|exp/g;
const words = /[a-z]{3}|[，。；！？]|[:;]\s*$/;
