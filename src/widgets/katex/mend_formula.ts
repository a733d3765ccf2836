import { unitSigns, withCharacters } from '@/markdown_text/named_characters';

/** Commands of school formulas that the renderer doesn't know. */
export const schoolMacros: Readonly<Record<string, string>> = {
  ...Object.fromEntries(Array.from(unitSigns, ([name, sign]) => [`\\${name}`, sign])),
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
  '\\arcsec': '\\operatorname{arcsec}',
  '\\arccsc': '\\operatorname{arccsc}',
  '\\textdegree': '\\degree',
  '\\abs': '\\left|#1\\right|',
  '\\SI': '#1\\,\\mathrm{#2}',
  '\\unit': '\\mathrm{#1}',
  // Names for a document, which show nothing.
  '\\label': '\\@firstoftwo{}{#1}',
  '\\require': '\\@firstoftwo{}{#1}',
};

/** Environments that number their lines, by those that do the same without, and within a line, too. */
const environments: Readonly<Record<string, string>> = {
  equation: 'gathered',
  gather: 'gathered',
  multline: 'gathered',
  align: 'aligned',
  split: 'aligned',
  eqnarray: 'aligned',
  alignat: 'alignedat',
};
const numbered = new RegExp(String.raw`\\(begin|end)\{(${Object.keys(environments).join('|')})\*?\}`, 'g');

/** Turns what models and students write into what the renderer accepts and they meant. */
export function mendFormula(tex: string, isInline: boolean): string {
  const text = withCharacters(isEscapedTwice(tex) ? tex.replaceAll('\\\\', '\\') : tex)
    // A blank to fill in.
    .replace(/(?:\\?_){3,}/g, '\\underline{\\qquad}')
    .replace(
      /\\begin\{tabular\}(?:\[\w\])?\{((?:[^{}]|\{[^{}]*\})*)\}((?:(?!\\begin\{tabular\})[\s\S])*?)\\end\{tabular\}/g,
      toArray,
    )
    .replace(numbered, (_, edge, name) => `\\${edge}{${environments[name]}}`)
    // The renderer numbers only whole displayed formulas; the number is written behind instead.
    .replace(/\\tag\{((?:[^{}]|\{[^{}]*\})*)\}/g, '\\qquad ($1)')
    // Units with powers stand in "\text", which takes none, and a percent sign would hide the rest of its line.
    .replace(/\\text\{([^{}$]*)\}/g, (text, unit) => (/[_^]/.test(unit) ? `\\mathrm{${unit}}` : text))
    .replace(/(?<!\\)%/g, '\\%');
  if (!isInline) return text;
  // Before a single letter, two backslashes part two lines. All others were escaped twice.
  const hasLines = /\\\\[A-Za-z](?![A-Za-z])/.test(text) && !linesAllowed.test(text);
  return defaultLatexWorkaround(hasLines ? asLines(text) : text);
}

const linesAllowed = /\\(?:begin|end)\{|\\substack/;

/** Whether no backslash stands alone, not even before a command. */
const isEscapedTwice = (tex: string) => /\\\\[a-z]{2}/.test(tex) && !/(?<!\\)(?:\\\\)*\\(?!\\)/.test(tex);

/** Gives the lines of a formula the environment that the renderer asks for. */
export function asLines(tex: string): string {
  const lines = tex.includes('&') ? tex : `&${tex.replaceAll('\\\\', '\\\\&')}`;
  return `\\begin{aligned}${lines}\\end{aligned}`;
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
  const unescaped = linesAllowed.test(formula) ? formula : formula.replace(/\\([[\]])/g, '$1').replaceAll('\\\\', '\\');
  // Braces that show are written by name, so that those that group can be counted.
  let text = unescaped.replaceAll('\\{', '\\lbrace ').replaceAll('\\}', '\\rbrace ');
  if (text.includes('\\[') && text.includes('\\]')) text = `\\displaystyle ${text.replace(/\\[[\]]/g, '')}`;
  return balanceBraces(text);
}

function balanceBraces(text: string): string {
  const surplus = text.split('}').length - text.split('{').length;
  if (surplus < 0) return text + '}'.repeat(-surplus);
  return surplus > 0 && text.endsWith('}'.repeat(surplus)) ? text.slice(0, -surplus) : text;
}
