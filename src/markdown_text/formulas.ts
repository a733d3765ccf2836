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
