import type { AttributeMap, Op } from 'quill-delta';
import { embedClasses } from '@/models/documents/embed_classes';
import { readRichText } from '@/models/rich_text';
import { removeCodeLabels } from './code_labels';
import { linesOfBox, readPageFormulas } from './formulas/page_formulas';
import { readWordFormulas } from './formulas/word_formulas';
import { type Block, isCharacter, LineWriter, type PastedLine } from './line_writer';
import { indentOf, itemSigns, readTask, readWordItem, tick } from './list_signs';
import { PageStyles } from './page_styles';
import { lookOf, type TextLook } from './page_text_look';
import { readPictureText } from './picture_text';
import { withUsualSigns } from './printed_signs';
import { readSymbols } from './symbol_fonts';
import { readTableRows } from './table_rows';

export interface PastedPage {
  readonly lines: readonly PastedLine[];
  /** Whether something of it could only be seen. */
  readonly hasLostPictures: boolean;
  /** Whether its plain text, as the clipboard holds it beside the page, would mean something else. */
  readonly saysMore: boolean;
}

/**
 * Reads pasted HTML as its page showed it, line by line. Nothing leaves the parsed page, which loads and runs nothing.
 * The plain text beside it tells where lines end that the HTML runs together.
 */
export function readPastedPage(html: string, text = ''): PastedPage {
  const page = new DOMParser().parseFromString(html, 'text/html');
  const styles = new PageStyles(page);
  if (areOfRow([...page.body.children], text, styles)) page.body.style.display = 'flex';
  const hadLabels = removeCodeLabels(page);
  for (const gap of page.querySelectorAll(addedBreaks)) gap.remove();
  readWordFormulas(page);
  readPageFormulas(page, styles);
  const reader = new PageReader(styles, /\bxmlns:w=|\bmso-/.test(html), /^[^\S\n]*\t/m.test(text));
  const read = reader.read(page.body);
  return hadLabels ? { ...read, saysMore: true } : read;
}

/** Where only the parts of a row were selected, nothing but their lines in the plain text says that they stood apart. */
function areOfRow(parts: readonly Element[], text: string, styles: PageStyles): boolean {
  const countSigns = (words: string) => words.replace(/\s/g, '').length;
  let signs = 0;
  const lineEnds = text
    .trim()
    .split('\n')
    .map((line) => (signs += countSigns(line)));
  if (lineEnds.length < 2 || parts.length < 2) return false;
  let end = 0;
  return parts.every((part) => {
    end += countSigns(part.textContent);
    const hasLines =
      part.matches('br, hr, :has(br, hr)') || part.textContent.includes('\n') || styles.isBlock(part as HTMLElement);
    return lineEnds.includes(end) && !hasLines && !styles.get(part as HTMLElement, 'display');
  });
}

/** Browsers end what they copy with one; an online document puts them between its paragraphs. */
const addedBreaks =
  '.Apple-interchange-newline, [id^="docs-internal-guid-"] > :is(p, ol, ul) + br:has(+ :is(p, ol, ul))';

/** Where a cell has more, the table stands for the columns of a page. */
const mostLinesInCell = 3;

const unread = /^(?:script|style|template|noscript|title|meta|link|rp|colgroup|datalist|audio)$/;
const pictures = /^(?:canvas|video|iframe|object|embed)$/;

class PageReader {
  readonly #writer = new LineWriter();
  readonly #styles: PageStyles;
  readonly #isOfWordProcessor: boolean;
  /** Whether the plain text has the empty cells at the start of rows, as that of a spreadsheet. */
  readonly #hasEmptyCells: boolean;
  #listsAround = 0;
  #hasLostPictures = false;
  #saysMore = false;

  constructor(styles: PageStyles, isOfWordProcessor: boolean, hasEmptyCells: boolean) {
    this.#styles = styles;
    this.#isOfWordProcessor = isOfWordProcessor;
    this.#hasEmptyCells = hasEmptyCells;
  }

