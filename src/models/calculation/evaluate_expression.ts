import {
  add,
  asWhole,
  callFunction,
  e,
  factorial,
  functionNames,
  known,
  pi,
  power,
  Real,
  remainder,
} from './arithmetic';

/** A number, the name of a function with its parenthesis, a constant, "mod" or a sign. */
const token = new RegExp(
  String.raw`(?:\d+(?:\.\d*)?|\.\d+)(?![\d.])|(?:${functionNames.join('|')})\(|mod|pi|π|e|[-+*/^%!()]`,
  'y',
);
const beginsValue = /^[\d.a-zπ(]/;

/**
 * Reads a typed expression once, from left to right, and reckons on the way. From the loosest to the tightest: sums;
 * products, also of values that only stand side by side; a minus before a value; powers, from the right; "%", "!" and
 * "mod", which belong to the value before them.
 */
class Expression {
  readonly #tokens: readonly string[];
  readonly #isDegreeMode: boolean;
  #place = 0;

  constructor(text: string, isDegreeMode: boolean) {
    this.#tokens = readTokens(text);
    this.#isDegreeMode = isDegreeMode;
  }

  evaluate(): Real {
    const value = this.#sum();
    if (this.#next !== undefined) throw this.#refusal();
    return value;
  }

  get #next(): string | undefined {
    return this.#tokens[this.#place];
  }

  #take(...wanted: readonly string[]): string | null {
    const next = this.#next;
    if (next === undefined || !wanted.includes(next)) return null;
    this.#place++;
    return next;
  }

  #refusal(): Error {
    return new Error(`Unexpected ${this.#next ?? 'end'} at ${this.#place}`);
  }

  #sum(): Real {
    let value = this.#product();
    for (let sign = this.#take('+', '-'); sign; sign = this.#take('+', '-')) {
      const other = this.#product();
      value = known(add(value, sign === '+' ? other : other.neg()));
    }
    return value;
  }

  #product(): Real {
    let value = this.#signed();
    while (true) {
      if (this.#take('/')) value = known(value.div(this.#signed()));
      else if (this.#take('*')) value = known(value.times(this.#signed()));
      else if (this.#next !== 'mod' && beginsValue.test(this.#next ?? '')) value = known(value.times(this.#power()));
      else return value;
    }
  }

  #signed(): Real {
    return this.#take('-') ? this.#signed().neg() : this.#power();
  }

  #power(): Real {
    const base = this.#value();
    return this.#take('^') ? known(power(base, this.#signed())) : base;
  }

  #value(): Real {
    let value = this.#single();
    while (true) {
      if (this.#take('%')) value = value.div(100);
      else if (this.#take('!')) value = known(factorial(value));
      else if (this.#take('mod')) value = known(remainder(value, this.#divisor()));
      else return value;
    }
  }

  #divisor(): Real {
    return this.#take('-') ? this.#divisor().neg() : this.#single();
  }

  #single(): Real {
    const next = this.#next;
    if (next === undefined || next === 'mod' || !beginsValue.test(next)) throw this.#refusal();
    this.#place++;
    if (next === 'pi' || next === 'π') return pi;
    if (next === 'e') return e;
    if (!next.endsWith('(')) return known(new Real(next));
    const inner = this.#sum();
    // At the end a parenthesis may stay open: the key of each function opens one.
    if (!this.#take(')') && this.#next !== undefined) throw this.#refusal();
    return next === '(' ? inner : known(callFunction(next.slice(0, -1), inner, this.#isDegreeMode));
  }
}

function readTokens(text: string): string[] {
  const tokens: string[] = [];
  token.lastIndex = 0;
  for (let place = 0; place < text.length; place = token.lastIndex) {
    const found = token.exec(text);
    if (!found) throw new Error(`Unreadable at ${place}`);
    tokens.push(found[0]);
  }
  return tokens;
}

/** Fails for what is no expression, and for what has no finite value. */
export const evaluateExpression = (text: string, isDegreeMode: boolean): Real =>
  asWhole(new Expression(text, isDegreeMode).evaluate());
