import { accentsAbove, joinedWords } from './mathml_to_latex';

/**
 * Word processors know a second kind of formula, a field with a code such as "EQ \f(1,2)", which is in most test papers.
 * Gives it as LaTeX, or null where the code is that of another field, or of pinyin above a character.
 */
export function readFieldFormula(code: string): string | null {
  const [, source] =
    /^\s*eq\s+(?!\\\*)(.+?)(?:\\\* ?\w+ *)?$/is.exec(code.replace(/\s+/g, ' ').replaceAll('－', '-')) ?? [];
  return source ? joinedWords(new FieldReader(source).read().trim()) : null;
}

/** A command, with the switches that set its look: "\b\lc\{(", "\a\vs4\al(", "\s\up6(" */
const command = /\\([a-z]+) ?\d*((?:\\[lrb]c\\.|\\[a-z]+ ?\d*)*) ?\(/iy;

class FieldReader {
  #next = 0;
  readonly #source: string;

  constructor(source: string) {
    this.#source = source;
  }

  read(): string {
    let tex = '';
    // Outside of a command, a comma is a sign like any other.
    while (this.#next < this.#source.length) tex += this.#readPart() + (this.#source[this.#next++] ?? '');
    return tex;
  }

  /** Up to the end of an argument. */
  #readPart(): string {
    let tex = '';
    while (this.#next < this.#source.length && !/[,;)]/.test(this.#source[this.#next]!)) {
      command.lastIndex = this.#next;
      const [found, name, switches] = command.exec(this.#source) ?? [];
      if (found) {
        this.#next += found.length;
        tex += write(name!.toLowerCase(), switches!, this.#readArguments());
      } else if (this.#source[this.#next] === '(') {
        this.#next++;
        tex += `(${this.#readArguments().join(',')})`;
      } else {
        if (this.#source[this.#next] === '\\') this.#next++;
        tex += (this.#source[this.#next++] ?? '').replace(/[%#&$_{}]/, '\\$&').replace(/\p{Script=Han}/u, '\\text{$&}');
      }
    }
    return tex;
  }

  #readArguments(): string[] {
    const parts = [this.#readPart()];
    while (/[,;]/.test(this.#source[this.#next++] ?? '')) parts.push(this.#readPart());
    return parts;
  }
}

function write(name: string, switches: string, parts: readonly string[]): string {
  const [first = '', second = '', third = ''] = parts;
  switch (name) {
    case 'f':
      return `\\frac{${first}}{${second}}`;
    case 'r':
      return parts.length > 1 ? `\\sqrt[${first}]{${second}}` : `\\sqrt{${first}}`;
    case 's':
      if (parts.length > 1) return `^{${first}}_{${second}}`;
      return /\\do/i.test(switches) ? `_{${first}}` : `^{${first}}`;
    case 'do':
      return `_{${first}}`;
    case 'up':
      return `^{${first}}`;
    case 'o':
      // At the left of each other, they are the charge and the index behind a sign.
      return /\\al/i.test(switches) ? `^{${unmoved(first)}}_{${unmoved(second)}}` : writeAbove(parts);
    case 'x':
      return /\\to/i.test(switches) ? `\\overline{${first}}` : `\\boxed{${first}}`;
    case 'i':
      return `${/\\su/i.test(switches) ? '\\sum' : '\\int'}_{${first}}^{${second}}${third}`;
    case 'a': {
      const columns = Number(/\\co ?(\d)/i.exec(switches)?.[1] ?? 1);
      const cells = parts.map((part, index) => (index === 0 ? '' : index % columns ? '&' : '\\\\') + part);
      return `\\begin{array}{${'l'.repeat(columns)}}${cells.join('')}\\end{array}`;
    }
    case 'b':
      return `\\left${bracket(switches, 'l', '(')}${parts.join(',')}\\right${bracket(switches, 'r', ')')}`;
    default:
      return parts.join(',');
  }
}

const unmoved = (part: string) => part.replace(/^[_^]\{(.*)\}$/, '$1');

/** An arrow, a line or the conditions of a reaction stand above or below what they belong to. */
function writeAbove(parts: readonly string[]): string {
  const number = Number(parts.map(unmoved).find((part) => /^(?:1?[1-9]|[12]0)$/.test(part)));
  if (number && parts.includes('○')) return String.fromCodePoint('①'.codePointAt(0)! + number - 1);
  const [base = '', ...others] = [...parts].sort(
    (one, other) => Number(/^[_^]/.test(one)) - Number(/^[_^]/.test(other)),
  );
  return others.reduce((tex, part) => {
    const sign = unmoved(part);
    if (part.startsWith('_')) return `\\underset{${sign}}{${tex}}`;
    return accentsAbove[sign] ? `\\${accentsAbove[sign]}{${tex}}` : `\\overset{${sign}}{${tex}}`;
  }, base);
}

/** Where only one side is named, the other has none. */
function bracket(switches: string, side: 'l' | 'r', usual: string): string {
  const [, sign] = new RegExp(`\\\\[${side}b]c\\\\(.)`, 'i').exec(switches) ?? [];
  if (!sign?.trim()) return switches ? '.' : usual;
  const closing: Record<string, string> = { '(': ')', '[': ']', '{': '}' };
  const own = side === 'r' && /\\bc/i.test(switches) ? (closing[sign] ?? sign) : sign;
  return /[{}]/.test(own) ? `\\${own}` : own;
}