  read(body: HTMLElement): PastedPage {
    this.#readChildren(body, lookOf(body, { attributes: {}, blanks: 'folded', font: '' }, this.#styles));
    const lines = this.#writer.end();
    return { lines, hasLostPictures: this.#hasLostPictures, saysMore: this.#saysMore };
  }

  #readNode(node: Node, look: TextLook): void {
    if (node instanceof Text) this.#readText(node.data, look);
    else if (node instanceof HTMLElement) this.#readElement(node, look);
    else if (node instanceof SVGSVGElement) this.#hasLostPictures ||= isDrawing(node);
  }

  #readText(text: string, { attributes, blanks, font }: TextLook): void {
    const joined = this.#isOfWordProcessor && blanks === 'folded' ? text.replace(brokenSentence, '') : text;
    this.#writer.write(font ? readSymbols(joined, font) : withUsualSigns(joined), attributes, blanks);
  }

  #readElement(element: HTMLElement, outer: TextLook): void {
    const { localName } = element;
    if (unread.test(localName)) return;
    if (this.#styles.isUnseen(element)) {
      this.#saysMore ||= element.style.fontSize !== '' && element.textContent.trim() !== '';
      return;
    }
    const embed = readEmbed(element);
    if (embed) {
      this.#saysMore = true;
      this.#writer.embed(embed, outer.attributes);
      return;
    }
    // As a circle to choose by, it keeps the words beside it apart.
    if (localName === 'button') this.#writer.writeGap();
    if (pictures.test(localName)) this.#hasLostPictures = true;
    else if (localName === 'br') this.#writer.breakLine();
    else if (localName === 'hr') {
      this.#writer.readBlock({ format: {}, depth: this.#writer.block.depth }, () =>
        this.#writer.embed({ divider: 'hr' }, {}),
      );
    } else if (element instanceof HTMLImageElement) this.#readPicture(element, outer);
    else if (/^(?:input|select|textarea)$/.test(localName)) this.#readField(element, outer);
    else if (localName === 'table') this.#readTable(element as HTMLTableElement, outer);
    else if (/^(?:ol|ul|menu)$/.test(localName)) this.#readList(element, outer);
    else this.#readWords(element, outer);
  }

  #readWords(element: HTMLElement, outer: TextLook): void {
    const look = lookOf(element, outer, this.#styles);
    if (look.attributes !== outer.attributes) this.#saysMore ||= changesMeaning(look.attributes);
    if (look.font) this.#saysMore = true;
    const { localName } = element;
    const isBox = this.#styles.isBox(element);
    const reading = isBox || this.#styles.flowOf(element) ? readingOf(element, this.#styles) : null;
    if (localName === 'rt') {
      // The reading stands above its character.
      if (element.textContent.trim()) this.#writeMore(`(${element.textContent.trim()})`, outer);
    } else if (localName === 'q') {
      this.#writer.write('“', look.attributes);
      this.#readChildren(element, look);
      this.#writer.write('”', look.attributes);
    } else if (this.#styles.isBlock(element)) {
      const item = readWordItem(element);
      const block = item ? this.#itemBlock(element, item.sign, item.depth) : this.#blockOf(element);
      const read = () => {
        if (this.#styles.isIndented(element) && !item) this.#writer.write('　　', {});
        if (reading) this.#writeMore(reading, outer);
        else this.#readChildren(element, look);
      };
      this.#writer.readBlock(block, read, localName === 'p');
    } else if (isGap(element, this.#styles)) this.#writeMore('____', outer);
    else if (reading) this.#writeMore(reading, outer);
    else if (isBox) this.#writer.readBox(() => this.#readChildren(element, look));
    else this.#readChildren(element, look);
  }

  #readChildren(element: HTMLElement, look: TextLook): void {
    const flow = this.#styles.flowOf(element);
    const reads = Array.from(element.childNodes, (node) => () => this.#readNode(node, look));
    if (flow === 'row') this.#writer.readRow(reads);
    else if (flow === 'column') for (const read of reads) this.#writer.readBlock(this.#writer.block, read);
    else {
      for (const [index, node] of element.childNodes.entries()) {
        if (node instanceof HTMLElement && this.#isApartFromPrevious(node)) {
          this.#writer.writeGap();
          // The plain text runs options together. Single signs are mostly the digits of one number.
          this.#saysMore ||= node.textContent.trim().length > 1;
        }
        reads[index]!();
      }
    }
  }

  /** Options often stand side by side without any blank between them; so do characters, each in a box of its own. */
  #isApartFromPrevious(element: HTMLElement): boolean {
    const holdsCharacter = (box: Element) =>
      isCharacter(box.textContent) || readingOf(box as HTMLElement, this.#styles) !== null;
    const previous = element.previousElementSibling;
    return this.#styles.isApartFromPrevious(element) && !(holdsCharacter(element) && holdsCharacter(previous!));
  }

  #blockOf(element: HTMLElement): Block {
    const { format, depth, item } = this.#writer.block;
    const { localName } = element;
    const own: AttributeMap = { ...format };
    if (/^h[1-6]$/.test(localName)) own.header = Number(localName.charAt(1));
    if (localName === 'blockquote') own.blockquote = true;
    if (localName === 'pre') own['code-block'] = true;
    const align = this.#styles.alignmentOf(element);
    if (align) own.align = align;
    else if (align === '') delete own.align;
    return { format: own, depth: depth + indentOf(element), item };
  }

  #readList(list: HTMLElement, outer: TextLook): void {
    const look = lookOf(list, outer, this.#styles);
    const signs = itemSigns(list, this.#styles);
    this.#listsAround++;
    this.#writer.readBlock(this.#blockOf(list), () => {
      for (const node of list.childNodes) {
        if (!(node instanceof HTMLLIElement)) this.#readNode(node, look);
        else if (!this.#styles.isUnseen(node)) this.#readItem(node, signs.get(node)!, look);
      }
    });
    this.#listsAround--;
  }

  #readItem(item: HTMLLIElement, sign: string, outer: TextLook): void {
    const look = lookOf(item, outer, this.#styles);
    // A number says more than a box to tick.
    const shown = /^•?$/.test(sign) ? (readTask(item) ?? sign) : sign;
    const block = this.#itemBlock(item, shown, this.#listsAround - 1 + indentOf(item));
    this.#writer.readBlock(block, () => this.#readChildren(item, look), true);
  }

  #itemBlock(element: HTMLElement, sign: string, depth: number): Block {
    // Without its numbers and ticks, a list means something else.
    this.#saysMore ||= /[^•]/.test(sign);
    const align = this.#styles.alignmentOf(element);
    return { format: align ? { align } : {}, depth, item: { sign, isBegun: false } };
  }

  /** A row becomes a line, as in the tables of answers. */
  #readTable(table: HTMLTableElement, outer: TextLook): void {
    const look = lookOf(table, outer, this.#styles);
    const writer = this.#writer;
    const starts = new Set<'empty' | 'filled'>();
    writer.readBlock({ ...writer.block, format: {} }, () => {
      if (table.caption) this.#readElement(table.caption, look);
      for (const { row, cells } of readTableRows(table, this.#styles)) {
        const rowLook = lookOf(row, look, this.#styles);
        // A table may also only arrange a page.
        if (cells.length < 2 || row.querySelector('table, pre')) {
          for (const cell of cells) if (cell) this.#readElement(cell, rowLook);
          continue;
        }
        const texts = cells.map((cell) => (cell ? writer.readApart(() => this.#readElement(cell, rowLook)) : []));
        const isEmpty = (lines: readonly PastedLine[]) => lines.every(({ content }) => content.length === 0);
        if (texts.every(isEmpty)) continue;
        starts.add(isEmpty(texts[0]!) ? 'empty' : 'filled');
        if (texts.some((lines) => lines.length > mostLinesInCell)) {
          for (const lines of texts) writer.writeLines(lines);
          continue;
        }
        writer.writeRow(texts.map(joinLines));
      }
    });
    // Browsers leave the empty ones out of the plain text, in which all others then stand below the wrong head.
    this.#saysMore ||= starts.size > 1 && !this.#hasEmptyCells;
  }

  #readPicture(picture: HTMLImageElement, { attributes }: TextLook): void {
    const { text, isWhole } = readPictureText(picture);
    if (!isWhole) this.#hasLostPictures = true;
    if (text) this.#writeMore(text, { attributes, blanks: 'all', font: '' });
  }

  /** A field is a gap that the student fills in. */
  #readField(field: HTMLElement, outer: TextLook): void {
    if (field instanceof HTMLSelectElement) this.#writeMore(field.selectedOptions[0]?.text.trim() || '____', outer);
    else if (field instanceof HTMLTextAreaElement) this.#writeMore(field.textContent.trim() || '____', outer);
    else if (field instanceof HTMLInputElement && /^(?:text|search|number|tel|email|url)$/.test(field.type))
      this.#writeMore(field.value.trim() || '____', outer);
    else if (field.matches('[type=checkbox][checked]') && !field.closest('li')) this.#writeMore(tick, outer);
    else this.#writer.writeGap();
  }

  #writeMore(text: string, { attributes }: TextLook): void {
    this.#saysMore = true;
    this.#writer.write(text, attributes);
  }
}

/** What a cell holds, in one line. */
const joinLines = (lines: readonly PastedLine[]): Op[] =>
  lines
    .filter(({ content }) => content.length > 0)
    .flatMap(({ sign, content }, index) => [
      ...(index > 0 ? [{ insert: ' ' }] : []),
      ...(sign ? [{ insert: `${sign} ` }] : []),
      ...content,
    ]);

/** Icons are smaller, and hold no words. */
const isDrawing = (picture: SVGSVGElement) =>
  picture.querySelector('text') !== null ||
  /^(?:\d{3,}|[6-9]\d)(?:\.\d+)?(?:px)?$/.test(picture.getAttribute('width') ?? '');

/** Word processors wrap the lines of their HTML, also within a Chinese sentence. */
const brokenSentence =
  /(?<=[\p{Script=Han}\u3000-\u303F\uFF00-\uFF65])\s*\n\s*(?=[\p{Script=Han}\u3000-\u303F\uFF00-\uFF65])/gu;

const changesMeaning = ({ script, strike, underline }: AttributeMap) => Boolean(script || strike || underline);

function readEmbed(element: HTMLElement): Record<string, string> | null {
  const { value } = element.dataset;
  if (value === undefined || element.localName !== 'span') return null;
  const [kind] = Object.entries(embedClasses).find(([, name]) => element.classList.contains(name)) ?? [];
  return kind && (kind !== 'unknown' || isOperation(value)) ? { [kind]: value } : null;
}

/** A page may carry anything under this name. */
function isOperation(value: string): boolean {
  try {
    return readRichText(`[${value}]`).length === 1;
  } catch {
    return false;
  }
}

/** A character with its pinyin above. */
function readingOf(element: HTMLElement, styles: PageStyles): string | null {
  const [reading, character] = linesOfBox(element, styles).map(({ textContent }) => textContent.trim());
  return /^\p{Script=Han}$/u.test(character ?? '') && /^\p{Script=Latin}+$/u.test(reading!)
    ? `${character}(${reading})`
    : null;
}

/** An empty place above a line. Blanks that are wide enough to be seen stay as they are. */
function isGap(element: HTMLElement, styles: PageStyles): boolean {
  if (/\S/.test(element.textContent) || element.querySelector('img, input, span[data-value]')) return false;
  return (
    styles.hasLine(element, 'bottom') || (element.localName === 'u' && /^[ \t\r\n]{2,}$/.test(element.textContent))
  );
}
