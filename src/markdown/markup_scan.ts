import { HighlightEnds } from './highlight_ends';
import { TextScan } from './text_scan';

/** Whether a new mark may begin or end at an offset. */
export enum Place {
  free = 0,
  /** Inside what is not shown as written: a formula, a link, code, a mark's own signs, half a character or blank line. */
  syntax = 1,
  /** Inside the passage of a mark, where the views show no further marks. */
  marked = 2,
}

const openings = new RegExp(
  [
    String.raw`hp\^h-(?<highlight>\d+)\^`,
    String.raw`(?<question>q\^\d+\^)(?=[^\n])`,
    '(?<equals>==)',
    '^ *(?<fence>```)',
    String.raw`(?<!\\)(?:\\\\)*(?<dollar>\$)`,
    String.raw`\\(?<bracket>[([])`,
    String.raw`(?<begin>\\begin)`,
    String.raw`(?<link>!?\[)`,
  ].join('|'),
  'gm',
);
const bracketedMark = /==(idea|flashcard|association)\|\|\|([^|=]+)(?:\|\|\|[^=]+)?==/y;
const plainHighlight = /==[^\n]+?==/y;
const blankLine = /\n\n/g;
const lineEnd = /\n/g;
const closingFence = /\n *```[ \t]*$/gm;
const inlineFormulaEnd = /\\\)/g;
const displayFormulaEnd = /\\\]/g;
const environmentEnd = /\\end\{/g;
const brace = /\}/g;
const displayDollars = /\$\$(?:[^$\\\n]|\\[^\n]|\\(?=\n)|\$(?!\$)|\n(?!\n))+\$\$/y;
const inlineDollars = /\$(?:[^$\\\n]|\\[^\n]|\\(?=\n)|\n(?!\n))+\$(?!\$)/y;
const link = /!?\[(?:[^[\]\n]|\[[^[\]\n]*\])*\]\((?:[^\s()]|\([^\s()]*\))+\)/y;

/**
 * Reads a note as its views do: from left to right, each stretch belonging to the construct that begins first. All
 * searches only move forward, so the time stays in proportion to the text, whatever it holds.
 */
export class MarkupScan {
  /** One `Place` for every offset, the end of the text included. */
  readonly places: Uint8Array;
  private readonly _scan: TextScan;

  constructor(readonly text: string) {
    this.places = new Uint8Array(text.length + 1);
    this._scan = new TextScan(text);
    openings.lastIndex = 0;
    for (let match = openings.exec(text); match; match = openings.exec(text)) {
      openings.lastIndex = Math.max(this._read(match), match.index + 1);
    }
    for (const { index } of text.matchAll(/[\ud800-\udbff][\udc00-\udfff]|\n(?=\n)/g)) {
      this.places[index + 1] = Place.syntax;
    }
  }

  /** Whether a mark may stand around this stretch. */
  isFree(start: number, end: number): boolean {
    return this.places[start] === Place.free && this.places[end] === Place.free;
  }

  /** Answers where the construct ends, or 0 when nothing shown begins here. */
  private _read(match: RegExpExecArray): number {
    const { highlight, question, equals, fence, dollar, bracket, begin } = match.groups!;
    const start = match.index;
    const inside = start + match[0].length;
    if (highlight !== undefined) return this._readHighlight(start, inside, highlight);
    if (question !== undefined) {
      const end = this._indexOf(lineEnd, start);
      return this._close(start, end + 1, inside, end) - 1;
    }
    if (equals) return this._readBracketed(start);
    if (fence) {
      const closing = this._scan.next(closingFence, inside);
      return this._close(start, closing ? closing.index + closing[0].length : this.text.length + 1);
    }
    if (dollar)
      return this._close(start, this._endOf(displayDollars, inside - 1) || this._endOf(inlineDollars, inside - 1));
    if (bracket)
      return this._close(start, this._endInParagraph(start, bracket === '(' ? inlineFormulaEnd : displayFormulaEnd));
    if (begin) return this._close(start, this._endInParagraph(start, environmentEnd, brace));
    return this._close(start, this._endOf(link, start));
  }

  private _readHighlight(start: number, inside: number, id: string): number {
    const passageEnd = HighlightEnds.of(this._scan).next(id, inside);
    if (passageEnd === null || passageEnd > this._indexOf(blankLine, start)) return 0;
    return this._close(start, passageEnd + `hs^h-${id}^`.length, inside, passageEnd);
  }

  private _readBracketed(start: number): number {
    const mark = this._scan.at(bracketedMark, start);
    if (!mark || start + mark[0].length > this._indexOf(blankLine, start)) {
      const end = this._endOf(plainHighlight, start);
      return this._close(start, end, start + 2, end - 2);
    }
    const passage = start + `==${mark[1]}|||`.length;
    return this._close(start, start + mark[0].length, passage, passage + mark[2]!.length);
  }

  private _close(start: number, end: number, passageStart = end, passageEnd = end): number {
    if (end <= 0) return 0;
    this.places.fill(Place.syntax, start + 1, end);
    this.places.fill(Place.marked, passageStart, Math.min(passageEnd + 1, end));
    return end;
  }

  private _endOf(pattern: RegExp, start: number): number {
    const match = this._scan.at(pattern, start);
    return match ? start + match[0].length : 0;
  }

  /** The end of what the expressions find one after the other, 0 when a blank line comes first. */
  private _endInParagraph(start: number, ...closings: RegExp[]): number {
    let end = start;
    for (const closing of closings) {
      const match = this._scan.next(closing, end);
      if (!match) return 0;
      end = match.index + match[0].length;
    }
    return end <= this._indexOf(blankLine, start) ? end : 0;
  }

  /** The end of the text when the expression is not found. */
  private _indexOf(pattern: RegExp, from: number): number {
    return this._scan.next(pattern, from)?.index ?? this.text.length;
  }
}
