type LineFormat = Readonly<Record<string, unknown>>;

/** The numbers that a rich text shows before the items of its lists. They are counted, not stored. */
export class ListNumbers {
  /** One count for each depth. */
  #counts: number[] = [];

  /** What the next numbered item at this depth gets. */
  next(depth: number): number {
    return (this.#counts[depth] ?? 0) + 1;
  }

  /** Goes past a line. Indented text, quotations and code stand inside a list, all other text ends it. */
  pass(format: LineFormat, depth: number): void {
    if (format.list) {
      const number = format.list === 'ordered' ? this.next(depth) : (this.#counts[depth] ?? 0);
      this.#counts = [...this.#counts.slice(0, depth), number];
    } else if (format.header || (depth === 0 && !format.blockquote && !format['code-block'])) this.#counts = [];
  }
}
