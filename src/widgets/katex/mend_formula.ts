/** Commands of school formulas that the renderer doesn't know. */
export const schoolMacros: Readonly<Record<string, string>> = {
  '\\overparen': '\\overset{\\frown}{#1}',
  '\\wideparen': '\\overparen{#1}',
  '\\overarc': '\\overparen{#1}',
  '\\mbox': '\\text{#1}',
  '\\parallelogram': '\\text{▱}',
  '\\varparallel': '\\parallel',
  '\\Rt': '\\mathrm{Rt}',
  '\\celsius': '\\text{℃}',
  '\\ohm': '\\Omega',
  '\\permil': '\\text{‰}',
  '\\arccot': '\\operatorname{arccot}',
  '\\label': '',
};

/** Turns what models and students write into what the renderer accepts and they meant. */
export function mendFormula(tex: string, isInline: boolean): string {
  const text = tex
    // A blank to fill in.
    .replace(/(?:\\?_){3,}/g, '\\underline{\\qquad}')
    .replace(
      /\\begin\{tabular\}(?:\[\w\])?\{((?:[^{}]|\{[^{}]*\})*)\}((?:(?!\\begin\{tabular\})[\s\S])*?)\\end\{tabular\}/g,
      toArray,
    )
    // The renderer numbers only whole displayed formulas; the number is written behind instead.
    .replace(/\\tag\{((?:[^{}]|\{[^{}]*\})*)\}/g, '\\qquad ($1)')
    // Units with powers stand in "\text", which takes none, and a percent sign would hide the rest of its line.
    .replace(/\\text\{([^{}$]*)\}/g, (text, unit) => (/[_^]/.test(unit) ? `\\mathrm{${unit}}` : text))
    .replace(/(?<!\\)%/g, '\\%');
  return isInline ? defaultLatexWorkaround(text) : text;
}

/** The renderer draws arrays of formulas, but no tables of text. */
function toArray(_table: string, columns: string, body: string): string {
  const rows = body.split('\\\\').map((row) => {
    const [lines] = /^\s*(?:\\hline\s*)*/.exec(row)!;
    const cells = row.slice(lines.length).split(/(?<!\\)&/);
    return lines + cells.map((cell) => (cell.trim() ? `\\text{${cell.trim()}}` : '')).join('&');
  });
  return `\\begin{array}{${columns.replace(/[pmb]\{[^{}]*\}/g, 'l')}}${rows.join('\\\\')}\\end{array}`;
}

/** What only inline formulas need: displayed ones may have lines of their own. */
export function defaultLatexWorkaround(formula: string): string {
  const hasLines = /\\(?:begin|end)\{|\\substack/.test(formula);
  const unescaped = hasLines ? formula : formula.replace(/\\([[\]])/g, '$1').replaceAll('\\\\', '\\');
  // Braces that show are written by name, so that those that group can be counted.
  let text = unescaped.replaceAll('\\{', '\\lbrace ').replaceAll('\\}', '\\rbrace ');
  if (text.includes('\\[') && text.includes('\\]')) text = `\\displaystyle ${text.replace(/\\[[\]]/g, '')}`;
  return balanceBraces(text.replace(/\\(begin|end)\{(?:align|split)\*?\}/g, '\\$1{aligned}'));
}

function balanceBraces(text: string): string {
  const surplus = text.split('}').length - text.split('{').length;
  if (surplus < 0) return text + '}'.repeat(-surplus);
  return surplus > 0 && text.endsWith('}'.repeat(surplus)) ? text.slice(0, -surplus) : text;
}
