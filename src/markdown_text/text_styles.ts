import { namesTag } from './html_tags';
import { TextScan } from './text_scan';
import type { MarkdownComponent, SpanContent, TextLook } from './types';

/** The text from `start` to the next closing sign. A closing expression that also finds line feeds ends the search. */
function textTo(closing: RegExp, scan: TextScan, start: number): { end: number; inner: string } | null {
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
    if (!found) return null;
    const { end, inner, lead } = found;
    const spans = namesTag(inner) ? [inner] : nesting.inline(inner);
    return { end, content: { kind: 'styled', look, lead, spans } };
  },
});

function readSigned(scan: TextScan, at: number, signs: readonly Sign[]) {
  for (const { opening, closing } of signs) {
    const lead = scan.at(opening, at)?.[0].length;
    if (lead === undefined) continue;
    const found = textTo(closing, scan, at + lead);
    return found && { ...found, lead };
  }
  return null;
}

/** Models write some looks in HTML, within one line. */
const tag = (name: string, attributes = ''): Sign => ({
  sign: `<${name}>`,
  opening: new RegExp(`<${name}${attributes}>(?!</)`, 'iy'),
  closing: new RegExp(`</${name}>|\\n`, 'gi'),
});

const strike: Sign = { sign: '~~', opening: /(?<!\*)~~/y, closing: /(?<!\s)~~(?!\*)|\n/g };

// School texts write products, powers and comparisons with the same signs: "R1*R2", "2**3", "a==b". Non-Chinese letters
// and digits are what these stand between.
const operand = String.raw`(?:(?!\p{Script=Han})\p{L}|[\d₀-₉⁰-⁹])`;
const behindOperand = String.raw`(?:${operand}|[)\]}）］｝])`;
const beforeOperand = String.raw`(?:${operand}|[(\[{（［｛])`;

// What stands beside a mark of a note is read as if the mark weren't there.
const markEnd = String.raw`(?:hs\^h-\d+\^|\|\|\|[^=|]+==)`;
const markStart = String.raw`(?:hp\^h-\d+\^|q\^\d+\^|==(?:idea|flashcard|association)\|\|\|)`;
const pastMarkEnd = `(?:${markEnd}|(?<!${markEnd}))`;
const pastMarkStart = `(?:${markStart}|(?!${markStart}))`;

/** Between blanks, two stars are a power where a number or a single letter stands on both sides: "2 ** 3". */
const power = String.raw`(?<=(?<!\p{L})${operand} +)\*\* +${operand}(?!\p{L})`;

const bold: Sign = {
  sign: '**',
  // "(1)**Answer**" is bold, "(a+b)**2" is not.
  opening: new RegExp(
    String.raw`(?<!\*)(?!(?<=${operand})\*\*${operand}|(?<=${behindOperand})\*\*\d|${power})\*\*(?!\s+\*\*)`,
    'uy',
  ),
  // Models leave a blank before the signs: "**重点 **是". The next one still closes.
  closing: new RegExp(String.raw`(?!${power})\*\*(?!\*)|\n`, 'gu'),
};

/** What a model colours, centres or unfolds stands out, too. */
const coloured: Sign = {
  sign: '<',
  opening: /<(?:(?:font|span|div|p) [^<>\n]+|center|summary|h[1-6])>(?!<\/)/iy,
  closing: /<\/(?:font|span|div|p|center|summary|h[1-6])>|\n/gi,
};

/** Outside of a formula, too, models write "a_{n+1}" and "10^{-3}". */
const braced = (sign: string, pattern: string): Sign => ({
  sign,
  opening: new RegExp(String.raw`(?<=[\p{L}\d)\]}）]${pastMarkEnd})${pattern}\{(?=[^{}\s]+\})`, 'uy'),
  closing: /\}/g,
});

/** Two of them highlight words, or belong to a mark. */
const equals = '(?<!=)=(?!=(?!=))';

const italic: Sign = {
  sign: '*',
  // In "面积=底*高" the sign stands between Chinese words, too.
  opening: new RegExp(
    String.raw`(?<!(?:\*|${behindOperand}|${equals}[^\s，。；：、！？,;]{1,20})${pastMarkEnd})\*(?![\s*\d])`,
    'uy',
  ),
  closing: new RegExp(String.raw`(?<![\s*])\*(?!${pastMarkStart}(?:\*|${beforeOperand}))`, 'gu'),
};

/** Underscores are indices ("a_1") and blanks more often than emphasis, which stands around words. */
const underscored: Sign = {
  sign: '_',
  opening: new RegExp(String.raw`(?<![\p{L}\d_\\]${pastMarkEnd})_(?!\p{Script=Latin}_)(?=[\p{L}"'“‘《])`, 'uy'),
  closing: new RegExp(String.raw`(?<![\s_\\])_(?!${pastMarkStart}[\p{L}\d_])|\n`, 'gu'),
};

/** The looks that words may have. */
export const textStyles: readonly MarkdownComponent[] = [
  styled('StrikeMd', 'strike', strike, tag('s'), tag('del')),
  styled('BoldMd', 'bold', bold, tag('b'), tag('strong'), coloured),
  styled('ItalicMd', 'italic', italic, underscored, tag('i'), tag('em')),
  styled('UnderlineMd', 'underline', tag('u'), tag('ins')),
  styled('MarkMd', 'highlight', tag('mark', '(?: [^<>\\n]*)?')),
  styled('IndexMd', 'index', tag('sub'), braced('_', '_')),
  styled('PowerMd', 'power', tag('sup'), braced('^', '\\^')),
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

export const blank = /(?<![\p{L}\d_])(?:\\?_)+\d{1,3}(?:\\?_)+(?![\p{L}\d_])|(?:\\?_){2,}/uy;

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

const code: Sign = { sign: '`', opening: /(?<![`A-Za-z])`(?!`)/y, closing: /`|\n/g };
const openable = [bold, strike, highlight, italic, code];

/** The signs that close what the line leaves open. Words have at most three looks at once. */
export function missingSigns(line: string, most = 3): string {
  const scan = new TextScan(line);
  let read = 0;
  for (const { index: at } of line.matchAll(/[*~=`]/g)) {
    const sign = openable.find(({ opening }) => at >= read && scan.at(opening, at));
    if (!sign || scan.literalAround(at)) continue;
    const start = at + sign.sign.length;
    const whole = textTo(sign.closing, scan, start);
    if (!whole) return (sign === code || most === 1 ? '' : missingSigns(line.slice(start), most - 1)) + sign.sign;
    read = whole.end;
  }
  return '';
}
