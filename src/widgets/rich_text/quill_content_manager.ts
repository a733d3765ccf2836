import type Quill from 'quill/core.js';
import type { Range } from 'quill/core.js';
import Delta, { AttributeMap, type Op } from 'quill-delta';
import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import { indentText } from './pasted_content';

interface Place {
  index: number;
  /** How much of the document the content replaces. */
  length?: number;
  startsOwnLine?: boolean;
  movesCursor?: boolean;
}

/**
 * Puts content into the document of an editor, as one step to undo. Every operation answers whether something went in;
 * a failure has then been shown.
 */
export class QuillContentManager {
  constructor(private readonly _quill: Quill) {}

  static endsWithNewline(content: Delta): boolean {
    const last = content.ops.at(-1)?.insert;
    return typeof last === 'string' && last.endsWith('\n');
  }

  /** Continues the last line where that holds plain text. */
  insertAtEnd(content: Delta): boolean {
    const index = this.#lastIndex;
    return this.#insert(content, { index, movesCursor: index > 0 }, '在文档末尾插入失败: ');
  }

  insertAtBeginning(content: Delta): boolean {
    return this.#insert(content, { index: 0 }, '在文档开头插入失败: ');
  }

  /** The selection is the one that was remembered when the content was asked for. */
  insertAfterSelection(content: Delta, selection: Range | null): boolean {
    if (!selection) return this.insertAtCursorPosition(content);
    const index = this.#clamp(selection.index + selection.length);
    return this.#insert(content, { index, startsOwnLine: true }, '在选择后插入失败: ');
  }

  insertAtCursorPosition(content: Delta): boolean {
    return this.#insert(content, { index: this.#cursor, startsOwnLine: true }, '在光标位置插入失败: ');
  }

  replaceSelectedText(content: Delta, selection: Range | null): boolean {
    if (!selection || selection.length === 0) return false;
    const { index } = selection;
    const end = this.#clamp(index + selection.length);
    // The end of a line that is selected whole stays, or the next line would continue the answer.
    const length = Math.max(0, this.#isLineStart(end) ? end - index - 1 : end - index);
    return this.#insert(content, { index, length, movesCursor: false }, '替换选中文本失败: ');
  }

  /** Inserts the text first and then its formats, one by one. Formulas and dividers stay behind. */
  safeInsertDelta(content: Delta): boolean {
    const texts = content.ops.filter(({ insert }) => typeof insert === 'string');
    const text = textOf(content);
    if (text === '') return this.#reportFailure();
    try {
      this.#asOneStep(() => {
        let index = this.#cursor;
        if (!this.#isLineStart(index)) this._quill.insertText(index++, '\n', 'user');
        this._quill.insertText(index, text, 'user');
        for (const { insert, attributes = {} } of texts) {
          const { length } = insert as string;
          for (const [name, value] of Object.entries(attributes)) this.#format(index, length, name, value);
          index += length;
        }
        if (!text.endsWith('\n')) this._quill.insertText(index++, '\n', 'user');
        this._quill.setSelection(index, 0, 'user');
      });
      return true;
    } catch (error) {
      log('安全插入方法也失败了: ', error);
      return this.insertPlainTextFallback(content);
    }
  }

  insertPlainTextFallback(content: Delta): boolean {
    const text = textOf(content);
    if (text === '') return this.#reportFailure();
    try {
      this.#asOneStep(() => this._quill.insertText(this.#cursor, `\n${text}\n`, 'user'));
      return true;
    } catch (error) {
      log('纯文本回退插入也失败: ', error);
      return this.#reportFailure();
    }
  }

