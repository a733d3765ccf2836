import { commandText, functionNames, withCharacters } from './named_characters';

const table = (plain: string, moved: string): Readonly<Record<string, string>> =>
  Object.fromEntries([...plain].map((character, index) => [character, moved[index]!]));

const raised = table('0123456789+-−=()n', '⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁻⁼⁽⁾ⁿ');
const lowered = table('0123456789+-−=()', '₀₁₂₃₄₅₆₇₈₉₊₋₋₌₍₎');
const degrees = { ...raised, ...table('abcdefghijklmoprstuvwxyz', 'ᵃᵇᶜᵈᵉᶠᵍʰⁱʲᵏˡᵐᵒᵖʳˢᵗᵘᵛʷˣʸᶻ') };

/** Marks that join the sign before them. */
const marksOfEach: Readonly<Record<string, string>> = {
  bar: '\u0304',
  overline: '\u0305',
  dot: '\u0307',
  ddot: '\u0308',
};
const marksOfAll: Readonly<Record<string, string>> = {
  vec: '\u20D7',
  overrightarrow: '\u20D7',
  hat: '\u0302',
  widehat: '\u0302',
  tilde: '\u0303',
  widetilde: '\u0303',
};

/** Stands before the degree of a root, which is no power of the sign before: 2·³√8. */
const rootStart = '\u2061';
/** Stand around a fraction: 3½ is "3 1/2", and two of them in a row are a product. */
const [fractionStart, fractionEnd] = ['\u2064', '\u2062'];
/** Stands before an index. Where that follows no sign, as in ₉₂²³⁵U, it would become a number with a power. */
const indexStart = '\u2063';

/** Nobody reads more in one line. */
const longest = 1000;

/**
 * A formula in one line of text, as a student would type it: "\frac{1}{2}mv^2" is "1/2mv²". Indices stand as in "CO2",
 * so that a search finds them, except where they would change a number: "log₂8".
 */
export function formulaToText(tex: string): string {
  const pieces =
    withCharacters(withReactionSigns(tex.slice(0, longest))).match(
      /\\(?:begin|end) *\{[^{}]*\}(?:\{[^{}]*\})?|\\[A-Za-z]+ *|__+|\\?[\s\S]/g,
    ) ?? [];
  const text = new FormulaReader(pieces).readAll();
  return text
    .replace(/(?<![\p{L}\p{M}\p{Nd})\]}′'][⁰¹²³⁴-⁹⁺⁻ⁿ]*)\u2063\d+/gu, (index) => lower(index.slice(1)))
    .replace(/ +(?=[ ^⁰¹²³⁴-⁹⁺⁻ⁿ₀-₎])/g, '')
    .replace(/(?<=[\p{L}\p{M}\p{N})])\u2061/gu, '·')
    .replace(/\u2062\u2064?(?=\d)/g, '·')
    .replace(/(?<=\d)\u2064(?=\d)/g, ' ')
    .replace(/[\u2061-\u2064]/g, '')
    .trim();
}

/** The same right behind a text: that of "3$\frac{1}{2}$" doesn't become 31/2, and "1.3$\overline{4}$" stays one. */
export function formulaBehind(text: string, tex: string): string {
  const formula = formulaToText(tex);
  return /\d$/.test(text) && /^\d+\//.test(formula) ? ` ${formula}` : formula;
}

/** In a reaction a gas is written as "^", what settles as "v". */
function withReactionSigns(tex: string): string {
  if (!tex.includes('\\ce{')) return tex;
  return tex
    .replace(/ \^(?=\s|\}|$)/g, '↑')
    .replace(/ v(?=\s|\}|$)/g, '↓')
    .replace(/<=>>?|<<=>/g, '⇌')
    .replace(/->/g, '→');
}

class FormulaReader {
  #next = 0;
  readonly #pieces: readonly string[];

  constructor(pieces: readonly string[]) {
    this.#pieces = pieces;
  }

  readAll(): string {
    let text = '';
    while (this.#next < this.#pieces.length) text += this.#readUntil('}');
    return text;
  }

  #readUntil(end: string): string {
    let text = '';
    while (this.#next < this.#pieces.length) {
      if (this.#pieces[this.#next] === end) {
        this.#next++;
        break;
      }
      text += this.#readPiece();
    }
    return text;
  }

