/*
 * Markdown becomes a flat list of lines here, each with its Quill operations, line format and
 * depth. `LineReader` walks the parsed spans recursively and gathers operations in `#content`
 * until `#endLine` puts them out under `#start`; then `#start` falls back to `#next`. Blocks such
 * as items and quotes set both fields around their own spans and restore `#next` afterwards.
 * `#columns` outlives single paragraphs, so that lists keep their nesting across them.
 */
import type { AttributeMap, Op } from 'quill-delta';
import { baseLists } from '@/markdown_text/component_lists';
import { blanksBefore } from '@/markdown_text/cut_paragraph';
import { parseMarkdown } from '@/markdown_text/parsed_markdown';
import type { ComponentSpan, MarkdownSpan, SpanContent, TextLook } from '@/markdown_text/types';
import { highlight } from './highlight';

/** One line of a document before its lists are numbered. */
export interface DocumentLine {
  readonly content: Op[];
  readonly format: AttributeMap;
  /** The number that the text gives a list item. */
  readonly number?: number;
  /**
   * Not readonly, because lines between two numbered steps are moved one deeper after reading.
   */
  depth: number;
}

const looks: Record<TextLook, AttributeMap> = {
  bold: { bold: true },
  italic: { italic: true },
  strike: { strike: true },
  underline: { underline: true },
  highlight: { background: highlight },
  index: { script: 'sub' },
  power: { script: 'super' },
};

/** Cuts a Markdown text into the lines of a document, as the Markdown views read it. */
export function readDocumentLines(markdown: string): DocumentLine[] {
  // Documents have always told by this value whether the answer held formulas.
  const reader = new LineReader({ divider: markdown.includes('$') ? '' : 'hr' });
  // One reader serves all paragraphs, since open lists must carry over from one to the next.
  for (const { spans } of parseMarkdown(markdown, baseLists).paragraphs) reader.readParagraph(spans);
  return reader.lines;
}

type LineStart = Pick<DocumentLine, 'format' | 'depth' | 'number'>;

/**
 * Shared by many lines, but `#endLine` spreads it into a new object, so a later change of a line's
 * depth does not reach it.
 */
const textLine: LineStart = { format: {}, depth: 0 };

class LineReader {
  readonly lines: DocumentLine[] = [];
  #content: Op[] = [];
  /**
   * Format, depth and number for the line being gathered. It waits here while the content is
   * empty.
   */
  #start: LineStart = textLine;
  /** How the block goes on after a line break. */
  #next: LineStart = textLine;
  /** The line holds a block formula or a rule, and nothing else may join it. */
  #isFull = false;
  /**
   * While set, line breaks become blanks and block formulas go inline, so that a table row stays
   * one line.
   */
  #isInTable = false;
  /** How far in the lists stand that are open. */
  #columns: number[] = [];
  readonly #rule: Record<string, string>;

  constructor(rule: Record<string, string>) {
    this.#rule = rule;
  }

  readParagraph(spans: readonly MarkdownSpan[]): void {
    this.#read(spans, {});
    // Ends the last line but leaves `#columns` alone, so an item in the next paragraph can still
    // nest below this one.
    this.#endLine();
  }

