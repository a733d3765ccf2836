import { lastUpTo } from './edited_text';
import { type Literal, readLiterals } from './literals';

/**
 * A text that is read from left to right. It remembers where each search ended, so that ten thousand openings without
 * an end don't search the rest of the text ten thousand times.
 */
export class TextScan {
  readonly #searches = new Map<RegExp, { from: number; match: RegExpExecArray | null }>();
  readonly #literals: readonly Literal[];

  constructor(readonly text: string) {
    this.#literals = readLiterals(text);
  }

  /** The match of a sticky expression exactly at `position`. */
  at(pattern: RegExp, position: number): RegExpExecArray | null {
    pattern.lastIndex = position;
    return pattern.exec(this.text);
  }

  /**
   * The first match of a global expression from `from` on, outside of formulas and code. One expression is asked with
   * growing `from` only.
   */
  next(pattern: RegExp, from: number): RegExpExecArray | null {
    const last = this.#searches.get(pattern);
    if (last && from >= last.from && (!last.match || last.match.index >= from)) return last.match;
    pattern.lastIndex = from;
    let match = pattern.exec(this.text);
    for (let literal = match && this.literalAround(match.index); literal; ) {
      pattern.lastIndex = literal.end;
      match = pattern.exec(this.text);
      literal = match && this.literalAround(match.index);
    }
    this.#searches.set(pattern, { from, match });
    return match;
  }

  /** The formula or code to which the character at `position` belongs. */
  literalAround(position: number): Literal | null {
    const literal = lastUpTo(this.#literals, position);
    return literal && position < literal.end ? literal : null;
  }

  /** The formula or code that begins at `position`. */
  literalAt(position: number): Literal | null {
    const literal = this.literalAround(position);
    return literal?.at === position ? literal : null;
  }
}