  /** A sign, or a command with what belongs to it. */
  #readPiece(): string {
    const piece = this.#pieces[this.#next++] ?? '';
    if (piece === '{') return this.#readUntil('}');
    if (piece === '^') return raise(this.#readPiece());
    if (piece === '_') {
      const index = this.#readPiece();
      const next = this.#pieces.slice(this.#next, this.#next + 2).join('');
      return /^ ?\d/.test(next) ? lower(index) : indexStart + index;
    }
    if (piece === '&' || piece === '~') return ' ';
    if (!piece.startsWith('\\')) return piece;
    const name = piece.slice(1).trimEnd();
    if (/^[cdt]?frac$/.test(name))
      return `${fractionStart}${term(this.#readPiece())}/${term(this.#readPiece())}${fractionEnd}`;
    if (/^[dt]?binom$/.test(name)) return `C(${this.#readPiece()},${this.#readPiece()})`;
    if (name === 'sqrt') {
      const degree = this.#pieces[this.#next] === '[' ? this.#readUntil(']').slice(1) : '';
      const start = degree && rootStart + (moved(degree, degrees) ?? `(${degree})`);
      return `${start}√${term(this.#readPiece())}`;
    }
    if (Object.hasOwn(marksOfEach, name)) return this.#readPiece().replace(/[^\s\p{M}]/gu, `$&${marksOfEach[name]}`);
    if (Object.hasOwn(marksOfAll, name)) return this.#readPiece().trimEnd() + marksOfAll[name];
    if (/^(?:over|wide)paren$/.test(name)) return `⌒${this.#readPiece()}`;
    if (/^(?:over|under)set$|^stackrel$/.test(name)) return withRemark(this.#readPiece(), this.#readPiece());
    if (/^(?:over|under)brace$/.test(name)) {
      const inner = this.#readPiece();
      if (!/^[_^]$/.test(this.#pieces[this.#next] ?? '')) return inner;
      this.#next++;
      return withRemark(this.#readPiece(), inner);
    }
    if (name === 'not') return `${this.#readPiece().trim()}\u0338`.normalize('NFC');
    if (/^x(?:longequal|(?:left|right)arrow|rightleftharpoons)$/.test(name)) return this.#readReaction(name);
    // A bracket that has no other side ends with ".".
    if (/^(?:left|right)$/.test(name) && this.#pieces[this.#next] === '.') this.#next++;
    if (name === 'abs') return `|${this.#readPiece()}|`;
    if (functionNames.test(name)) return `${name} `;
    if (/^[{}%$#&_]$/.test(name)) return name;
    return commandText(name) ?? '';
  }

  /** Its conditions stand within the sign: "=点燃=". */
  #readReaction(name: string): string {
    const below = this.#pieces[this.#next] === '[' ? this.#readUntil(']').slice(1) : '';
    const conditions = [this.#readPiece(), below].filter((text) => text.trim()).join('、');
    const sign = reactionSigns[name]!;
    return conditions ? `${sign === '=' ? '=' : '—'}${conditions}${sign}` : sign;
  }
}

const reactionSigns: Readonly<Record<string, string>> = {
  xlongequal: '=',
  xleftarrow: '←',
  xrightarrow: '→',
  xrightleftharpoons: '⇌',
};

/** What stands above or below: "A=点燃=B" is read as it stands, but "31+2" would be another sum than 1+2 with a 3 above. */
const withRemark = (remark: string, text: string) =>
  [remark, text].every((part) => /[\p{L}\p{N}]/u.test(part)) ? `${text.trimEnd()}（${remark}）` : remark + text;

const term = (text: string) => (/^[^-+*/ =]*$/.test(text.trim()) ? text.trim() : `(${text.trim()})`);

/** A power as it stands in text: "³", or "^(n+m)" where there are no such characters. */
export function raise(power: string): string {
  if (/^\s*[o∘]\s*$/.test(power)) return '°';
  // What looks raised by itself, such as "°", and the numbers of footnotes.
  if (/^\s*(?:[°′″℃®™①-⑳]|(?:\[[\d\p{Script=Han}\s,-]+\]\s*)+$)/u.test(power)) return power;
  return moved(power, raised) ?? `^${term(power)}`;
}

/** An index in the same way: "₂", or "_n". */
export const lower = (index: string): string => moved(index, lowered) ?? `_${term(index)}`;

function moved(text: string, characters: Readonly<Record<string, string>>): string | null {
  const found = [...text.trim()].map((character) => characters[character]);
  return found.includes(undefined) ? null : found.join('');
}
