export interface TakenOut {
  /** What stood in the text. */
  source: string;
  embed: Record<string, string>;
}

// Code keeps its dollars. A backslash takes its character along, so "\$" delimits nothing. A single dollar never pairs
// across a blank line: that would be two prices. A rule is a whole line.
const pattern = new RegExp(
  [
    String.raw`^(?<fence>\x60{3,})[\s\S]*?^\k<fence>`,
    String.raw`(?<ticks>\x60+)(?:(?!\n[^\S\n]*\n)[^\x60])+\k<ticks>`,
    String.raw`\\[\s\S]`,
    String.raw`\$\$(?<block>(?:\\[\s\S]|(?!\$\$)[^\\])*)\$\$`,
    String.raw`(?<!\$)\$(?!\$)(?<inline>(?:\\[\s\S]|(?!\n[^\S\n]*\n)[^\\$])+)\$(?!\$)`,
    String.raw`^(?<rule>-{3,}|={3,}|_{3,}|\* \* \*)[^\S\n]*$`,
  ].join('|'),
  'gm',
);

/**
 * Takes formulas, and beside formulas also rules, out of a Markdown text, so that no converter can damage them.
 * Their places hold their number between two private characters, which count as letters in Markdown.
 */
export function preprocessLatexFormulas(markdown: string): { text: string; takenOut: TakenOut[] } {
  const takenOut: TakenOut[] = [];
  const hasFormulas = markdown.includes('$$') || (markdown.includes('$') && !markdown.includes('\\$'));
  if (!hasFormulas) return { text: markdown, takenOut };
  const text = markdown.replace(pattern, (source: string, ...rest: unknown[]) => {
    const { block, inline, rule } = rest.at(-1) as Record<string, string | undefined>;
    let embed: Record<string, string>;
    if (block !== undefined) embed = { latex: block.trim() };
    else if (inline !== undefined) embed = { 'latex-inline': inline.trim() };
    else if (rule !== undefined) embed = { divider: '' };
    else return source;
    return `\uE000${takenOut.push({ source, embed }) - 1}\uE001`;
  });
  return { text, takenOut };
}