  #read(spans: readonly MarkdownSpan[], attributes: AttributeMap): void {
    for (const span of spans) {
      if (typeof span === 'string') this.#writeText(span, attributes);
      else this.#readSpan(span, attributes);
    }
  }

  #readSpan({ source, content }: ComponentSpan, attributes: AttributeMap): void {
    const column = blanksBefore(source);
    switch (content.kind) {
      case 'styled':
        // Inner looks are laid over outer ones: bold inside italic gives both, but a power inside
        // an index replaces its `script`.
        this.#read(content.spans, { ...attributes, ...looks[content.look] });
        break;
      case 'highlight':
        this.#writeText(content.text, { ...attributes, background: highlight });
        break;
      case 'inlineCode':
        this.#write({ insert: content.code, attributes: { ...attributes, code: true } });
        break;
      case 'blank':
      case 'character':
        this.#writeText(content.text, attributes);
        break;
      case 'source':
        this.#writeText(source, attributes);
        break;
      case 'link':
        // Besides the text, `[`, `]` and `(` stand before the address, hence 3. For `[ab](x.y)`
        // the slice starts at 5 and drops the closing bracket, which leaves `x.y`.
        this.#writeText(content.text, { ...attributes, link: source.slice(content.text.length + 3, -1) });
        break;
      case 'image': {
        const name = source.slice(2, source.indexOf(']('));
        // An image without a name shows its address, as an empty text would write nothing and lose
        // the link.
        this.#writeText(name || content.address, { ...attributes, link: content.address });
        break;
      }
      case 'formula':
        this.#writeFormula(content, column);
        break;
      case 'mark':
        this.#read(content.spans, attributes);
        break;
      case 'gap':
        this.#endLine();
        break;
      case 'rule':
        this.#writeBlock(this.#rule);
        this.#endBlock();
        break;
      case 'code':
        this.#writeCode(content.code);
        break;
      case 'heading':
        this.#readBlock({ format: { header: content.level }, depth: 0 }, content.spans);
        break;
      case 'indented':
        this.#readBlock({ ...this.#next, depth: this.#depthOf(column) }, content.spans);
        break;
      case 'listItem':
        this.#readItem(content, column);
        break;
      case 'choice': {
        const list = content.isChosen ? 'checked' : 'unchecked';
        // Inside a list item, `#start` already holds the item's depth. Nothing has been written
        // yet, so the bullet gives way to the checkbox and leaves no empty line behind.
        const depth = this.#start.format.list ? this.#start.depth : this.#enterList(column);
        this.#readBlock({ format: { list }, depth }, content.label.spans);
        break;
      }
      case 'quote':
        this.#readQuote(content.spans);
        break;
      case 'table':
        this.#readTable(content.rows, source.split('\n'));
        break;
    }
  }

  #readBlock(start: LineStart, spans: readonly MarkdownSpan[], next: LineStart = this.#next): void {
    this.#endLine();
    const outer = this.#next;
    this.#start = start;
    this.#next = next;
    this.#read(spans, {});
    // Must come before `#endBlock`, which hands `#next` to the text after the block; otherwise
    // that text would take on the block's format.
    this.#next = outer;
    this.#endBlock();
  }

  #endBlock(): void {
    this.#endLine();
    // Needed for an empty block: `#endLine` then returns early and would leave the block's own
    // start to the following text.
    this.#start = this.#next;
  }

  #readItem({ number, item }: Extract<SpanContent, { kind: 'listItem' }>, column: number): void {
    const depth = this.#enterList(column);
    const start =
      number === null
        ? { format: { list: 'bullet' }, depth }
        : { format: { list: 'ordered' }, depth, number: Number(number) };
    // Later lines of an item are plain text one step deeper than the item. They carry no number,
    // and their depth above 0 keeps the lists open.
    this.#readBlock(start, item.spans, { format: {}, depth: depth + 1 });
  }

  #readQuote(spans: readonly MarkdownSpan[]): void {
    const columns = this.#columns;
    // Lists inside a quote count their columns afresh; those outside come back when it ends.
    this.#columns = [];
    const quoted = { format: { blockquote: true }, depth: 0 };
    this.#readBlock(quoted, spans, quoted);
    this.#columns = columns;
  }

  /** Documents know no tables: their lines stay readable as text. */
  #readTable(rows: Extract<SpanContent, { kind: 'table' }>['rows'], lines: readonly string[]): void {
    this.#endLine();
    this.#isInTable = true;
    for (const [index, cells] of rows.entries()) {
      // A row of nulls is the row of dashes. It is taken from the source line of the same index,
      // with its outer bars removed and put back, so `--|--` and `|--|--|` both give `|--|--|`.
      if (cells.every((cell) => cell === null))
        this.#writeText(`|${lines[index]!.trim().replace(/^\||\|$/g, '')}|`, {});
      else {
        for (const cell of cells) {
          this.#writeText('| ', {});
          if (cell) this.#read([...cell.spans, ' '], {});
        }
        this.#writeText('|', {});
      }
      this.#endLine();
    }
    this.#isInTable = false;
  }

  #enterList(column: number): number {
    // Closes lists that stand further in than this item. A new level needs two more columns than
    // the innermost open one: with `[0]` open, column 1 stays at depth 0, while column 2 opens
    // depth 1. With none open, -2 lets even column 0 open the first.
    this.#columns = this.#columns.filter((open) => open <= column);
    if (column >= (this.#columns.at(-1) ?? -2) + 2) this.#columns.push(column);
    return this.#columns.length - 1;
  }

  #depthOf(column: number): number {
    // Strictly less: text at the very column of a marker does not belong to that item.
    return this.#columns.filter((open) => open < column).length;
  }

  #writeText(text: string, attributes: AttributeMap): void {
    const lines = this.#isInTable ? [text.replaceAll('\n', ' ')] : text.split('\n');
    for (const [index, line] of lines.entries()) {
      if (index > 0) this.#endLine();
      // Blanks are dropped only where a line begins. After a full line that is the case too, since
      // `#write` will start a new one.
      const shown = this.#content.length === 0 || this.#isFull ? line.replace(/^[ \t]+/, '') : line;
      if (shown !== '') this.#write({ insert: shown, attributes });
    }
  }

  #writeFormula({ tex, isInline }: Extract<SpanContent, { kind: 'formula' }>, column: number): void {
    const source = tex.trim();
    if (source === '') return;
    if (isInline || this.#isInTable) {
      this.#write({ insert: { 'latex-inline': source } });
      return;
    }
    // Only where the formula begins the line; otherwise `#start` still belongs to the text before
    // it, which `#writeBlock` puts out first.
    if (this.#content.length === 0 && column > 0) this.#start = { ...this.#start, depth: this.#depthOf(column) };
    this.#writeBlock({ latex: source });
  }

  #writeBlock(embed: Record<string, string>): void {
    this.#endLine();
    this.#write({ insert: embed });
    // Set after `#write`, so that whatever is written next ends this line first.
    this.#isFull = true;
  }

  #write(operation: Op): void {
    if (this.#isFull) this.#endLine();
    this.#content.push(operation);
  }

  #writeCode(code: string): void {
    this.#endLine();
    for (const line of code.split('\n')) {
      // Put out directly, because `#endLine` would swallow the empty lines of a program.
      this.lines.push({ content: [{ insert: line }], format: { 'code-block': true }, depth: 0 });
    }
  }

  #endLine(): void {
    // Calls without content do nothing, so blocks may end lines freely, and a waiting list marker
    // is kept for the text to come.
    if (this.#content.length === 0) return;
    this.lines.push({ ...this.#start, content: this.#content });
    // A line at the margin ends all lists.
    if (this.#start.depth === 0 && !this.#start.format.list) this.#columns = [];
    this.#content = [];
    this.#start = this.#next;
    this.#isFull = false;
  }
}