  #insert(content: Delta, place: Place, failure: string): boolean {
    const { index, movesCursor = true } = place;
    try {
      const { before, inserted, after } = this.#fitIn(content, place);
      const change = new Delta().retain(index).concat(before).concat(inserted);
      const end = change.length();
      this.#asOneStep(() => this._quill.updateContents(change.concat(after), 'user'));
      if (movesCursor) this._quill.setSelection(end, 0, 'user');
      return true;
    } catch (error) {
      log(failure, error);
      return this.safeInsertDelta(content);
    }
  }

  /** The student's lines keep their formats, whatever comes between them or in the place of their words. */
  #fitIn(content: Delta, { index, length = 0, startsOwnLine = false }: Place) {
    const [line, offset] = this._quill.getLine(index);
    const [lastLine, lastOffset] = this._quill.getLine(index + length);
    const format = line!.formats();
    const lastFormat = lastLine!.formats();
    const hasFormat = Object.keys(format).length > 0;
    const rest = lastLine!.length() - 1 - lastOffset;
    // An empty item waits for its text.
    const isReplaced = length > 0 || (hasFormat && line!.length() === 1);
    const continuesLine = isReplaced && !content.ops.some(hasLineFormat);

    // What stands between two items belongs to the first, and the second keeps its number.
    const isWithinList = Boolean(lastFormat.list) && !continuesLine && (rest > 0 || lastLine!.next !== null);
    const isOnOwnLine = !continuesLine && (startsOwnLine || hasFormat || beginsWithFormat(content));
    const before = new Delta().insert(isOnOwnLine && offset > 0 ? '\n' : '', format);
    let inserted = continuesLine ? withLineFormat(content, format) : withLastBreak(content);
    if (isWithinList) inserted = indentText(inserted);
    /** Of what is left of the student's line. */
    let ending = continuesLine ? format : lastFormat;
    if (rest === 0 && !isReplaced) ending = isWithinList ? { indent: 1 } : {};
    else if (rest === 0 && QuillContentManager.endsWithNewline(inserted)) {
      ending = inserted.ops.at(-1)!.attributes ?? {};
      inserted = inserted.slice(0, inserted.length() - 1);
    }
    const after = new Delta().delete(length).retain(rest).retain(1, AttributeMap.diff(lastFormat, ending));
    return { before, inserted, after };
  }

  #format(index: number, length: number, name: string, value: unknown): void {
    try {
      this._quill.formatText(index, length, name, value, 'user');
    } catch (error) {
      log('应用格式属性失败: ', error);
    }
  }

  #asOneStep(change: () => void): void {
    this._quill.history.cutoff();
    change();
    this._quill.history.cutoff();
  }

  /** The place before the line break that every document ends with. */
  get #lastIndex(): number {
    return this._quill.getLength() - 1;
  }

  /** The end of the selection, also while a sheet has the focus. */
  get #cursor(): number {
    const { index, length } = this._quill.getSelection() ?? this._quill.selection.savedRange;
    return this.#clamp(index + length);
  }

  #clamp(index: number): number {
    return Math.min(Math.max(0, index), this.#lastIndex);
  }

  #isLineStart(index: number): boolean {
    return this._quill.getLine(index)[1] === 0;
  }

  #reportFailure(): false {
    navigator.snackbar('插入失败', '无法插入AI生成的内容，请重试', { position: 'bottom' });
    return false;
  }
}

/** Whether its first line is more than plain text. Only line breaks tell. */
function beginsWithFormat(content: Delta): boolean {
  const lineEnd = content.ops.find(({ insert }) => typeof insert === 'string' && insert.includes('\n'));
  return lineEnd !== undefined && hasLineFormat(lineEnd);
}

const lineFormats = new Set(['header', 'list', 'blockquote', 'code-block', 'indent', 'align']);

const hasLineFormat = ({ attributes = {} }: Op) => Object.keys(attributes).some((name) => lineFormats.has(name));

/** Plain lines that continue one of the student's are like it. */
function withLineFormat(content: Delta, format: AttributeMap): Delta {
  const formatted = new Delta();
  for (const { insert, attributes } of content.ops) {
    if (typeof insert !== 'string') formatted.insert(insert!, attributes);
    else for (const piece of insert.split(/(\n)/)) formatted.insert(piece, piece === '\n' ? format : attributes);
  }
  return formatted;
}

const withLastBreak = (content: Delta) =>
  QuillContentManager.endsWithNewline(content) ? content : content.concat(new Delta().insert('\n'));

const textOf = (content: Delta) => content.ops.map(({ insert }) => (typeof insert === 'string' ? insert : '')).join('');
