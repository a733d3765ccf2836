export interface FormulaPlace {
  readonly start: number;
  readonly end: number;
  readonly tex: string;
  readonly isInline: boolean;
}

// A backslash takes its character along, so "\$" delimits nothing. A single dollar never pairs across a line.
const pattern =
  /\$\$(?<display>(?:\\[\s\S]|[^\\$])+)\$\$|(?<!\$)\$(?!\$)(?<inline>(?:\\.|[^\\$\n])+)\$(?!\$)|\\\((?<round>[^\n]*?)\\\)|\\\[(?<square>[\s\S]*?)\\\]|\\[\s\S]/g;

/** The formulas of a text, in order. */
export function findFormulas(text: string): FormulaPlace[] {
  const found: FormulaPlace[] = [];
  for (const match of text.matchAll(pattern)) {
    const { display, inline, round, square } = match.groups!;
    const tex = display ?? inline ?? round ?? square;
    if (tex === undefined) continue;
    const isInline = (inline ?? round) !== undefined;
    found.push({ start: match.index, end: match.index + match[0].length, tex, isInline });
  }
  return found;
}
