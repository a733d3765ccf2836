import type { TextScan } from './text_scan';
import type { MarkdownComponent, SpanContent, TextLook } from './types';

/** The text between a sign and the next closing one. A closing expression that also finds line feeds ends the search. */
function between(scan: TextScan, at: number, sign: string, closing: RegExp): { end: number; inner: string } | null {
  const start = at + sign.length;
  const found = scan.next(closing, start + 1);
  if (!found || found[0] === '\n' || scan.text.charAt(start) === '\n') return null;
  return { end: found.index + found[0].length, inner: scan.text.slice(start, found.index) };
}

interface Sign {
  readonly sign: string;
  /** Where the sign begins something; it stands exactly there. */
  readonly opening: RegExp;
  readonly closing: RegExp;
}

const styled = (name: string, look: TextLook, ...signs: Sign[]): MarkdownComponent => ({
  name,
  isBlock: false,
  openings: signs.map(({ sign }) => sign.charAt(0)).join(''),
  read(scan, at, nesting) {
    const found = readSigned(scan, at, signs);
    return found && { end: found.end, content: { kind: 'styled', look, spans: nesting.inline(found.inner) } };
  },
});

function readSigned(scan: TextScan, at: number, signs: readonly Sign[]) {
  const used = signs.find(({ opening }) => scan.at(opening, at));
  return used ? between(scan, at, used.sign, used.closing) : null;
}

/** Models write some looks in HTML, within one line. */
const tag = (name: string): Sign => ({
  sign: `<${name}>`,
  opening: new RegExp(`<${name}>`, 'iy'),
  closing: new RegExp(`</${name}>|\\n`, 'gi'),
});

const StrikeMd = styled(
  'StrikeMd',
  'strike',
  {
    sign: '~~',
    opening: /(?<!\*)~~/y,
    closing: /(?<!\s)~~(?!\*)|\n/g,
  },
  tag('s'),
  tag('del'),
);

// School texts write products, powers and comparisons with the same signs: "R1*R2", "2**3", "a==b". Non-Chinese letters
// and digits are what these stand between.
const operand = String.raw`(?:(?!\p{Script=Han})\p{L}|[\d₀-₉⁰-⁹])`;
const behindOperand = String.raw`(?:${operand}|[)\]}）］｝])`;
const beforeOperand = String.raw`(?:${operand}|[(\[{（［｛])`;

/** Between blanks, two stars are a power where a number or a single letter stands on both sides: "2 ** 3". */
const power = String.raw`(?<=(?<!\p{L})${operand} +)\*\* +${operand}(?!\p{L})`;

const BoldMd = styled(
  'BoldMd',
  'bold',
  {
    sign: '**',
    // "(1)**Answer**" is bold, "(a+b)**2" is not.
    opening: new RegExp(
      String.raw`(?<!\*)(?!(?<=${operand})\*\*${operand}|(?<=${behindOperand})\*\*\d|${power})\*\*(?!\s+\*\*)`,
      'uy',
    ),
    // Models leave a blank before the signs: "**重点 **是". The next one still closes.
    closing: new RegExp(String.raw`(?!${power})\*\*(?!\*)|\n`, 'gu'),
  },
  tag('b'),
  tag('strong'),
);

const ItalicMd = styled(
  'ItalicMd',
  'italic',
  {
    sign: '*',
    // In "面积=底*高" the sign stands between Chinese words, too.
    opening: new RegExp(String.raw`(?<!\*|${behindOperand}|=[^\s，。；：、！？,;]{1,20})\*(?![\s*\d])`, 'uy'),
    closing: new RegExp(String.raw`(?<![\s*])\*(?!\*|${beforeOperand})`, 'gu'),
  },
  {
    // Underscores are indices ("a_1") and blanks more often than emphasis, which stands around words.
    sign: '_',
    opening: /(?<![\p{L}\d_\\])_(?!\p{Script=Latin}_)(?=[\p{L}"'“‘《])/uy,
    closing: /(?<![\s_\\])_(?![\p{L}\d_])|\n/gu,
  },
  tag('i'),
  tag('em'),
);

/** The looks that words may have. */
export const textStyles: readonly MarkdownComponent[] = [
  StrikeMd,
  BoldMd,
  ItalicMd,
  styled('UnderlineMd', 'underline', tag('u')),
  styled('IndexMd', 'index', tag('sub')),
  styled('PowerMd', 'power', tag('sup')),
];

/** Underscores that are a blank to fill in, with its number if it has one: "____", "__61__", "_17_". */
export const BlankMd: MarkdownComponent = {
  name: 'BlankMd',
  isBlock: false,
  openings: '_\\',
  read(scan, at) {
    const found = scan.at(blank, at);
    if (!found) return null;
    return { end: at + found[0].length, content: { kind: 'blank', text: found[0].replaceAll('\\', '') } };
  },
};

const blank = /(?<![\p{L}\d_])(?:\\?_)+\d{1,3}(?:\\?_)+(?![\p{L}\d_])|(?:\\?_){2,}/uy;

const highlight: Sign = {
  sign: '==',
  opening: new RegExp(String.raw`(?!(?<=${behindOperand})==${operand})==(?![\s=])`, 'uy'),
  closing: /(?<!\s)==|\n/g,
};

export const HighlightedText: MarkdownComponent = {
  name: 'HighlightedText',
  isBlock: false,
  openings: '=',
  read(scan, at) {
    const found = readSigned(scan, at, [highlight]);
    return found && { end: found.end, content: { kind: 'highlight', text: found.inner } satisfies SpanContent };
  },
};
