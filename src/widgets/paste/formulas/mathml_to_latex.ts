/*
 * Turns a MathML tree into LaTeX by recursive descent: `read` picks a case by element name, and
 * its helpers call back into it for their children. An annotation with the TeX source, where there
 * is one, is returned instead, and the tree is not walked. The tables of signs depend on position:
 * the same arrow is a sign by itself, a command as the base of limits, and an accent above
 * something else. Children may be missing, as in half a selected formula, and then leave their
 * place empty.
 */
import { functionNames } from '@/markdown_text/named_characters';
import { withUsualSigns } from '../printed_signs';

/** What a formula means that a web page gives as MathML. The packages for this lose signs of chemical equations. */
export function mathmlToLatex(math: Element): string {
  const source = math.querySelector('annotation[encoding="application/x-tex"]')?.textContent;
  return (source ?? joinedWords(read(math))).trim();
}

/** Some renderers write each Chinese character as a text of its own. */
export const joinedWords = (tex: string): string =>
  tex.replace(/(?<=\p{Script=Han})\}\\text\{(?=\p{Script=Han})/gu, '');

function read(node: Element): string {
  const children = [...node.children];
  // A function, so that cases which hand the elements to a helper don't read them here as well;
  // every level of nesting would double the work.
  const parts = () => children.map(read);
  switch (node.localName) {
    case 'mi':
    case 'mn':
    case 'mo':
      return children.length > 0 ? parts().join('') : readSign(node);
    case 'mtext':
    case 'ms':
      return readText(shownText(node));
    case 'mspace':
      // Only a width from 1em up counts: "2em" gives one \quad, while "0.1667em" and negative
      // widths give nothing.
      return /^[1-9][\d.]*em$/.test(node.getAttribute('width') ?? '') ? '\\quad ' : '';
    case 'mfrac': {
      const [upper = '', lower = ''] = parts();
      // "0" and "0px" mean no line, but "0.5px" is a thin one, hence the look ahead for a point.
      const hasLine = !/^0(?!\.)/.test(node.getAttribute('linethickness') ?? '');
      return hasLine ? `\\frac{${upper}}{${lower}}` : `{${upper} \\atop ${lower}}`;
    }
    case 'msqrt':
      return `\\sqrt{${parts().join('')}}`;
    case 'mroot': {
      // MathML names the base first, LaTeX the degree.
      const [base = '', degree = ''] = parts();
      return `\\sqrt[${degree}]{${base}}`;
    }
    case 'msub':
      return readScripts(children[0], children[1]);
    case 'msup':
      return readScripts(children[0], undefined, children[1]);
    case 'msubsup':
      return readScripts(...children);
    case 'munder':
      return readLimits(children[0], children[1]);
    case 'mover':
      return readLimits(children[0], undefined, children[1]);
    case 'munderover':
      return readLimits(...children);
    case 'mfenced': {
      // A missing attribute means parentheses, an empty one no bracket, which `fence` writes as
      // ".".
      const [open, close] = [node.getAttribute('open') ?? '(', node.getAttribute('close') ?? ')'];
      return `\\left${fence(open)}${parts().join(',')}\\right${fence(close)}`;
    }
    case 'mtable':
      return readTable(node, children);
    case 'menclose': {
      const content = parts().join('');
      const command = enclosures.find(([notation]) => notation.test(node.getAttribute('notation') ?? ''))?.[1];
      return command ? `\\${command}{${content}}` : content;
    }
    case 'mphantom':
    case 'annotation':
    case 'annotation-xml':
      return '';
    default:
      return readRow(children);
  }
}

/** Function application and the like have signs that nobody sees. */
const shownText = (node: Element) =>
  withUsualSigns(node.textContent.replace(/[\u2061-\u2064]/g, '').replaceAll('\u00A0', ' '));
