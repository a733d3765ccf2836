/**
 * A text that is read from left to right. It remembers where each search ended, so that ten thousand openings without
 * an end don't search the rest of the text ten thousand times.
 */
export class TextScan {
  private readonly _searches = new Map<RegExp, { from: number; match: RegExpExecArray | null }>();

  constructor(readonly text: string) {}

  /** The match of a sticky expression exactly at `position`. */
  at(pattern: RegExp, position: number): RegExpExecArray | null {
    pattern.lastIndex = position;
    return pattern.exec(this.text);
  }

  /** The first match of a global expression from `from` on. One expression is asked with growing `from` only. */
  next(pattern: RegExp, from: number): RegExpExecArray | null {
    const last = this._searches.get(pattern);
    if (last && from >= last.from && (!last.match || last.match.index >= from)) return last.match;
    pattern.lastIndex = from;
    const match = pattern.exec(this.text);
    this._searches.set(pattern, { from, match });
    return match;
  }
}
