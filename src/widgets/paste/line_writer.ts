import { AttributeMap, type Op } from 'quill-delta';
import { contentOfRow } from './table_rows';

/** A line as its page showed it. */
export interface PastedLine {
  readonly content: Op[];
  readonly format: AttributeMap;
  /** What stood before a list item, "" for nothing; null on the further lines of an item. */
  readonly sign?: string | null;
  readonly depth: number;
  /** What the columns hold, where the line is a row of a table. */
  readonly cells?: readonly Op[][];
}

/** What is common to the lines of a paragraph, an item or a heading. */
export interface Block {
  readonly format: AttributeMap;
  readonly depth: number;
  readonly item?: { readonly sign: string; isBegun: boolean };
}

/** Which blanks of a text its page shows: one for several, line breaks as well, or all. */
export type Blanks = 'folded' | 'lines' | 'all';

/** Puts pieces of text together to lines, with the blanks and breaks that a browser shows. */
export class LineWriter {
  #lines: PastedLine[] = [];
  #content: Op[] = [];
  /** A blank that shows only when something follows it in its line. */
  #blank: AttributeMap | null = null;
  #block: Block = { format: {}, depth: 0 };
  /** The line before was the last one of a box that stands within a line, and is still to be ended. */
  #isInLineOfBox = false;

  get block(): Block {
    return this.#block;
  }

  get isAtLineStart(): boolean {
    return this.#content.length === 0;
  }

  write(text: string, attributes: AttributeMap, blanks: Blanks = 'all'): void {
    if (blanks === 'folded') {
      this.#writeFolded(text.replace(/[ \t\r\n\f]+/g, ' '), attributes);
      return;
    }
    const lines = (blanks === 'lines' ? text.replace(/[ \t]*\r?\n[ \t]*/g, '\n') : text).split(/\r?\n/);
    for (const [index, line] of lines.entries()) {
      if (index > 0) this.breakLine();
      if (line) this.#push({ insert: line.replaceAll('\u00A0', ' '), attributes });
    }
  }

  /** Keeps apart what stands side by side without a blank between. */
  writeGap(): void {
    if (!this.isAtLineStart) this.#blank ??= {};
  }

  embed(value: Record<string, string>, attributes: AttributeMap): void {
    this.#push({ insert: value, attributes });
  }

  breakLine(cells?: readonly Op[][]): void {
    if (this.#isInLineOfBox) {
      this.#isInLineOfBox = false;
      return;
    }
    const { format, depth, item } = this.#block;
    const sign = item && (item.isBegun ? null : item.sign);
    if (item) item.isBegun = true;
    const isBlank = this.#content.every(
      ({ insert, attributes }) => typeof insert === 'string' && /^ *$/.test(insert) && !attributes?.underline,
    );
    this.#lines.push({ content: isBlank ? [] : this.#content, format, sign, depth, cells });
    this.#content = [];
    this.#blank = null;
  }

  writeRow(cells: readonly Op[][]): void {
    this.#endLine();
    this.writeContent(contentOfRow(cells));
    this.breakLine(cells);
  }

  /** Reads what has lines of its own; one at least, where an empty one can be seen. */
  readBlock(block: Block, read: () => void, isSeenEmpty = false): void {
    this.#endLine();
    const outer = this.#block;
    const before = this.#lines.length;
    this.#block = block;
    read();
    this.#endLine();
    if (isSeenEmpty && this.#lines.length === before) this.breakLine();
    this.#block = outer;
  }

  /** Reads what may have lines of its own, but stands within one: a single line joins that. */
  readBox(read: () => void): void {
    const { item, format } = this.#block;
    const [content, blank, isBegun] = [this.#content, this.#blank, item?.isBegun];
    if (item && content.length > 0) item.isBegun = true;
    const start = this.#lines.length;
    this.#content = [];
    this.#blank = null;
    read();
    const holdsBlocks = this.#lines.length > start;
    this.#endLine();
    const inner = this.#lines.splice(start);
    this.#content = content;
    this.#blank = blank;
    if (inner.length === 0 || (inner.length === 1 && inner[0]!.content.length === 0)) return;
    const [line] = inner;
    if (item) item.isBegun = isBegun!;
    const isPlain = !line!.cells && AttributeMap.diff(line!.format, format) === undefined;
    if (inner.length === 1 && isPlain && (!line!.sign || line!.sign === item?.sign)) {
      const { insert } = line!.content[0]!;
      const isApart = holdsBlocks && !(line!.content.length === 1 && isCharacter(String(insert)));
      if (isApart) this.writeGap();
      this.writeContent(line!.content);
      if (isApart) this.writeGap();
      return;
    }
    this.#endLine();
    this.#lines.push(...inner);
    if (item) item.isBegun = true;
    this.#isInLineOfBox = true;
  }

  /** Reads what stands side by side. Where each is a single line, they share one. */
  readRow(reads: readonly (() => void)[]): void {
    let shared = -1;
    for (const read of reads) {
      const start = this.#lines.length;
      this.readBlock(this.#block, read);
      const line = this.#lines[start];
      if (!line) continue;
      const isSingle = this.#lines.length === start + 1 && !line.cells;
      if (isSingle && !line.sign && shared >= 0) {
        this.#lines[shared]!.content.push({ insert: ' ' }, ...line.content);
        this.#lines.pop();
      } else shared = isSingle ? start : -1;
    }
  }

  /** Reads lines that are to be written in another way. */
  readApart(read: () => void): PastedLine[] {
    this.#endLine();
    const start = this.#lines.length;
    this.readBlock({ format: {}, depth: 0 }, read);
    return this.#lines.splice(start);
  }

  writeLines(lines: readonly PastedLine[]): void {
    this.#endLine();
    this.#lines.push(...lines);
  }

  writeContent(content: readonly Op[]): void {
    for (const op of content) this.#push(op);
  }

  end(): PastedLine[] {
    this.#endLine();
    return this.#lines;
  }

  #endLine(): void {
    this.#isInLineOfBox = false;
    if (this.#content.length > 0) this.breakLine();
    this.#blank = null;
  }

  #writeFolded(text: string, attributes: AttributeMap): void {
    if (text.startsWith(' ') && !this.isAtLineStart) this.#blank ??= attributes;
    const shown = text.replace(/^ | $/g, '');
    if (!shown) return;
    this.#push({ insert: shown.replaceAll('\u00A0', ' '), attributes });
    if (text.endsWith(' ')) this.#blank = attributes;
  }

  #push({ insert, attributes = {} }: Op): void {
    const blank = this.#blank;
    this.#blank = null;
    this.#isInLineOfBox = false;
    if (blank) this.#push({ insert: ' ', attributes: blank });
    const last = this.#content.at(-1);
    if (typeof insert === 'string' && typeof last?.insert === 'string' && isSame(last.attributes, attributes)) {
      last.insert += insert;
    } else this.#content.push({ insert, attributes });
  }
}

/** Chinese texts may have a box for each character, and still have no blanks. */
export const isCharacter = (text: string) => /^[\p{Script=Han}\p{P}]$/u.test(text.trim());

const isSame = (one: AttributeMap | undefined, other: AttributeMap) =>
  one === other || AttributeMap.diff(one, other) === undefined;
