import type { TextScan } from './text_scan';

const known = new WeakMap<TextScan, HighlightEnds>();

/** Where the highlights of a text end. Found in one go, so that thousands of unclosed ones cost no search each. */
export class HighlightEnds {
  readonly #ends = new Map<string, number[]>();

  private constructor(text: string) {
    for (const { 1: id, index } of [...text.matchAll(/hs\^h-(\d+)\^/g)].reverse()) {
      const ends = this.#ends.get(id!);
      if (ends) ends.push(index);
      else this.#ends.set(id!, [index]);
    }
  }

  static of(scan: TextScan): HighlightEnds {
    let ends = known.get(scan);
    if (!ends) {
      ends = new HighlightEnds(scan.text);
      known.set(scan, ends);
    }
    return ends;
  }

  /** The first end of the highlight from `from` on. One id is asked with growing `from` only. */
  next(id: string, from: number): number | null {
    const ends = this.#ends.get(id) ?? [];
    while (ends.length > 0 && ends.at(-1)! < from) ends.pop();
    return ends.at(-1) ?? null;
  }
}