const textOf = (node: Element) => shownText(node).trim();
const escaped = (text: string) => text.replace(/[%#&$_{}]/g, '\\$&');

/** Thin blanks only set the look. */
const readText = (text: string) => (text.trim() ? `\\text{${escaped(text)}}` : text.includes(' ') ? '\\ ' : '');

const signs: Readonly<Record<string, string>> = {
  '−': '-',
  '∗': '*',
  '′': '\\prime ',
  '△': '\\triangle ',
  '∥': '\\parallel ',
  '\\': '\\backslash ',
};
const looks: Readonly<Record<string, string>> = {
  bold: 'mathbf',
  'bold-italic': 'boldsymbol',
  'double-struck': 'mathbb',
  script: 'mathcal',
};

function readSign(node: Element): string {
  const text = textOf(node);
  if (functionNames.test(text)) return `\\${text} `;
  const variant = node.getAttribute('mathvariant') ?? '';
  if (looks[variant]) return `\\${looks[variant]}{${escaped(text)}}`;
  // A single letter is italic unless its variant is "normal", but longer names are upright by
  // themselves: "kg" becomes \mathrm{kg}, and "x" stays "x".
  const isUpright = node.localName !== 'mn' && (text.length > 1 || variant === 'normal');
  if (isUpright && /^[A-Za-z]+$/.test(text)) return `\\mathrm{${text}}`;
  if (text === '∣') return node.localName === 'mi' ? '|' : '\\mid ';
  return signs[text] ?? escaped(text);
}

function readScripts(base?: Element, lower?: Element, upper?: Element): string {
  const text = base ? read(base) : '';
  // Without braces, a script would belong only to the last sign of a composed base: a+b squared
  // must be {a+b}^{2}. A base that is missing or empty becomes {}, so that the script doesn't move
  // to the sign before it.
  return (base?.children.length ? `{${text}}` : text || '{}') + limits(lower, upper);
}

const limits = (lower?: Element, upper?: Element) => script('_', lower) + script('^', upper);

function script(sign: string, part?: Element): string {
  const text = part ? read(part) : '';
  return text && `${sign}{${text}}`;
}

const arrows: Readonly<Record<string, string>> = {
  '→': 'xrightarrow',
  '←': 'xleftarrow',
  '⇌': 'xrightleftharpoons',
  '=': 'xlongequal',
  // Some renderers put it together of four pieces.
  '↽−−⇀': 'xrightleftharpoons',
};
/**
 * Renderers write one mark with different characters, so several keys share a command. The reader
 * of field formulas looks up its marks here, too.
 */
export const accentsAbove: Readonly<Record<string, string>> = {
  '→': 'overrightarrow',
  '\u20D7': 'vec',
  '^': 'hat',
  ˆ: 'hat',
  '~': 'tilde',
  '˜': 'tilde',
  '\u0302': 'hat',
  '\u0303': 'tilde',
  '\u0304': 'overline',
  '\u0305': 'overline',
  '\u0307': 'dot',
  '˙': 'dot',
  '¨': 'ddot',
  '¯': 'overline',
  ˉ: 'overline',
  '‾': 'overline',
  '―': 'overline',
  '–': 'overline',
  '−': 'overline',
  '-': 'overline',
  '⏞': 'overbrace',
};
const accentsBelow: Readonly<Record<string, string>> = {
  '‾': 'underline',
  '–': 'underline',
  '―': 'underline',
  _: 'underline',
  '⏟': 'underbrace',
};
/**
 * The first match wins. The anchored patterns need a notation that stands alone; with "top left",
 * the content is kept without lines.
 */
const enclosures: readonly [notation: RegExp, command: string][] = [
  [/box/, 'boxed'],
  [/strike/, 'cancel'],
  [/^top$/, 'overline'],
  [/^bottom$/, 'underline'],
  [/^radical$/, 'sqrt'],
];

function readLimits(base?: Element, lower?: Element, upper?: Element): string {
  if (!base) return '';
  const sign = textOf(base);
  // Here the lower half of the double arrow is the base and the upper half its limit. This must
  // come before the accents, which would stack the two.
  if (sign === '↽−' && upper && textOf(upper) === '−⇀') return '⇌';
  if (/^[∑∏⋃⋂∫∬∮]$/.test(sign) || functionNames.test(sign)) return read(base) + limits(lower, upper);
  // The text below is optional in LaTeX, but the braces for the text above are not, and stay even
  // when empty.
  if (arrows[sign]) return `\\${arrows[sign]}${lower ? `[${read(lower)}]` : ''}{${upper ? read(upper) : ''}}`;
  let text = read(base);
  for (const [part, accents, command] of [
    [upper, accentsAbove, 'overset'],
    [lower, accentsBelow, 'underset'],
  ] as const) {
    if (!part) continue;
    const narrow = accents[textOf(part)];
    // An arc over two points, say.
    const accent = sign.length > 1 && /^(?:hat|tilde)$/.test(narrow ?? '') ? `wide${narrow}` : narrow;
    text = accent ? `\\${accent}{${text}}` : `\\${command}{${read(part)}}{${text}}`;
  }
  return text;
}

/** Brackets grow with what stands between them, and with a table that they open. */
function readRow(children: Element[]): string {
  const [first, second] = children;
  const last = children.at(-1);
  const parts = children.map(read);
  // A second child is required, or a lone bracket would be its own partner. A table right after
  // the opening bracket needs no closing one, as in a distinction of cases; "\right." then ends
  // the pair that LaTeX demands.
  if (!second || !isFence(first) || !(isFence(last) || second.localName === 'mtable')) return parts.join('');
  const close = isFence(last) ? fence(textOf(last!)) : '.';
  return `\\left${fence(textOf(first!))}${parts.slice(1, isFence(last) ? -1 : undefined).join('')}\\right${close}`;
}

/**
 * An empty operator counts as well: it is an invisible bracket.
 */
function isFence(node: Element | undefined): boolean {
  return (
    node?.localName === 'mo' && node.getAttribute('stretchy') !== 'false' && /^[()[\]{}|∣‖⟨⟩⌊⌋⌈⌉]?$/.test(textOf(node))
  );
}

const fence = (sign: string) => ({ '': '.', '{': '\\{', '}': '\\}', '∣': '|', '‖': '\\|' })[sign] ?? sign;

function readTable(table: Element, rows: Element[]): string {
  const alignments = (table.getAttribute('columnalign') ?? 'center').split(' ');
  const cells = rows.map((row) => [...row.children].map(read));
  const lines = (table.getAttribute('rowlines') ?? '').split(' ');
  // Entry index - 1 is the line above a row: with "none solid", only the third row gets \hline.
  const body = cells.reduce((above, row, index) => {
    // The last of the lines holds for all further rows.
    const isLined = /solid|dashed/.test(lines[index - 1] ?? lines.at(-1)!);
    return index === 0 ? row.join('&') : `${above}\\\\${isLined ? '\\hline ' : ''}${row.join('&')}`;
  }, '');
  if (alignments[0] === 'right' && alignments[1] === 'left') return `\\begin{aligned}${body}\\end{aligned}`;
  // The first row sets the number of columns, and the last alignment is repeated for those without
  // their own: "left" over three cells gives "lll".
  const columns = cells[0]?.map((_, column) => (alignments[column] ?? alignments.at(-1)!)[0]).join('') ?? '';
  return `\\begin{array}{${columns}}${body}\\end{array}`;
}
