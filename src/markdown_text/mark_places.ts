import { type ParsedMarkdown, placedParagraphs } from './parsed_markdown';
import { readSpans } from './read_spans';

/** Whether a new mark may begin or end at an offset. */
enum Place {
  free = 0,
  /** Inside what is not shown as written: a formula, a link, code, a mark's own signs, half a character or blank line. */
  syntax = 1,
  /** Inside the passage of a mark, where the views show no further marks. */
  marked = 2,
}

/** Where in a note new marks may stand. */
export class MarkPlaces {
  readonly text: string;
  /** One for every offset, the end of the text included. */
  readonly #places: Uint8Array;

  constructor(parsed: ParsedMarkdown) {
    const { markdown } = parsed;
    this.text = markdown;
    this.#places = new Uint8Array(markdown.length + 1);
    for (const { paragraph, start: offset } of placedParagraphs(parsed)) {
      for (const { kind, start, end } of readSpans(paragraph.spans)) {
        if (kind === 'text' || kind === 'break') continue;
        const [from, to] = [offset + start, offset + end];
        if (kind === 'marked') this.#places.fill(Place.marked, from, to + 1);
        else this.#places.fill(Place.syntax, from + 1, to);
      }
    }
    for (const { index } of markdown.matchAll(/[\ud800-\udbff][\udc00-\udfff]|\n(?=\n)/g)) {
      this.#places[index + 1] = Place.syntax;
    }
  }

  /** Whether a mark may stand around this stretch. */
  isFree(start: number, end: number): boolean {
    return this.#places[start] === Place.free && this.#places[end] === Place.free;
  }

  isMarked(start: number, end: number): boolean {
    return this.#places[start] === Place.marked && this.#places[end] === Place.marked;
  }

  /** The next offset from this one on where a mark may begin, or the one behind the text. */
  nextFree(offset: number): number {
    const next = this.#places.indexOf(Place.free, offset);
    return next < 0 ? this.text.length + 1 : next;
  }
}
