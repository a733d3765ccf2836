import { commandText, functionNames, withCharacters } from './named_characters';

const raised: Readonly<Record<string, string>> = Object.fromEntries(
  [...'0123456789+-=()n'].map((character, index) => [character, '⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁼⁽⁾ⁿ'[index]!]),
);

/** Nobody reads more in one line. */
const longest = 1000;

/**
 * A formula in one line of text, as a student would type it: "\frac{1}{2}mv^2" is "1/2mv²". Indices stand as in "CO2",
 * so that a search finds them.
 */
export function formulaToText(tex: string): string {
  const pieces =
    withCharacters(tex.slice(0, longest)).match(
      /\\(?:begin|end) *\{[^{}]*\}(?:\{[^{}]*\})?|\\[A-Za-z]+ *|__+|\\?[\s\S]/g,
    ) ?? [];
  const text = new FormulaReader(pieces).readAll();
  return text.replace(/ +(?=[ ^⁰¹²³⁴-⁹⁺⁻ⁿ])/g, '').trim();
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
    if (piece === '_') return '';
    if (piece === '&' || piece === '~') return ' ';
    if (!piece.startsWith('\\')) return piece;
    const name = piece.slice(1).trimEnd();
    if (/^[cdt]?frac$/.test(name)) return `${term(this.#readPiece())}/${term(this.#readPiece())}`;
    if (name === 'sqrt') {
      const root = this.#pieces[this.#next] === '[' ? this.#readUntil(']').slice(1) : '';
      return `${root}√${term(this.#readPiece())}`;
    }
    if (name === 'abs') return `|${this.#readPiece()}|`;
    if (functionNames.test(name)) return `${name} `;
    if (/^[{}%$#&_]$/.test(name)) return name;
    return commandText(name) ?? '';
  }
}

const term = (text: string) => (/^[^-+*/ =]*$/.test(text.trim()) ? text.trim() : `(${text.trim()})`);

/** A power as it stands in text: "³", or "^(n+m)" where there are no such characters. */
export function raise(power: string): string {
  if (/^[°′℃]/.test(power)) return power;
  const characters = [...power.trim()].map((character) => raised[character]);
  return characters.includes(undefined) ? `^${term(power)}` : characters.join('');
}
